/*
 * Edits the filter of the expense list and keeps it in the device's storage. On opening, the
 * stored filter is read into the form; on saving, the form's values become a filter, which is
 * stored before the dialog closes. The list reads the filter from the storage again, so the
 * storage and not the dialog's result carries the filter over.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { of } from 'rxjs';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { readStored, store } from '../../core/stored-input/preferences';
import type { DateFilterOption } from '../../shared/dates/date-filter.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { type ControlsOf, optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { FilterDateComponent } from '../../shared/forms/filter-date.component';
import { formParts } from '../../shared/forms/form-parts';
import { filledIn } from '../../shared/forms/sent-values';
import { asKind, type ExpenseFilter } from '../expense.model';
import { ExpenseService } from '../expense.service';
import { ExpenseTargetComponent, targetControls } from '../form/expense-target.component';
import { filterKey } from './stored-filter';

/** The filter for the list of all expenses. It is stored on this device. */
@Component({
  selector: 'app-expense-filter',
  imports: [CompanySelectComponent, ExpenseTargetComponent, FilterDateComponent, formParts],
  template: `
    @let c = form.controls;
    <app-dialog filter heading="Filter Expenses">
      <form [formGroup]="form" [appForm]="editor">
        <div class="field-row">
          <app-select-field
            label="Status"
            none="--"
            optionValue="journalstatusId"
            optionText="journalstatusname"
            [control]="c.entrystatusId"
            [options]="statuses"
          />
        </div>
        <app-filter-date label="Due Date" [formControl]="c.dueDate" />
        <app-filter-date past label="Payment Date" [formControl]="c.paymentDate" />
        <app-filter-date past label="Start Date" [formControl]="c.startDate" />
        <app-filter-date past label="End Date" [formControl]="c.endDate" />
        <div class="field-row">
          <app-select-field
            label="Rate Type"
            none="--"
            optionValue="expenseTypeId"
            optionText="expenseTypeName"
            [control]="c.ratetypeId"
            [options]="expenseTypes"
          />
          <app-company-select [tag]="{ tagName: 'Vendor' }" [formControl]="c.vendorId" [offersNew]="false" />
        </div>
        <app-expense-target label="Assigned to" none="--" [controls]="c" />
      </form>
      <app-save-bar label="Filter" [editor]="editor" />
    </app-dialog>
  `,
  styles: 'form { padding-top: 0.375rem; }',
})
export class ExpenseFilterComponent {
  readonly #service = inject(ExpenseService);
  readonly dialog = injectDialog<void, ExpenseFilter>();

  protected readonly statuses = this.#service.choices('journalStatus');
  protected readonly expenseTypes = this.#service.choices('expenseType');

  /**
   * `satisfies` lets the compiler compare the controls with the filter's fields while the form
   * keeps its own exact type.
   */
  readonly form = new FormGroup({
    entrystatusId: optional<number>(),
    dueDate: optional<DateFilterOption>(),
    paymentDate: optional<DateFilterOption>(),
    startDate: optional<DateFilterOption>(),
    endDate: optional<DateFilterOption>(),
    ratetypeId: optional<number>(),
    vendorId: optional<number>(),
    ...targetControls(),
  } satisfies ControlsOf<ExpenseFilter>);
  /**
   * Saving here means building the filter and storing it; no request is sent.
   */
  readonly editor = new Editor({
    form: this.form,
    // The status and the rate type are taken out of the values, so that they come back only
    // through filledIn. The order of the spreads matters: asKind overrides the raw target values,
    // and the null for expensetypeId overrides whatever came before it. The form has no control
    // for expensetypeId.
    save: ({ entrystatusId, ratetypeId, ...values }) =>
      of<ExpenseFilter>({
        ...values,
        ...asKind(values, values.moduleId),
        expensetypeId: null,
        ...filledIn({ entrystatusId, ratetypeId }),
      }),
    // Closes only after the filter is stored. The list starts to load as soon as the dialog
    // closes, and would otherwise read the previous filter.
    saved: (filter) => store(filterKey, filter).then(() => this.dialog.close(filter)),
  });

  constructor() {
    // The form is drawn empty first and filled when the storage answers. `reset` rather than
    // `patchValue` makes the stored values the unchanged state of the form, so that opening the
    // dialog doesn't count as an edit. Without a stored filter, the spread gives an empty object.
    void readStored<ExpenseFilter>(filterKey).then((stored) => this.form.reset({ ...stored }));
  }
}
