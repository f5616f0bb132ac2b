import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import { firstValueFrom, map, tap } from 'rxjs';

import { LoadedList, withRows } from '../../../core/loaded-list';
import { injectOnNewest } from '../../../core/newest';
import { NoticeService } from '../../../core/notices/notice.service';
import { GuestMessageService } from '../../../guest-messages/guest-message.service';
import { CustomerMessageType } from '../../../guest-messages/stored-message.model';
import type { InvoiceItem } from '../../../invoices/invoice-item.model';
import { InvoicesService } from '../../../invoices/invoices.service';
import type { BilledRecord, DefaultPayee } from '../../../invoices/schedule.model';
import { ContactFieldComponent } from '../../../records/contact-field/contact-field.component';
import { OpenRecordService } from '../../../records/open-record.service';
import type { StaySetting } from '../../../records/record-addresses.model';
import { RecordOperationsService } from '../../../records/record-operations.service';
import { injectDialogs } from '../../../shared/dialogs/dialogs';
import { optional, preset } from '../../../shared/forms/controls';
import { formParts } from '../../../shared/forms/form-parts';
import { LoadFailureComponent } from '../../../shared/lists/load-failure.component';

/** Who pays for a record and on what terms. Each field saves by itself, and goes back when that fails. */
@Component({
  selector: 'app-payment-settings',
  imports: [ContactFieldComponent, formParts, LoadFailureComponent],
  templateUrl: './payment-settings.component.html',
  styles: `
    h3 {
      margin: 0 0 0.875rem;
      font: var(--mat-sys-title-small);
    }
    .field-row > app-contact-field {
      flex-basis: 14rem;
    }
    .switches {
      display: flex;
      flex-wrap: wrap;
      gap: 0.75rem 1.5rem;
    }
  `,
})
export class PaymentSettingsComponent {
  readonly #dialogs = injectDialogs();
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();
  readonly #openRecord = inject(OpenRecordService);
  readonly #operations = inject(RecordOperationsService);
  readonly #service = inject(InvoicesService);
  readonly #key = this.#openRecord.record();

  readonly record = input.required<BilledRecord>();
  readonly invoiceItems = input.required<InvoiceItem[]>();
  readonly itemsChanged = output();

  /** One request saves both, so neither can be changed before they have come. */
  readonly terms = new FormGroup({ defaultpayeeId: optional<number>(), paymenttermId: optional<number>() });
  protected readonly stored = new LoadedList(({ customerguestinstanceId, guestmasterId }: BilledRecord) =>
    this.#service.getGuestDefaultPayee(customerguestinstanceId, guestmasterId).pipe(
      tap((terms) => this.#showTerms(terms)),
      map((terms) => [terms]),
    ),
  );
  readonly defaultpayeeId = computed(() => this.stored.rows()[0]?.defaultpayeeId ?? null);
  protected isTyping = false;
  protected readonly paymentTerms = this.#service.termList;

  readonly guestDetails = toSignal(this.#openRecord.activeRecordData, { requireSync: true });
  readonly settings = new FormGroup({
    invoiceMessageId: optional<number>(),
    manualSendOnly: preset(false),
    autochargeCC: preset(false),
  });
  protected readonly invoiceMessages = withRows(
    this.#messages.list,
    computed(() =>
      this.#messages.list.rows().filter((one) => Number(one.refCustomerMessageTypeId) === CustomerMessageType.invoice),
    ),
  );

  constructor() {
    this.terms.disable();
    this.#service.getPaymentTerms();
    this.#messages.get();
    effect(() => {
      const record = (this.guestDetails(), this.record());
      untracked(() => {
        if (this.#openRecord.record() !== this.#key) return;
        this.stored.load(record);
        this.#showSettings();
      });
    });
  }

  /** With the chosen contact where the payee has changed; without, for the term. */
  async saveGuestDefaultPayee(payeeId?: number | null): Promise<void> {
    const { customerguestinstanceId, guestmasterId: guestMasterId } = this.record();
    const isPayee = payeeId !== undefined;
    const change = isPayee ? { defaultpayeeId: payeeId } : { paymenttermId: this.terms.controls.paymenttermId.value };
    const before = this.stored.rows();
    this.stored.set([{ ...before[0]!, ...change }]);
    // One request holds both, and a colleague may have changed the other.
    const request = this.#onNewest(
      this.#service.getGuestDefaultPayee(customerguestinstanceId, guestMasterId),
      ({ defaultpayeeId, paymenttermId }) => {
        const terms = { defaultpayeeId, paymenttermId, ...change };
        const ids = { customerguestinstanceId, guestMasterId };
        return this.#service.saveGuestDefaultPayee({ ...ids, ...terms }).pipe(map(() => terms));
      },
    );
    try {
      const terms = await firstValueFrom(request);
      this.stored.set([terms]);
      if (!this.isTyping) this.#showTerms(terms);
    } catch (failure) {
      this.#notices.failed(failure);
      this.stored.set(before);
      this.#showTerms(before[0]!);
      return this.#askAgain();
    }
    const invoiceItems = this.invoiceItems();
    if (isPayee && invoiceItems.some(({ charges }) => charges.some(({ invoiceId }) => !invoiceId))) {
      const data = { invoiceItems, guestId: customerguestinstanceId, guestMasterId, defaultpayeeId: payeeId };
      await this.#dialogs.open(import('./guest-charge-payee-update.dialog'), data);
      this.itemsChanged.emit();
    }
    void this.#notices.show(isPayee ? 'Default Payee Updated' : 'Payment Term Updated');
  }

  /** The field is also emptied in order to type another name: then none is saved only once it is left so. */
  protected payeeChosen(payeeId: number | null): void {
    this.isTyping = false;
    if (!payeeId) setTimeout(() => this.isTyping || this.payeeLeft());
    else if (payeeId !== this.defaultpayeeId()) void this.saveGuestDefaultPayee(payeeId);
  }

  protected payeeLeft(): void {
    const { value, valid } = this.terms.controls.defaultpayeeId;
    if (valid && !value && this.defaultpayeeId()) void this.saveGuestDefaultPayee(null);
  }

  saveInvoiceSettings(setting: StaySetting): void {
    const cgiId = this.record().customerguestinstanceId;
    const request = { ...this.guestDetails(), ...this.settings.getRawValue(), cgiId };
    this.#operations.updateGuestSetting(setting, request).subscribe({
      next: ({ result }) => {
        this.#askAgain();
        const count = typeof result === 'string' ? 0 : result?.updatedCount;
        const words = typeof result === 'string' ? result : 'Invoice setting saved';
        void this.#notices.show(count ? `${count} Invoice${count === 1 ? '' : 's'} Updated` : words);
      },
      error: (failure: unknown) => {
        this.#notices.failed(failure);
        this.#showSettings();
        this.#askAgain();
      },
    });
  }

  /** After a failure too: without an answer, nobody knows what is stored. */
  #askAgain(): void {
    if (this.#openRecord.record() === this.#key) this.#openRecord.changed();
  }

  #showTerms({ defaultpayeeId, paymenttermId }: DefaultPayee): void {
    this.terms.enable();
    this.terms.patchValue({ defaultpayeeId, paymenttermId });
  }

  #showSettings(): void {
    const { invoiceMessageId = null, manualSendOnly, autochargeCC } = this.guestDetails();
    this.settings.setValue({
      invoiceMessageId,
      manualSendOnly: Number(manualSendOnly) === 1,
      autochargeCC: Number(autochargeCC) === 1,
    });
  }
}
