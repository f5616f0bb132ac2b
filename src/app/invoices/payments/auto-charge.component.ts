import { Component, computed, effect, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { takesPayments } from '../invoice.model';
import type { PaymentEntry } from './payment-entry';
import { PaymentsService } from './payments.service';

/** For a payee with a card or an account on file: charging it by itself, or all that remains at once. */
@Component({
  selector: 'app-auto-charge',
  imports: [formParts, MatButton],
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
  readonly #service = inject(PaymentsService);

  readonly entry = input.required<PaymentEntry>();
  /** The total on the screen is not the one that would be charged. */
  readonly unsaved = input(false);
  /** With the server's words. */
  readonly charged = output<string>();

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
    const reply = await entry.send(() => this.#service.chargePreAuthCc(request));
    if (reply) this.charged.emit(reply.message || 'Error');
  }
}
