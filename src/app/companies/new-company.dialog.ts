import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { finalize } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { CompanyDetailsComponent } from './company-details.component';
import { companyForm } from './company-form';
import type { CompanyRecord } from './company.model';
import { CompanyService } from './company.service';

/** Creates a company where one is chosen, and closes with it. */
@Component({
  selector: 'app-new-company',
  imports: [CompanyDetailsComponent, MatButton, MatDialogModule, MatSlideToggle, ReactiveFormsModule],
  providers: [CompanyService],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h2 mat-dialog-title>New Company</h2>
    <mat-dialog-content>
      <form id="company" class="sections" [formGroup]="form" (ngSubmit)="submit()">
        <app-company-details [form]="form" />
        <mat-slide-toggle formControlName="active">Active</mat-slide-toggle>
      </form>
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton mat-dialog-close>Cancel</button>
      <button matButton="filled" form="company" [disabled]="form.invalid || saving()">Submit</button>
    </mat-dialog-actions>
  `,
})
export class NewCompanyDialogComponent {
  readonly #service = inject(CompanyService);
  readonly #notices = inject(NoticeService);
  readonly #dialog = inject<MatDialogRef<unknown, CompanyRecord>>(MatDialogRef);

  readonly form = companyForm();
  readonly saving = signal(false);

  submit(): void {
    if (this.form.invalid || this.saving()) return;
    const company = this.form.getRawValue();
    this.saving.set(true);
    this.#service
      .createCompany(company)
      .pipe(finalize(() => this.saving.set(false)))
      .subscribe({
        next: ({ insertId }) => this.#dialog.close({ ...company, companyId: insertId }),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }
}
