/*
 * Offers a button that requests an invoice's payments from the accounting system and shows the
 * text that comes back. The access setting is loaded once, on creation, and the button's
 * visibility follows from it and from the invoice. The request runs through the surrounding entry,
 * which also shows the message.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { LoadedList } from '../../core/requests/loaded-list';
import { InvoiceStatus, takesPayments } from '../invoice.model';
import { InvoicesService } from '../invoices.service';
import type { PaymentEntry } from './payment-entry';
import { PaymentsService } from './payments.service';

/** Imports payments of a sent invoice from the accounting system. */
@Component({
  selector: 'app-qb-payment',
  imports: [MatButton],
  template: `
    @if (isOffered()) {
      <button matButton="outlined" type="button" (click)="getQBPayment()">Get QB Payment</button>
    }
  `,
  styles: ':host { display: contents; }',
})
export class QbPaymentComponent {
  readonly #service = inject(InvoicesService);
  readonly #payments = inject(PaymentsService);
  readonly #access = new LoadedList(() => this.#service.getQBAccess());

  readonly entry = input.required<PaymentEntry>();

  protected readonly isOffered = computed(() => {
    const { invoicestatusId: status, qb_invoiceId } = this.entry().invoice();
    // Until the rows are loaded, or if the key is missing, this is NaN, so the button stays
    // hidden.
    const qbAccessForCustomer = Number(this.#access.rows().find(({ key }) => key === 'QB_ACCESS')?.value);
    return qbAccessForCustomer === 1 && qb_invoiceId && takesPayments(status) && status !== InvoiceStatus.unbilled;
  });

  constructor() {
    this.#access.load();
  }

  async getQBPayment(): Promise<void> {
    const entry = this.entry();
    const text = await entry.send(() => this.#payments.getQBPayment({ invoiceId: entry.invoice().invoiceId }));
    // Without a text, whether the reply is empty or absent, nothing is shown.
    if (text) entry.tell(text);
  }
}
