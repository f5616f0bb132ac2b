import { Component, inject, input, type OnInit, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';
import type { Observable } from 'rxjs';

import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { optional, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { filledIn } from '../../shared/forms/sent-values';
import type { ChargeFilter, InvoiceItem } from '../invoice-item.model';
import { InvoicesService } from '../invoices.service';
import { ServiceItemSelectComponent } from './service-item-select.component';

/** The filter for invoice items. It loads the service's list: first the items with unbilled charges, later each search. */
@Component({
  selector: 'app-invoice-item-filter',
  imports: [ContactFieldComponent, formParts, ServiceItemSelectComponent],
  template: `
    @let c = form.controls;
    <form class="field-row" role="search" aria-label="Charges" [formGroup]="form" (submit)="search()">
      <app-contact-field [formControl]="c.payeeId" [tag]="payee" [offersNew]="false" />
      <app-service-item-select [formControl]="c.serviceItemId" />
      <app-select-field class="short" label="Status" none="Any" [control]="c.status" [options]="statuses" />
      <app-date-field past class="short" label="Between" [control]="c.startDate" />
      <app-date-field
        past
        class="short"
        label="And"
        [control]="c.endDate"
        [min]="c.startDate.value"
        [errors]="{ matDatepickerMin: 'This date is before the first date' }"
      />
      <mat-slide-toggle [formControl]="c.onlyUnbilled">Only Unbilled Charges</mat-slide-toggle>
      <button class="beside" matButton="tonal">Search</button>
    </form>
  `,
  styles: `
    :host {
      display: block;
      padding-top: 0.375rem;
    }
    form > mat-slide-toggle {
      flex: none;
    }
    @media (width <= 30em) {
      form {
        row-gap: 0.625rem;
      }
      form > button.beside {
        margin: 0 0 0 auto;
      }
    }
  `,
})
export class InvoiceItemFilterComponent implements OnInit {
  readonly #service = inject(InvoicesService);
  #asked: ChargeFilter = { onlyUnbilled: true };
  /** Whether the user has changed the filter since the last search. */
  isChanged = false;

  /** Load all pages at once, if the host needs matches that may be on any page. */
  readonly everyPage = input(false);
  /** Emits when the user starts a new search, but not when the user turns a page. */
  readonly searched = output();

  readonly form = new FormGroup({
    payeeId: optional<number>(),
    serviceItemId: optional<number>(),
    status: optional<ChargeFilter['status']>(),
    startDate: optional<DateTime>(),
    endDate: optional<DateTime>(),
    onlyUnbilled: preset(true),
  });
  protected readonly payee = { tagName: 'Payee' };
  protected readonly statuses = [
    { value: 'unpaid', text: 'Unpaid' },
    { value: 'partially', text: 'Partially Paid' },
    { value: 'fully', text: 'Fully Paid' },
  ];

  constructor() {
    // The service keeps the results of other pages. They may contain billed items.
    this.#service.itemList.clear();
    this.form.valueChanges.subscribe(() => (this.isChanged = true));
    // A paid charge is always billed, so "paid" together with "only unbilled" would find nothing.
    const { status, onlyUnbilled } = this.form.controls;
    const isPaid = () => Boolean(status.value) && status.value !== 'unpaid';
    status.valueChanges.subscribe(() => isPaid() && onlyUnbilled.value && onlyUnbilled.setValue(false));
    onlyUnbilled.valueChanges.subscribe((isOn) => isOn && isPaid() && status.setValue(null));
  }

  ngOnInit(): void {
    this.showPage(1);
  }

  /** Repeats the last search, but stays on the current page. */
  filterInvoices(): void {
    this.showPage(this.everyPage() ? 1 : (this.#service.itemList.rows()[0]?.page ?? 1));
    this.searched.emit();
  }

  /** Billing removes items from the unbilled ones, so items on later pages move forward. Then it starts at page 1 again. */
  showPage(page: number): void {
    const isBilled = ({ charges }: InvoiceItem) => charges.every(({ invoiceId }) => invoiceId);
    const hasMoved = this.#asked.onlyUnbilled && this.#service.itemList.rows().some(isBilled);
    this.#service.getCustomerInvoiceItems({ ...this.#asked, ...(page > 1 && !hasMoved && { page }) }, this.everyPage());
  }

  /** Requests all items that match the filter, not only the shown page. If the filter was changed, the list follows it. */
  everyItem(): Observable<InvoiceItem[]> {
    if (this.isChanged) this.search();
    return this.#service.everyInvoiceItem(this.#asked);
  }

  protected search(): void {
    if (this.form.invalid) return;
    this.isChanged = false;
    const { startDate, endDate, serviceItemId, ...values } = this.form.getRawValue();
    this.#asked = {
      ...(this.form.controls.payeeId.dirty && { payeeId: null }),
      ...filledIn({ ...values, startDate: startDate?.toISO(), endDate: endDate?.toISO() }),
      guestId: null,
      serviceItemId,
    };
    this.showPage(1);
    this.searched.emit();
  }
}
