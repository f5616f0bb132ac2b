/*
 * Edits the filter for invoices, either alone or as a part of another filter. `#start` fills the
 * form from a given or stored filter, and `#record` turns the form back into a filter. Changes by
 * the user are emitted as they happen, while `filterInvoices` and `resetFilter` store the result
 * and then load the list of invoices.
 */
import { booleanAttribute, Component, inject, input, type OnInit, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { CompanyService } from '../../companies/company.service';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { pickedDay } from '../../shared/dates/days';
import { injectDialogIfAny } from '../../shared/dialogs/dialog';
import { type ControlsOf, optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { holdForm } from '../../shared/forms/mistakes';
import { filledIn } from '../../shared/forms/sent-values';
import { writtenAmountFormat } from '../../shared/money/amount-rules';
import type { InvoiceFilter } from '../invoice.model';
import { InvoicesService } from '../invoices.service';
import { readInvoiceFilter, storeInvoiceFilter } from './stored-filter';

/** The filter fields for invoices. With `subFilter` they are a part of another filter, which receives each change. */
@Component({
  selector: 'app-invoice-filter',
  imports: [CompanySelectComponent, ContactFieldComponent, formParts],
  templateUrl: './invoice-filter.component.html',
})
export class InvoiceFilterComponent implements OnInit {
  readonly #companies = inject(CompanyService).companyList;
  readonly #dialog = injectDialogIfAny();
  protected readonly service = inject(InvoicesService);

  readonly subFilter = input(false, { transform: booleanAttribute });
  readonly init = input<InvoiceFilter | null>();
  readonly changed = output<InvoiceFilter>();

  /**
   * `companyId` holds a list of ids, unlike the other id fields. `satisfies` checks the controls
   * against `InvoiceFilter` and keeps their exact types.
   */
  readonly form = new FormGroup({
    payeeId: optional<number>(),
    invoicestatusId: optional<number>(),
    invoiceId: optional(),
    dateType: optional<InvoiceFilter['dateType']>(),
    startDate: optional<DateTime>(),
    endDate: optional<DateTime>(),
    searchByAmt: optional<InvoiceFilter['searchByAmt']>(),
    invoiceAmount1: optional(writtenAmountFormat),
    invoiceAmount2: optional(writtenAmountFormat),
    companyId: optional<number[]>(),
  } satisfies ControlsOf<InvoiceFilter>);
  /**
   * The filter that last filled the form. The form keeps only the ids of companies, so `#record`
   * needs this to find their full entries again.
   */
  #started: InvoiceFilter = {};

  protected readonly payee = { tagName: 'Payee' };
  protected readonly dateTypes = [
    { value: 'created', text: 'Created' },
    { value: 'paid', text: 'Paid' },
  ];
  protected readonly comparisons = [
    { value: 'Between', text: 'Between' },
    { value: 'GreaterThan', text: 'Greater Than' },
    { value: 'LessThan', text: 'Less Than' },
    { value: 'EqualTo', text: 'Equal To' },
  ];

  constructor() {
    this.service.getInvoiceStatuses();
    const { searchByAmt, invoiceAmount2 } = this.form.controls;
    invoiceAmount2.disable();
    // This must wait until here: a surrounding form can't be informed of changes before its fields are bound.
    holdForm(this.form);
    // Filling the form also triggers this, so a stored "Between" enables the second amount without
    // any action by the user.
    searchByAmt.valueChanges.subscribe((comparison) =>
      invoiceAmount2[comparison === 'Between' ? 'enable' : 'disable'](),
    );
    // `patchValue` doesn't make a form dirty, so the initial filling isn't emitted as a change.
    this.form.valueChanges.subscribe(() => this.form.dirty && this.changed.emit(this.#record()));
  }

  ngOnInit(): void {
    // Inputs have no values yet in the constructor, so the choice is made here. The stored filter
    // is read unless `subFilter` is set and `init` has a value.
    const given = this.subFilter() && this.init();
    if (given) this.#start(given);
    else void readInvoiceFilter().then((stored) => this.#start(stored));
  }

  async filterInvoices(): Promise<void> {
    // The form has no fields for these two, so they are set to null explicitly.
    await this.#apply({ ...this.#record(), guestId: null, serviceItemId: null });
  }

  async resetFilter(): Promise<void> {
    this.form.reset();
    await this.#apply(undefined);
    this.#dialog?.close();
  }

  async #apply(filter: InvoiceFilter | undefined): Promise<void> {
    // The list is loaded only after storing has succeeded, since a rejection ends the method here.
    await storeInvoiceFilter(filter);
    // After a reset `filter` is undefined and spreads to nothing, so the request is just `{ page:
    // 1 }`.
    this.service.getCustomerInvoices({ ...filter, page: 1 });
  }

  #start(filter: InvoiceFilter): void {
    this.#started = filter;
    // `patchValue` ignores keys without a control, such as `companies`, where `setValue` would
    // throw.
    this.form.patchValue({
      ...filter,
      startDate: pickedDay(filter.startDate),
      endDate: pickedDay(filter.endDate),
      companyId: filter.companies?.map(({ companyId }) => companyId!) ?? null,
    });
  }

  #record(): InvoiceFilter {
    const { startDate, endDate, ...values } = this.form.getRawValue();
    const companyIds = values.companyId ?? [];
    // The starting companies come first, so they are found even while the company list is still
    // empty. With the ids 3 and 8 and only 3 known, `companies` gets one entry, but `companyIds`
    // keeps both.
    const known = [...(this.#started.companies ?? []), ...this.#companies.rows()];
    // The null must come before the other values: a chosen payee overwrites it, and it remains if
    // `filledIn` returns no `payeeId`.
    return {
      ...(this.form.controls.payeeId.dirty && { payeeId: null }),
      ...filledIn({ ...values, startDate: startDate?.toISO(), endDate: endDate?.toISO() }),
      companies: companyIds.flatMap((id) => known.find(({ companyId }) => companyId === id) ?? []),
      companyIds,
    };
  }
}
