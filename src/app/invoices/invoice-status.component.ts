/*
 * Shows a status as a badge: the name is its text, and `looks` turns the number into the CSS class
 * that colours it.
 */
import { Component, input } from '@angular/core';

import { type InvoiceHead, InvoiceStatus } from './invoice.model';

/**
 * A status without an entry, such as unbilled, gets no extra class and stays a plain badge. So
 * does a missing status, which the template looks up as 0.
 */
const looks: Record<number, string | undefined> = {
  [InvoiceStatus.sent]: 'open',
  [InvoiceStatus.partiallyPaid]: 'open',
  [InvoiceStatus.paid]: 'good',
  [InvoiceStatus.pastDue]: 'bad',
  [InvoiceStatus.void]: 'void',
  [InvoiceStatus.refunded]: 'warning',
};

/** Shows the status of an invoice, or of the invoice that a charge is on. */
@Component({
  selector: 'app-invoice-status',
  template: `<span class="badge" [class]="looks[of().invoicestatusId ?? 0]">{{ of().invoicestatusName }}</span>`,
  styles: `
    .open {
      color: var(--mat-sys-on-secondary-container);
      background: var(--mat-sys-secondary-container);
    }
    .void {
      background: none;
      box-shadow: inset 0 0 0 1px var(--mat-sys-outline);
    }
  `,
})
export class InvoiceStatusComponent {
  readonly of = input.required<Pick<InvoiceHead, 'invoicestatusId' | 'invoicestatusName'>>();
  protected readonly looks = looks;
}
