import { ChangeDetectionStrategy, Component, computed, inject, input, numberAttribute, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { Router, RouterLink } from '@angular/router';
import { catchError, EMPTY, finalize, map, type Observable, switchMap, tap } from 'rxjs';

import { AdditionalFieldsComponent } from '../labels/additional-fields.component';
import { ArchiveFieldsComponent } from '../labels/archive-fields.component';
import type { LabelValue } from '../labels/label.model';
import { changedLabels, newerLabels } from '../labels/label-values';
import { EmptyStateComponent } from '../shared/page/empty-state.component';
import { failureText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { PageComponent } from '../shared/page/page.component';
import { keepUnsaved } from '../shared/forms/unsaved-input';
import { CompanyDetailsComponent } from './company-details.component';
import { companyForm } from './company-form';
import type { CompanyRecord } from './company.model';
import { CompanyService } from './company.service';
import { RelatedContactsComponent } from './related-contacts.component';

/** One company, or with an address without a number a new one. */
@Component({
  selector: 'app-company-form',
  imports: [
    AdditionalFieldsComponent,
    ArchiveFieldsComponent,
    CompanyDetailsComponent,
    EmptyStateComponent,
    MatButton,
    MatSlideToggle,
    PageComponent,
    ReactiveFormsModule,
    RelatedContactsComponent,
    RouterLink,
  ],
  providers: [CompanyService],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './company-form.page.html',
})
export class CompanyFormComponent {
  readonly #service = inject(CompanyService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  readonly companyId = input(0, { transform: (id: unknown) => numberAttribute(id, 0) });

  /** The company as it is stored; nothing until it has come. */
  readonly company = signal<CompanyRecord | undefined>(undefined);
  readonly failure = signal('');
  readonly saving = signal(false);
  readonly form = companyForm();
  readonly heading = computed(() => (this.companyId() ? (this.company()?.companyname ?? 'Company') : 'New Company'));
  /** Nothing can be saved over a company that has not been loaded. */
  readonly ready = computed(() => !this.companyId() || Boolean(this.company()));

  #labels: LabelValue[] = [];
  #offeredLabels: number[] = [];
  /** From then on the page is on its way to the next one. */
  #isSaved = false;

  constructor() {
    keepUnsaved(() => !this.#isSaved && this.#isChanged());
    toObservable(this.companyId)
      .pipe(
        tap(() => this.#open(undefined)),
        switchMap((id) => (id ? this.#load(id) : EMPTY)),
        takeUntilDestroyed(),
      )
      .subscribe((company) => this.#open(company));
  }

  /** The editor has told which labels it offers, and which of them hold a value. */
  keepLabels(labels: LabelValue[]): void {
    this.#labels = labels;
  }

  keepOffered(tagIds: number[]): void {
    this.#offeredLabels = tagIds;
  }

  submit(): void {
    if (this.form.invalid || this.saving() || !this.ready()) return;
    this.saving.set(true);
    this.#save()
      .pipe(finalize(() => this.saving.set(false)))
      .subscribe({
        next: () => (this.#isSaved = true),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  #isChanged(): boolean {
    return this.form.dirty || changedLabels(this.company()?.labels ?? [], this.#labels, this.#offeredLabels).length > 0;
  }

  #save(): Observable<unknown> {
    const company = this.company();
    if (!company) {
      return this.#service.createCompany(this.form.getRawValue()).pipe(
        tap(({ insertId }) => {
          void this.#notices.show('Company Added');
          void this.#router.navigate(['/main/manage/company/update', insertId], { replaceUrl: true });
        }),
      );
    }
    return this.#service
      .getEditCompanyDetails(company.companyId)
      .pipe(
        switchMap(([newest]) =>
          this.#service.editCompanyIntern(this.#edited(company, newest ?? company), company.companyId),
        ),
      );
  }

  /** The newest version with what was changed here: what a colleague has saved meanwhile stays. */
  #edited(loaded: CompanyRecord, newest: CompanyRecord): CompanyRecord {
    const changed = Object.entries(this.form.getRawValue()).filter(
      ([name, value]) => (value ?? null) !== (loaded[name as keyof CompanyRecord] ?? null),
    );
    const labels = newerLabels(loaded.labels ?? [], this.#labels, newest.labels ?? [], this.#offeredLabels);
    return { ...newest, ...Object.fromEntries(changed), labels };
  }

  #load(id: number): Observable<CompanyRecord | undefined> {
    return this.#service.getEditCompanyDetails(id).pipe(
      map(([company]) => company),
      catchError((failure: unknown) => {
        this.failure.set(failureText(failure));
        return EMPTY;
      }),
    );
  }

  #open(company: CompanyRecord | undefined): void {
    this.failure.set('');
    this.company.set(company);
    this.form.reset(company);
    this.#labels = [];
    this.#offeredLabels = [];
  }
}
