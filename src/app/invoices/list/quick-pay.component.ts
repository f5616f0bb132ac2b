/*
 * Takes a payment for one invoice row and sends it to the server. Submitting the form pays the
 * typed amount, "Pay Full" pays everything, and both run through the same method, which first asks
 * about lost days if nothing would stay open. A reply or a failure ends in a notice and an emitted
 * result, but a declined question emits nothing. The invoice list reads the public state of this
 * form before it closes the row or changes the page.
 */
import { Component, computed, effect, inject, input, type OnInit, output, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import type { ListSource } from '../../core/requests/loaded-list';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { optional, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { amountFormat } from '../../shared/money/amount-rules';
import { minus } from '../../shared/money/money.model';
import { type InvoiceRow, PaymentMethod, type PaymentMethodEntry } from '../invoice.model';
import { PayeeMarksComponent } from '../payee-marks.component';
import { injectLostDaysQuestion } from '../payments/lost-days-question';
import { moreThanOpen } from '../payments/payment-rules';
import { PaymentsService } from '../payments/payments.service';

/** The payment form in a row of the invoice list. */
@Component({
  selector: 'app-quick-pay',
  imports: [formParts, PayeeMarksComponent],
  template: `
    @let c = form.controls;
    <form
      class="field-row"
      [formGroup]="form"
      [attr.aria-label]="'Pay invoice ' + row().invoiceId"
      (submit)="payInvoice()"
    >
      <app-payee-marks [of]="row()" />
      @if (row().stripeCustomerId) {
        <mat-checkbox [formControl]="c.payViaStripe">Pay via Stripe</mat-checkbox>
      }
      <app-select-field
        label="Payment Method"
        optionValue="paymentmethodId"
        optionText="paymentmethodname"
        [control]="c.paymentmethodId"
        [options]="methods()"
      />
      <app-text-field label="Notes" [control]="c.paymentnotes" />
      <app-text-field
        class="short"
        label="Amount"
        prefix="$"
        [hint]="moreThanOpen(c.payAmount.value, open())"
        [control]="c.payAmount"
      />
      @if (values()?.payAmount) {
        <button class="beside" matButton="filled">Pay Amount</button>
      }
      <button
        class="beside"
        matButton="tonal"
        type="button"
        [disabled]="!c.paymentmethodId.value"
        (click)="payInvoice(true)"
      >
        Pay Full
      </button>
    </form>
  `,
  styles: `
    form {
      justify-content: end;
      padding: 0.625rem 0;
      overflow-wrap: normal;

      > :is(mat-checkbox, app-payee-marks) {
        flex: none;
      }
    }
    app-payee-marks {
      align-items: center;
      height: 2.5rem;
    }
  `,
})
export class QuickPayComponent implements OnInit {
  readonly #mayPayAll = injectLostDaysQuestion();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(PaymentsService);

  readonly row = input.required<InvoiceRow>();
  readonly methods = input.required<ListSource<PaymentMethodEntry>>();
  /** Emits true if the server accepted the payment, and false if it refused or didn't answer. The row should be reloaded. */
  readonly answered = output<boolean>();

  readonly form = new FormGroup({
    payViaStripe: preset(false),
    paymentmethodId: optional<number>(),
    paymentnotes: optional(),
    payAmount: optional(amountFormat()),
  });
  protected readonly values = toSignal(this.form.valueChanges);
  protected readonly open = computed(() => minus(this.row().total, this.row().paymentamount));
  protected readonly moreThanOpen = moreThanOpen;
  /**
   * The dirty flag isn't a signal, so reading the values first makes this recompute after each
   * change of the form. Without that, the first result would stay cached.
   */
  readonly isEntered = computed(() => (this.values(), this.form.dirty));
  /**
   * Also true while the question about lost days is open, not only during the request.
   */
  isPaying = false;

  constructor() {
    keepUnsaved(this.isEntered);
    // When a new payment appears, the typed amount may be that payment. It is cleared, so a second click can't pay twice.
    const paid = computed(() => this.row().paymentamount);
    // The computed amount lets the effect run only if the paid sum differs, so a reload with the
    // same sum keeps the typed amount. The reset is untracked, so nothing it reads can trigger the
    // effect again.
    effect(() => (paid(), untracked(() => this.form.controls.payAmount.reset())));
  }

  /**
   * Runs here and not in the constructor, because the required row has no value there yet. The
   * subscriptions come before the first value is set, so a row with a Stripe customer starts with
   * both the checkbox and the card method chosen.
   */
  ngOnInit(): void {
    const { payViaStripe, paymentmethodId } = this.form.controls;
    payViaStripe.valueChanges.subscribe((isOn) => paymentmethodId.setValue(isOn ? PaymentMethod.card : null));
    // If the payer chooses cash, a check or a credit memo, the card must not be charged as well.
    paymentmethodId.valueChanges.subscribe((method) => {
      // Without emitEvent: false, clearing the checkbox would trigger the subscription above,
      // which would set the method to null and wipe out the cash or check just chosen.
      if (method && method !== PaymentMethod.card && method !== PaymentMethod.bankAccount)
        payViaStripe.setValue(false, { emitEvent: false });
    });
    payViaStripe.setValue(Boolean(this.row().stripeCustomerId));
    // Comes last, after the method has been preselected. The user can't change it then.
    if (this.row().payVia) paymentmethodId.disable();
  }

  async payInvoice(inFull = false): Promise<void> {
    // "Pay Full" ignores an invalid amount, because the typed amount isn't what it pays.
    if (this.isPaying || (!inFull && this.form.invalid)) return;
    const { lostDays: _lostDays, ...row } = this.row();
    // The raw value includes a disabled payment method, which the plain form value would leave
    // out.
    const values = this.form.getRawValue();
    const amount = inFull ? { amount: null, payFull: true as const } : { amount: values.payAmount };
    // With 60 open, typing 60 or 75 counts as paying everything and leads to the question, while
    // 59.99 doesn't.
    const paysAll = inFull || Number(values.payAmount) >= this.open();
    // Set before the first await, so a second click during the question or the request returns at
    // once. The finally block clears it on every way out, including the early return.
    this.isPaying = true;
    try {
      if (paysAll && !(await firstValueFrom(this.#mayPayAll(row.invoiceId)))) return;
      // The order of the spreads matters: form values replace fields of the row with the same
      // name, and the amount part comes last. For a full payment it sends a null amount with
      // payFull.
      const { errMessage } = await firstValueFrom(this.#service.payCharges({ ...row, ...values, ...amount }));
      void this.#notices.show(errMessage || 'Invoice Payment Made');
      this.answered.emit(!errMessage);
    } catch (failure) {
      this.#notices.failed(failure);
      this.answered.emit(false);
    } finally {
      this.isPaying = false;
    }
  }
}
