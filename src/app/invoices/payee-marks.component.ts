import { Component, input } from '@angular/core';

import { MarkComponent } from '../shared/page/mark.component';
import type { InvoiceHead } from './invoice.model';

/** Icons that show whether the payee of an invoice has a card or a bank account at the payment gateway. */
@Component({
  selector: 'app-payee-marks',
  imports: [MarkComponent],
  template: `
    @if (of().autopayment === 1) {
      <app-mark icon="credit_card" text="Card on file" />
    }
    @if (of().stripeACH === 1) {
      <app-mark icon="account_balance" text="Bank account on file" />
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      gap: 0.25rem;
      color: var(--mat-sys-on-surface-variant);
      vertical-align: middle;
    }
    :host(:empty) {
      display: none;
    }
  `,
})
export class PayeeMarksComponent {
  readonly of = input.required<InvoiceHead>();
}
