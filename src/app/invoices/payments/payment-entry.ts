import { computed, effect, inject, type Signal, signal, untracked } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { firstValueFrom, map, type Observable } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { refusalText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { optional, preset, required } from '../../shared/forms/controls';
import { amountFormat } from '../../shared/money/amount-rules';
import { shownMoney, sum } from '../../shared/money/money.model';
import { type Invoice, PaymentMethod, takesPayments } from '../invoice.model';
import { invoiceTotals } from '../pricing/totals.model';
import { injectLostDaysQuestion } from './lost-days-question';
import { gatewayFlags, getAmountSyncCheck, notBelowZero } from './payment-rules';
import { PaymentGateway } from './payment.model';
import { PaymentsService } from './payments.service';

/**
 * The payment form of the invoice page. It exists as long as the page, because "Charge Full" in another step uses its values.
 * All requests that move money go through `send`, one at a time.
 */
export class PaymentEntry {
  readonly #config = inject(ConfigService);
  readonly #lostDaysQuestion = injectLostDaysQuestion();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(PaymentsService);

  readonly invoice: Signal<Invoice>;
  /** Loads the invoice again. */
  readonly reload: () => void;
  readonly totals = computed(() => invoiceTotals(this.invoice()));
  readonly gateway = computed(() => Number(this.#config.check('PAYMENT_GATEWAY')));

  readonly form = new FormGroup({
    paymentmethodId: required<number>(),
    selectedcm: preset<number[]>([]),
    partialPayment: required(amountFormat(), notBelowZero),
    paymentNote: optional(),
  });
  readonly payVia = preset(true);
  readonly payViaWn = preset(true);
  readonly chargeBankAc = preset(false);
  readonly isChargeFullDisabled = signal(false);
  readonly showsCreditMemos = signal(false);
  readonly isClicked = signal(false);
  /** Why the last payment was refused. It stays visible after the notice has disappeared. */
  readonly declined = signal('');

  readonly paymentMethods = new LoadedList(() => this.#service.getPaymentMethod());
  readonly creditmemoforpayee = new LoadedList((invoiceId: number) =>
    this.#service
      .getCreditmemoforpayee(invoiceId)
      .pipe(
        map((memos) =>
          memos.map((memo) => ({ ...memo, text: `${shownMoney(memo.totalamount)} | ${memo.description ?? ''}` })),
        ),
      ),
  );

  constructor(invoice: Signal<Invoice>, reload: () => void) {
    this.invoice = invoice;
    this.reload = reload;
    keepUnsaved(() => this.form.dirty);
    const standing = computed(() => [invoice().invoiceId, this.totals().full, this.totals().paid].join());
    const invoiceId = computed(() => invoice().invoiceId);
    effect(() => {
      invoiceId();
      untracked(() => {
        this.#startAfresh();
        this.creditmemoforpayee.clear();
      });
    });
    effect(() => (standing(), untracked(() => this.#suggestAmount())));
    // Depends on the whole invoice, because each reload after a payment attempt must also refresh the credit memos that can be
    // used.
    effect(() => {
      const { invoiceId, invoicestatusId } = invoice();
      untracked(() => takesPayments(invoicestatusId) && this.creditmemoforpayee.load(invoiceId));
    });
  }

  get adjustCmAmt(): number {
    const chosen = this.form.controls.selectedcm.value;
    const memos = this.creditmemoforpayee.rows().filter(({ creditmemoId }) => chosen.includes(creditmemoId));
    return sum(memos.map(({ totalamount }) => totalamount));
  }

  /** True if the payment is only recorded. The method "Credit Card" alone doesn't charge the card, so the form must say so. */
  get isOnlyNoted(): boolean {
    const method = this.form.controls.paymentmethodId.value;
    const { payViaStripe, payViaWn, chargeBankAcFlag } = this.#gatewayFlags();
    if (method === PaymentMethod.bankAccount) return !chargeBankAcFlag;
    return method === PaymentMethod.card && !payViaStripe && !(payViaWn && this.gateway() === PaymentGateway.worldNet);
  }

  onPaymentMethodChange(): void {
    const method = this.form.controls.paymentmethodId.value;
    const hasAccount = this.invoice().stripeACH === 1;
    const isByCard = !hasAccount && method === PaymentMethod.card;
    if (hasAccount && method === PaymentMethod.bankAccount) this.chargeBankAc.enable();
    else if (hasAccount) this.chargeBankAc.reset({ value: false, disabled: true });
    for (const box of [this.payVia, this.payViaWn]) box.reset({ value: isByCard, disabled: !isByCard });
    this.isChargeFullDisabled.set(!isByCard);
    this.showsCreditMemos.set(!hasAccount && method === PaymentMethod.creditMemo);
    if (!this.showsCreditMemos()) this.form.controls.selectedcm.reset();
  }

  setChargeBankAccount(): void {
    if (this.invoice().stripeACH !== 1) return;
    if (!this.payVia.value) return this.chargeBankAc.reset({ value: false, disabled: true });
    this.chargeBankAc.enable();
    if (this.form.controls.paymentmethodId.value === PaymentMethod.bankAccount) this.chargeBankAc.setValue(true);
  }

  setpayVia(): void {
    if (this.chargeBankAc.value && this.invoice().stripeACH === 1) this.payVia.setValue(true);
  }

  applyCreditMemo(): void {
    this.form.controls.partialPayment.setValue(Math.min(this.totals().remaining, this.adjustCmAmt).toFixed(2));
  }

  /** Returns true if the invoice was paid. If it wasn't, the user has been told why. */
  async payInvoice(): Promise<boolean> {
    if (this.form.invalid || this.isClicked()) return false;
    const { invoiceId, stripeinvoiceId } = this.invoice();
    const { paymentmethodId, partialPayment, paymentNote, selectedcm } = this.form.getRawValue();
    const amount = Number(partialPayment);
    const refusal = this.#refusal(amount, paymentmethodId);
    if (refusal) {
      void this.#notices.show(refusal);
      return false;
    }

    if (amount >= this.totals().remaining && !(await this.mayPayAll())) return false;

    this.declined.set('');
    const reply = await this.send(() =>
      this.#service.payCharges({
        invoiceId,
        amount,
        paymentmethodId,
        paymentnotes: paymentNote,
        cmIds: selectedcm,
        ...this.#gatewayFlags(),
        stripeInvoiceId: stripeinvoiceId,
        paymentamount: this.totals().paid,
      }),
    );
    if (!reply) return false;
    this.declined.set(reply.errMessage ?? '');
    // The form is cleared immediately, so a second click has nothing to send while the invoice is being loaded.
    if (!reply.errMessage) this.#startAfresh();
    this.tell(reply.errMessage || 'Success');
    return !reply.errMessage;
  }

  /** Asks the user before the whole open amount is paid, if the invoice bills too much. */
  async mayPayAll(): Promise<boolean> {
    return Boolean(await this.send(() => this.#lostDaysQuestion(this.invoice().invoiceId)));
  }

  /** Returns the reply. Undefined if another request is running, or after a failure, which is shown to the user. */
  async send<T>(request: () => Observable<T>, prefix = ''): Promise<T | undefined> {
    if (this.isClicked()) return undefined;
    this.isClicked.set(true);
    try {
      return await firstValueFrom(request(), { defaultValue: undefined });
    } catch (failure) {
      this.#notices.failed(prefix ? refusalText(prefix, failure) : failure);
      // The payment may have been booked despite the failure. The reloaded invoice shows it.
      this.reload();
      return undefined;
    } finally {
      this.isClicked.set(false);
    }
  }

  /** Shows the notice after a reply. */
  tell(notice: string): void {
    void this.#notices.show(notice);
    this.reload();
  }

  #gatewayFlags() {
    const boxes = { payVia: this.payVia.value, payViaWn: this.payViaWn.value, chargeBankAc: this.chargeBankAc.value };
    return gatewayFlags(this.invoice(), this.form.controls.paymentmethodId.value, boxes);
  }

  #refusal(amount: number, method: number | null): string {
    const [hasStripe, hasBooks] = [this.#config.isOn('STRIPE_ENABLED'), this.#config.isOn('QB_ACCESS')];
    if (amount <= 0) return 'Invoice Amount should be greater then 0';
    if (!getAmountSyncCheck(this.invoice(), { gateway: this.gateway(), hasStripe, hasBooks }))
      return !this.gateway()
        ? 'You can\'t enter payments yet. First set "Payment Gateway" under Configuration, Invoicing.'
        : 'Please resubmit the invoice to sync the amount across all the systems.';
    return method === PaymentMethod.creditMemo && amount > Math.min(this.totals().remaining, this.adjustCmAmt)
      ? 'The payment amount should not be greater than the credit memo amount chosen OR the remaining amount.'
      : '';
  }

  #startAfresh(): void {
    this.form.reset();
    this.showsCreditMemos.set(false);
    this.declined.set('');
  }

  /** Suggests the open amount. After a colleague's payment, it keeps the user's own amount if that much is still owed. */
  #suggestAmount(): void {
    const { partialPayment } = this.form.controls;
    const remaining = Math.max(0, this.totals().remaining);
    if (partialPayment.pristine || Number(partialPayment.value) > remaining) partialPayment.reset(remaining.toFixed(2));
  }
}
