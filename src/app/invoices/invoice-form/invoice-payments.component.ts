import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import type { Invoice } from '../invoice.model';
import { InvoiceLinesComponent } from './invoice-lines.component';
import { PastPaymentsComponent } from './past-payments.component';

/** The payments step of the invoice page: what is owed and what has been paid. */
@Component({
  selector: 'app-invoice-payments',
  imports: [InvoiceLinesComponent, PastPaymentsComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sections' },
  template: `
    <app-invoice-lines withPayments [invoice]="invoice()" />
    @if (invoice().payments?.length) {
      <app-past-payments [payments]="invoice().payments!" />
    }
  `,
})
export class InvoicePaymentsComponent {
  /** As it is stored, without the charges that are only on the screen. */
  readonly invoice = input.required<Invoice>();
}
