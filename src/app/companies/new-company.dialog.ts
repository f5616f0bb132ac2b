/*
 * Lets the user fill in a company form in a dialog and hands the stored company back to whoever
 * opened it. The editor sends the form's values through `createCompany`; once the reply brings an
 * id, the dialog closes with a record built from the form and that id.
 */
import { Component, inject } from '@angular/core';

import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { filledIn } from '../shared/forms/sent-values';
import { injectDialog } from '../shared/dialogs/dialog';
import { CompanyDetailsComponent } from './company-details.component';
import { companyForm } from './company-form';
import type { CompanyRecord } from './company.model';
import { CompanyService } from './company.service';

/** Creates a company from within a select field. Closes with the new company. */
@Component({
  selector: 'app-new-company',
  imports: [CompanyDetailsComponent, formParts],
  providers: [CompanyService],
  template: `
    <app-dialog heading="New Company" size="large">
      <form [formGroup]="form" [appForm]="editor"><app-company-details [form]="form" /></form>
      <app-save-bar label="Submit" [editor]="editor" />
    </app-dialog>
  `,
})
export class NewCompanyDialogComponent {
  readonly #service = inject(CompanyService);
  readonly dialog = injectDialog<void, CompanyRecord>();

  readonly form = companyForm();
  readonly editor = new Editor({
    form: this.form,
    save: (values) => this.#service.createCompany(filledIn(values)),
    // The reply carries just the id, so the other fields are read from the form again, through the
    // same `filledIn` as the request. `companyId` is set last to win over a field of that name: a
    // reply of `{ insertId: 42 }` closes with `companyId: 42`.
    saved: ({ insertId }) => this.dialog.close({ ...filledIn(this.form.getRawValue()), companyId: insertId }),
  });
}
