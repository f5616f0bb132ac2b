import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MatDialogModule, MatDialogRef } from '@angular/material/dialog';

import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { filledIn } from '../shared/forms/sent-values';
import { CompanyDetailsComponent } from './company-details.component';
import { companyForm } from './company-form';
import type { CompanyRecord } from './company.model';
import { CompanyService } from './company.service';

/** Creates a company where one is chosen, and closes with it. */
@Component({
  selector: 'app-new-company',
  imports: [CompanyDetailsComponent, formParts, MatDialogModule],
  providers: [CompanyService],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h2 mat-dialog-title>New Company</h2>
    <mat-dialog-content>
      <form [formGroup]="form" [appForm]="editor"><app-company-details [form]="form" /></form>
    </mat-dialog-content>
    <app-save-bar label="Submit" [editor]="editor" />
  `,
})
export class NewCompanyDialogComponent {
  readonly #service = inject(CompanyService);
  readonly #dialog = inject<MatDialogRef<unknown, CompanyRecord>>(MatDialogRef);

  readonly form = companyForm();
  readonly editor = new Editor({
    form: this.form,
    save: (values) => this.#service.createCompany(filledIn(values)),
    saved: ({ insertId }) => this.#dialog.close({ ...filledIn(this.form.getRawValue()), companyId: insertId }),
  });
}
