/*
 * Takes an amount and a note, asks whether the refund should become a new charge, and sends the
 * request to the gateway of the entry. The payment that is next to be refunded sets both the hint
 * and the highest amount, so one refund never spans two payments. Sending and messages go through
 * the entry, which the surrounding component provides.
 */
import { afterRenderEffect, Component, computed, inject, input, untracked, viewChild } from '@angular/core';
import { FormGroup, FormGroupDirective, type ValidationErrors } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { amountFormat } from '../../shared/money/amount-rules';
import { shownMoney } from '../../shared/money/money.model';
import type { PaymentEntry } from './payment-entry';
import { refundable } from './payment-rules';
import { PaymentGateway } from './payment.model';
import { PaymentsService } from './payments.service';

/**
 * Closing gives null and "No" gives false, so the caller must tell the two apart.
 */
const questionOf = (amount: number) => ({
  title: 'Refund Payment',
  message: [
    'Do you want to create a charge for the refund amount?',
    `No: ${shownMoney(amount)} is given back. The payee doesn't owe it any more.`,
    `Yes: ${shownMoney(amount)} is given back. The payee gets a new charge of the same amount.`,
  ].join('\n'),
  buttons: [
    { label: 'Close', value: null },
    { label: 'No', value: false },
    { label: 'Yes', value: true },
  ],
});

/** Refunds the newest payment of a paid invoice, completely or in part. Earlier payments follow. */
@Component({
  selector: 'app-refund',
  imports: [formParts],
  template: `
    <section>
      <h2>Refund</h2>
      <form class="field-row" aria-label="Refund" [formGroup]="form" (submit)="processRefund()">
        <app-text-field label="Amount" prefix="$" [hint]="hint()" [control]="form.controls.refundAmount" />
        <app-text-field label="Note" [control]="form.controls.refundPaymentNote" />
        <button matButton="outlined" class="warn" [disabled]="entry().isClicked()">Refund Amount</button>
      </form>
    </section>
  `,
  styles: '.field-row > button { flex: none; }',
})
export class RefundComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(PaymentsService);

  readonly entry = input.required<PaymentEntry>();
  private readonly shownForm = viewChild(FormGroupDirective);

  readonly form = new FormGroup({
    refundAmount: required(amountFormat(), ({ value }) => this.#amountError(Number(value))),
    refundPaymentNote: required(),
  });
  /**
   * With payments of 100 and then 40, this is the 40 until nothing of it is left, and only then
   * the 100.
   */
  readonly #last = computed(() => refundable(this.entry().invoice()));
  protected readonly hint = computed(() => {
    const last = this.#last();
    if (!last) return '';
    const { paymentamount, paymentmethodname } = last.payment;
    // If 30 of a payment of 100 has been refunded, the hint names both the 100 and the 70 that is
    // left.
    const left = last.left < paymentamount ? ` (${shownMoney(last.left)} left)` : '';
    return `Last payment: ${shownMoney(paymentamount)}${left}, ${paymentmethodname}`;
  });

  constructor() {
    keepUnsaved(() => this.form.dirty);
    // When a new refund appears, the typed amount may be that refund. It is cleared, so a second click can't refund twice.
    const paid = computed(() => this.entry().totals().paid);
    // Reading `paid()` makes it the trigger. The reset is untracked, so that signals read during
    // it don't cause further resets.
    afterRenderEffect(() => (paid(), untracked(() => this.shownForm()?.resetForm())));
  }

  async processRefund(): Promise<void> {
    const [entry, last] = [this.entry(), this.#last()];
    // Both values are read before the dialog opens, so the amount in the question is the amount
    // that is sent.
    const [refAmount, refundReason] = [Number(this.form.value.refundAmount), this.form.value.refundPaymentNote?.trim()];
    // The highest amount depends on the invoice, which can change while the typed value stays the
    // same. Angular wouldn't check the control again by itself then.
    for (const control of Object.values(this.form.controls)) control.updateValueAndValidity();
    this.form.markAllAsTouched();
    if (this.form.invalid || !last) return void this.#notices.show('Please check refund amount and note.');
    const createChargeOnRefund = await this.#dialogs.ask(questionOf(refAmount));
    // A test for a falsy value would also drop the answer "No", which is a valid refund without a
    // new charge.
    if (typeof createChargeOnRefund !== 'boolean') return;

    const { invoiceId, payeeId, qb_invoiceId, stripeinvoiceId, wn_uniqueREF } = entry.invoice();
    // `refundfromPG` is false only for the method names "Cash" and "Check", so a renamed method
    // would change it. A gateway of 0 is sent as null.
    const request = {
      invoiceId,
      refAmount,
      refundReason,
      payeeId,
      qbInvoiceId: qb_invoiceId,
      createChargeOnRefund,
      paymentamount: entry.totals().paid,
      gatewayId: entry.gateway() || null,
      refundfromPG: !['Cash', 'Check'].includes(last.payment.paymentmethodname),
    };
    const reply = await entry.send(
      () =>
        entry.gateway() === PaymentGateway.worldNet
          ? this.#service.wnRefundPayment({ ...request, stripeinvoiceId: null, wnUniqueREF: wn_uniqueREF })
          : this.#service.refundPayment({ ...request, stripeinvoiceId, wnUniqueREF: null }),
      'Error:',
    );
    // Without a reply the form keeps its input, so the user can try again.
    if (!reply) return;
    this.shownForm()?.resetForm();
    entry.tell(reply.result);
  }

  #amountError(amount: number): ValidationErrors | null {
    // This comes first, so an empty amount, which counts as 0, is refused before `#last` is read.
    // When the form is created, `#last` doesn't exist yet. The negated comparison also catches
    // NaN.
    if (!(amount > 0)) return { least: 'More than $0.00' };
    // If nothing is left to refund, the limit is 0 and every positive amount is refused.
    const most = this.#last()?.left ?? 0;
    return amount > most ? { most: `At most ${shownMoney(most)}` } : null;
  }
}
