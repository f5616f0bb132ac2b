/*
 * Lets staff change the amount of an earlier payment, one at a time. Choosing a payment fills the
 * form and remembers that payment, and a confirmed change goes through the payment entry, which
 * runs one request at a time and reloads the invoice afterwards. Whether editing is still going on
 * is derived from the current invoice, so a reload can end it without any further call.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { discardQuestion } from '../../shared/dialogs/dialog.component';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { amountFormat } from '../../shared/money/amount-rules';
import { sum } from '../../shared/money/money.model';
import { MoneyPipe } from '../../shared/money/money.pipe';
import { CreditMemoStatus } from '../credit-memos/credit-memo.model';
import { type InvoicePayment, PaymentMethod } from '../invoice.model';
import type { PaymentEntry } from './payment-entry';
import { mayBeCorrected, notBelowZero } from './payment-rules';
import type { PaymentReset } from './payment.model';
import { PaymentsService } from './payments.service';

/** Lists the payments and refunds of an invoice. Staff can correct payments that they have entered. */
@Component({
  selector: 'app-past-payments',
  imports: [formParts, MoneyPipe, ShownDatePipe],
  templateUrl: './past-payments.component.html',
  styleUrl: './past-payments.component.scss',
})
export class PastPaymentsComponent {
  readonly #dialogs = injectDialogs();
  readonly #service = inject(PaymentsService);

  readonly entry = input.required<PaymentEntry>();

  protected readonly partlyUsed = CreditMemoStatus.partlyUsed;
  protected readonly mayBeCorrected = mayBeCorrected;
  protected readonly invoice = computed(() => this.entry().invoice());
  protected readonly edited = signal<InvoicePayment | undefined>(undefined);
  /** The payment whose amount is being changed. If the payment changes meanwhile, the editing ends. */
  protected readonly editing = computed(() => {
    const edited = this.edited();
    // Compares the remembered payment with the current ones. If it was opened at 50 and the
    // reloaded invoice shows 30, nothing matches and the result is undefined. With nothing
    // remembered, the ids already differ, so the amount is never read from undefined.
    const isIt = ({ invoicepaymentId, paymentamount }: InvoicePayment) =>
      invoicepaymentId === edited?.invoicepaymentId && paymentamount === edited.paymentamount;
    return this.invoice().payments?.find(isIt)?.invoicepaymentId;
  });
  /**
   * With a full total of 100 and 20 refunded, 120 passes and 120.01 is rejected. An empty value
   * skips this comparison, so the required entry isn't read while the form is being built.
   */
  readonly form = new FormGroup({
    resetPaidAmount: required(amountFormat(), notBelowZero, ({ value }) =>
      value && Number(value) > sum([this.entry().totals().full, this.entry().totals().refunded])
        ? { tooMuch: 'This is more than the invoice total' }
        : null,
    ),
  });

  /**
   * Dirty alone isn't enough: the form stays dirty after a successful change or after the payment
   * has vanished, and then there is nothing left to lose.
   */
  readonly #isEntered = () => this.form.dirty && this.editing() !== undefined;

  constructor() {
    keepUnsaved(this.#isEntered);
  }

  /** The credit memos of a payment. If the server doesn't name the payment, they appear at each payment made by credit memo. */
  protected memosOf({ invoicepaymentId: id, paymentmethodId }: InvoicePayment) {
    const memos = paymentmethodId === PaymentMethod.creditMemo ? (this.invoice().cmdetails ?? []) : [];
    return memos.filter(({ invoicepaymentId }) => (invoicepaymentId ?? id) === id);
  }

  async resetPaymentAmount(payment: InvoicePayment): Promise<void> {
    if (this.#isEntered() && !(await this.#dialogs.confirm(discardQuestion))) return;
    // The reset also makes the form pristine, so switching to another payment without typing asks
    // nothing. An amount of 12.5 appears as 12.50.
    this.form.reset({ resetPaidAmount: Number(payment.paymentamount).toFixed(2) });
    this.edited.set(payment);
  }

  async updatePaidAmount(action: PaymentReset['resetAmountAction'], payment: InvoicePayment): Promise<void> {
    // Only an update needs a valid amount. Other actions go on and send the payment's present
    // amount if the field is invalid.
    if (action === 'update' && this.form.invalid) return;
    // Built before the question, so the request holds the state at the time of the click. Its
    // paymentamount is the paid total of the invoice, not the amount of this payment.
    const request = {
      invoiceId: this.invoice().invoiceId,
      invoicepaymentId: payment.invoicepaymentId,
      resetAmount: this.form.valid ? Number(this.form.value.resetPaidAmount) : payment.paymentamount,
      resetAmountAction: action,
      paymentamount: this.entry().totals().paid,
    };
    const question = { title: 'Reset Payment', message: 'Are you sure to change the payment?' };
    if (!(await this.#dialogs.confirm(question))) return;
    const reply = await this.entry().send(() => this.#service.resetPaymentAmount(request));
    // Without a reply the payment stays remembered, so the typed amount remains for another try.
    // The entry has already reported a failure.
    if (!reply) return;
    this.edited.set(undefined);
    this.entry().tell(reply.result);
  }
}
