/*
 * Builds a search for credit memos from a form, runs it, and closes the dialog with the result.
 * Each date has a row of controls from `dateRow`, which ties the validity of its days to the
 * chosen condition. On opening, the stored filter is read and `#show` fills the form with it;
 * `#search` does the reverse and stores the filter after a successful request. Both must therefore
 * agree on the names of the filter's fields.
 */
import { Component, inject } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import type { DateTime } from 'luxon';
import { firstValueFrom } from 'rxjs';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { store } from '../../core/stored-input/preferences';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { dayText, filterNoon, pickedDay } from '../../shared/dates/days';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import type { CreditMemo, CreditMemoFilter, DateCondition } from './credit-memo.model';
import { CreditMemosService } from './credit-memos.service';
import { filterKey, readMemoFilter } from './memo-filter';

/** The fields for a condition on one date of a credit memo. Only "between" needs a second day. */
function dateRow<Name extends string, Condition extends string>(label: string, name: Name, conditionName: Condition) {
  const [condition, first] = [optional<DateCondition>(), optional<DateTime>()];
  const second = optional<DateTime>(Validators.required);
  // The first day is required only for "between". For the other conditions, and without a
  // condition, it may stay empty.
  condition.valueChanges.subscribe((value) => {
    if (first.hasValidator(Validators.required)) first.removeValidators(Validators.required);
    if (value === 'between') first.addValidators(Validators.required);
    // Changed validators have no effect on the control's status until it is validated again.
    first.updateValueAndValidity();
    second[value === 'between' ? 'enable' : 'disable']();
  });
  // A new row has no condition yet, and the handler above runs only on a change, so the second day
  // has to be disabled here. A disabled control is also left out of the form's validation, so its
  // `required` doesn't block the search.
  second.disable();
  const words = { before: 'Before', on: 'On', after: 'After', between: 'Betwenn' };
  const choices = Object.entries(words).map(([value, word]) => ({ value, text: `${label} ${word}` }));
  return { label, name, conditionName, choices, condition, first, second };
}

/** The filter of the credit memo list. It closes with the credit memos that it has found. */
@Component({
  selector: 'app-credit-memo-filter',
  imports: [CompanySelectComponent, ContactFieldComponent, formParts],
  template: `
    <app-dialog filter heading="Credit Memo Filter">
      <form [formGroup]="form" [appForm]="editor">
        <div class="field-row">
          <app-contact-field [formControl]="fields.cmpayeeId" [tag]="{ tagName: 'Payee' }" [offersNew]="false" />
          <app-company-select [formControl]="fields.cmcompanyId" [offersNew]="false" />
        </div>
        <div class="field-row">
          <app-select-field
            label="Status"
            none=" - "
            optionValue="creditmemostatusId"
            optionText="statusname"
            [control]="fields.cmstatusId"
            [options]="statuses"
          />
        </div>
        @for (row of dates; track row.name) {
          <div class="field-row">
            <app-select-field none=" - " [label]="row.label" [control]="row.condition" [options]="row.choices" />
            <app-date-field past class="short" label="Date" [control]="row.first" />
            @if (row.second.enabled) {
              <app-date-field
                past
                class="short"
                label="Date"
                [control]="row.second"
                [min]="row.first.value"
                [errors]="{ matDatepickerMin: 'This date is before the first date' }"
              />
            }
          </div>
        }
      </form>
      <app-save-bar label="Search" [editor]="editor">
        <button matButton class="warn" type="button" (click)="reset()">Reset</button>
      </app-save-bar>
    </app-dialog>
  `,
  styles: 'form { padding-top: 0.375rem; }',
})
export class CreditMemoFilterComponent {
  readonly #customerId = inject(LoginService).user.customerId;
  readonly #service = inject(CreditMemosService);
  readonly dialog = injectDialog<void, CreditMemo[]>();

  protected readonly statuses = new LoadedList(() => this.#service.getCreditMemoStatus());
  protected readonly fields = {
    cmpayeeId: optional<number>(),
    cmcompanyId: optional<number>(),
    cmstatusId: optional<number>(),
  };
  protected readonly dates = [
    dateRow('Created Date', 'cmcreateddate', 'createdatetype'),
    dateRow('Fully Credited Date', 'cmfullycrediteddate', 'fullycrediteddatetype'),
  ];
  /**
   * Each date row becomes a nested group under its name, so an incomplete "between" makes the
   * whole form invalid, and `reset` reaches the rows too.
   */
  readonly form = new FormGroup({
    ...this.fields,
    ...Object.fromEntries(
      this.dates.map(({ name, condition, first, second }) => [name, new FormGroup({ condition, first, second })]),
    ),
  });
  readonly editor = new Editor({
    form: this.form,
    // The search runs as the preparation, and the credit memos that it returns are what `saved`
    // passes to the dialog's opener.
    prepare: (): Promise<CreditMemo[]> => this.#search(),
    saved: (found: CreditMemo[]) => this.dialog.close(found),
  });

  constructor() {
    this.statuses.load();
    void readMemoFilter().then((filter) => this.#show(filter));
  }

  reset(): void {
    // Resetting a condition also runs its handler in `dateRow`, which disables the second day
    // again. The dialog stays open, and no new search is started.
    this.form.reset();
    void store(filterKey, null);
  }

  async #search(): Promise<CreditMemo[]> {
    const filter: CreditMemoFilter = {};
    for (const name of ['cmpayeeId', 'cmcompanyId', 'cmstatusId'] as const)
      filter[name] = this.fields[name].value ?? '';
    for (const { name, conditionName, condition, first, second } of this.dates) {
      filter[conditionName] = condition.value ?? '';
      // A day fills two fields whose names end with its place. For the created date, the first day
      // goes to `cmcreateddate1` and `cmcreateddatefull1`, the second one to `cmcreateddate2` and
      // `cmcreateddatefull2`.
      for (const [place, { value, enabled }] of [[1, first] as const, [2, second] as const]) {
        // A disabled control keeps its value. Without the check of `enabled`, a second day from an
        // earlier "between" would still be sent with "before" or "after".
        if (!value || !enabled) continue;
        filter[`${name}${place}`] = dayText(value);
        filter[`${name}full${place}`] = filterNoon(value);
      }
    }
    const found = await firstValueFrom(this.#service.getCreditMemoListServices(filter));
    // Stored only after the request has succeeded, so a failed search leaves the previous filter
    // in place. The write is awaited because the list page reads the stored filter again once the
    // dialog has closed.
    await store(filterKey, { ...filter, customerId: this.#customerId });
    return found;
  }

  #show(filter: CreditMemoFilter): void {
    // An empty text, which `#search` writes for an unset field, becomes null again, the value of
    // an empty control.
    for (const name of ['cmpayeeId', 'cmcompanyId', 'cmstatusId'] as const)
      this.fields[name].setValue(filter[name] || null);
    for (const { name, conditionName, condition, first, second } of this.dates) {
      first.setValue(pickedDay(filter[`${name}1`]));
      second.setValue(pickedDay(filter[`${name}2`]));
      // Setting the condition runs the handler from `dateRow`, so a stored "between" also enables
      // the second day and makes the first one required.
      condition.setValue(filter[conditionName] || null);
    }
  }
}
