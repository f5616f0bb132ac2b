import { Component, computed, effect, inject, input, output } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { takesPayments } from '../invoice.model';
import type { PaymentEntry } from './payment-entry';
import { PaymentsService } from './payments.service';

/**
 * For payees with a stored card or bank account: switches automatic charging on or off, or charges the remaining amount now.
 */
@Component({
  selector: 'app-auto-charge',
  imports: [formParts],
  template: `
    @if (isOffered()) {
      <mat-checkbox [formControl]="autochargeCC" (change)="autoChargeSetting($event.checked)">Auto Charge</mat-checkbox>
      <button
        matButton="tonal"
        type="button"
        [disabled]="unsaved() || entry().isChargeFullDisabled() || entry().isClicked()"
        (click)="chargePreAuthCc()"
      >
        Charge Full
      </button>
    }
  `,
  styles: ':host { display: contents; }',
})
export class AutoChargeComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(PaymentsService);

  readonly entry = input.required<PaymentEntry>();
  /** True if the invoice has unsaved changes. Then the shown total differs from the amount that would be charged. */
  readonly unsaved = input(false);
  /** Emits after the whole amount was charged. */
  readonly charged = output();

  protected readonly autochargeCC = preset(false);
  protected readonly isOffered = computed(() => {
    const { autopayment, stripeACH, invoicestatusId } = this.entry().invoice();
    return (autopayment === 1 || stripeACH === 1) && takesPayments(invoicestatusId);
  });

  constructor() {
    effect(() => this.autochargeCC.setValue(Boolean(Number(this.entry().invoice().autochargeCC))));
  }

  async autoChargeSetting(flagValue: boolean): Promise<void> {
    const entry = this.entry();
    const { invoiceId } = entry.invoice();
    const reply = await entry.send(() => this.#service.setAutoChargeFlag({ invoiceId, flagValue }));
    if (reply) entry.tell(`Auto Charge is ${flagValue ? 'on' : 'off'}`);
    else this.autochargeCC.setValue(!flagValue);
  }

  async chargePreAuthCc(): Promise<void> {
    const entry = this.entry();
    const { invoiceId, stripeACH } = entry.invoice();
    const chargeBankAcFlag = stripeACH === 1 && entry.chargeBankAc.value;
    const { paid: paymentamount, full: total } = entry.totals();
    const request = { invoiceId, chargeBankAcFlag, paymentamount, total };
    if (!(await entry.mayPayAll())) return;
    const reply = await entry.send(() => this.#service.chargePreAuthCc(request));
    if (!reply) return;
    // Not by the page, because the user may have left it.
    void this.#notices.show(reply.message || 'Error');
    this.charged.emit();
  }
}
