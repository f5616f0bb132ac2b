/*
 * Shows the payment step for a payment entry that it receives from outside. The entry holds the
 * form, the totals and the requests, so this component only starts the loading of the payment
 * methods, passes rules on to its template and tidies the form's display after a successful
 * payment.
 */
import { Component, input, type OnInit, viewChild } from '@angular/core';
import { FormGroupDirective } from '@angular/forms';

import { formParts } from '../../shared/forms/form-parts';
import { InvoiceLinesComponent } from '../invoice-lines.component';
import { takesPayments } from '../invoice.model';
import { PastPaymentsComponent } from './past-payments.component';
import type { PaymentEntry } from './payment-entry';
import { moreThanOpen, offersRefund } from './payment-rules';
import { PaymentGateway } from './payment.model';
import { RefundComponent } from './refund.component';

/** The payment step of the invoice page: the open amount, a form for payments, earlier payments and refunds. */
@Component({
  selector: 'app-invoice-payments',
  imports: [formParts, InvoiceLinesComponent, PastPaymentsComponent, RefundComponent],
  host: { class: 'sections' },
  templateUrl: './invoice-payments.component.html',
  styles: `
    form {
      margin-top: 1.25rem;
    }
    .buttons {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.25rem 1rem;
      justify-content: end;
    }
    .no-refund {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
    }
    .list-failure {
      padding-block: 0.5rem;
    }
  `,
})
export class InvoicePaymentsComponent implements OnInit {
  readonly entry = input.required<PaymentEntry>();
  /**
   * Undefined while the template shows no form.
   */
  private readonly shownForm = viewChild(FormGroupDirective);

  protected readonly Gateway = PaymentGateway;
  protected readonly moreThanOpen = moreThanOpen;
  protected readonly offersRefund = offersRefund;
  protected readonly takesPayments = takesPayments;

  ngOnInit(): void {
    // Waits for ngOnInit because the required entry can't be read in the constructor.
    this.entry().paymentMethods.loadOnce();
  }

  /** Resets the form after a payment, so the empty fields aren't marked as errors. */
  protected async payInvoice(): Promise<void> {
    // The entry has already cleared the values, but only the directive can reset its submitted
    // state. Passing the current values keeps what the entry has put into the fields. After a
    // refused payment nothing is reset, so the typed values stay.
    if (await this.entry().payInvoice()) this.shownForm()?.resetForm(this.entry().form.getRawValue());
  }
}
