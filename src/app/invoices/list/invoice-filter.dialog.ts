/*
 * Wraps the invoice filter component in a dialog and leaves the filtering to it. The form group
 * starts without controls, and Reset calls the filter component directly. Search goes through the
 * editor, which gets the filtering as its preparation and the closing of the dialog as its last
 * step.
 */
import { Component, viewChild } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { injectDialog } from '../../shared/dialogs/dialog';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { InvoiceFilterComponent } from './invoice-filter.component';

/** The filter of the invoice list. Both buttons store the filter and load the first page. */
@Component({
  selector: 'app-invoice-filter-dialog',
  imports: [formParts, InvoiceFilterComponent],
  template: `
    <app-dialog filter heading="Invoice Filter" size="large">
      <form [formGroup]="form" [appForm]="editor"><app-invoice-filter /></form>
      <app-save-bar label="Search" [editor]="editor">
        <button matButton class="warn" type="button" (click)="filter().resetFilter()">Reset</button>
      </app-save-bar>
    </app-dialog>
  `,
  styles: `
    form {
      padding-top: 0.375rem;
    }
  `,
})
export class InvoiceFilterDialogComponent {
  readonly dialog = injectDialog();
  readonly filter = viewChild.required(InvoiceFilterComponent);
  readonly form = new FormGroup({});
  readonly editor = new Editor({
    form: this.form,
    // Read inside a function because the view child doesn't exist until the template is created.
    // Reading it here directly would throw.
    prepare: (): Promise<void> => this.filter().filterInvoices(),
    saved: () => this.dialog.close(),
  });
}
