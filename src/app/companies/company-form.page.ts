/*
 * Creates or edits one company, depending on whether `companyId` is 0. The editor loads the record
 * into the form, then calls `save` with the entered values and `saved` with the reply. Additional
 * labels are kept in a draft beside the form and join the request when an existing company is
 * saved.
 */
import { Component, computed, inject, input, numberAttribute } from '@angular/core';
import { Router } from '@angular/router';
import { map } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AdditionalFieldsComponent } from '../labels/additional-fields.component';
import { ArchiveFieldsComponent } from '../labels/history/archive-fields.component';
import { LabelDraft } from '../labels/label-draft';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { changes, filledIn } from '../shared/forms/sent-values';
import { CompanyDetailsComponent } from './company-details.component';
import { companyForm } from './company-form';
import type { CompanyRecord } from './company.model';
import { CompanyService } from './company.service';
import { RelatedContactsComponent } from './related-contacts.component';

/** The form for a company. Without a number in the address, it creates one. */
@Component({
  selector: 'app-company-form',
  imports: [
    AdditionalFieldsComponent,
    ArchiveFieldsComponent,
    CompanyDetailsComponent,
    formParts,
    RelatedContactsComponent,
  ],
  providers: [CompanyService],
  templateUrl: './company-form.page.html',
})
export class CompanyFormComponent {
  readonly #service = inject(CompanyService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  /**
   * A missing or non-numeric id becomes 0, which stands for a new company: "42" gives 42, "abc"
   * gives 0.
   */
  readonly companyId = input(0, { transform: (id: unknown) => numberAttribute(id, 0) });

  readonly form = companyForm();
  readonly labels = new LabelDraft((company: CompanyRecord) => company.labels);
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.labels],
    captions: () => ({ parentCompanyId: 'Parent Company', zip: 'Zip' }),
    // The reply is a list, of which the first entry is the company. For a new company there is
    // nothing to load.
    load: () =>
      this.companyId()
        ? this.#service.getEditCompanyDetails(this.companyId()).pipe(map(([company]) => company))
        : undefined,
    // The order of the spreads matters: changed values replace stored ones, and the draft's labels
    // replace both. Fields without a control go back as they were loaded.
    save: (values, stored) =>
      stored
        ? this.#service.editCompanyIntern(
            { ...stored, ...changes(values, stored), labels: this.labels.allValues() },
            stored.companyId,
          )
        : this.#service.createCompany(filledIn(values)),
    saved: (reply) => (this.companyId() ? this.#openList() : this.#openAdded(reply as { insertId: number })),
  });
  /**
   * Until a record with a name is stored, the id decides between the two general titles.
   */
  readonly heading = computed(
    () => this.editor.stored()?.companyname ?? (this.companyId() ? 'Company' : 'New Company'),
  );

  #openList(): void {
    void this.#notices.show('Company Updated');
    void this.#router.navigateByUrl('/main/manage/company');
  }

  #openAdded({ insertId }: { insertId: number }): void {
    void this.#notices.show('Company Added');
    // Replaces the history entry of the empty form, so that Back does not lead to it again.
    void this.#router.navigate(['/main/manage/company/update', insertId], { replaceUrl: true });
  }
}
