/*
 * Edits the default payee, the payment term and three invoice settings of a record, and saves each
 * change through a `FieldEditor`. Payee and term share one form and one request. Their last known
 * values sit in `stored`, which is loaded again when the open record's data or the `record` input
 * changes. The three settings have an editor each and read their values from the open record's
 * data instead. A change of payee can also concern charges without an invoice; then a dialog
 * follows the save, and `itemsChanged` tells the parent about it.
 */
import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';
import { type FormControl, FormGroup } from '@angular/forms';
import { map, type Observable, tap } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { LoadedList, withRows } from '../../../core/requests/loaded-list';
import { basedOn } from '../../../core/requests/version.model';
import { GuestMessageService } from '../../../guest-messages/guest-message.service';
import { CustomerMessageType } from '../../../guest-messages/stored-message.model';
import type { InvoiceItem } from '../../../invoices/invoice-item.model';
import { InvoicesService } from '../../../invoices/invoices.service';
import type { BilledRecord, DefaultPayee } from '../../../invoices/schedule.model';
import { ContactFieldComponent } from '../../../records/contact-field/contact-field.component';
import type { RecordData } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import type { StaySetting } from '../../../records/record-addresses.model';
import { RecordOperationsService } from '../../../records/record-operations.service';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { optional, preset } from '../../../shared/forms/controls';
import { FieldEditor } from '../../../shared/forms/field-editor';
import { formParts } from '../../../shared/forms/form-parts';
import { changes } from '../../../shared/forms/sent-values';

const guestChargePayeeUpdateDialog = lazyDialog(() => import('./guest-charge-payee-update.dialog'));

/** The payee and the payment terms of a record. Each field saves at once, and returns to its former value if that fails. */
@Component({
  selector: 'app-payment-settings',
  imports: [ContactFieldComponent, formParts],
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
  readonly #openRecord = inject(OpenRecordService);
  readonly #operations = inject(RecordOperationsService);
  readonly #service = inject(InvoicesService);
  /**
   * The record that was open when this component was created. The constructor's effect compares it
   * with the record open now, so that switching to another record doesn't start a load from here.
   */
  readonly #key = this.#openRecord.record();

  readonly record = input.required<BilledRecord>();
  readonly invoiceItems = input.required<InvoiceItem[]>();
  readonly itemsChanged = output();

  /**
   * The input spells the second id `guestmasterId`, while the save request and the dialog expect
   * `guestMasterId`, so it is renamed once here.
   */
  readonly #ids = computed(() => {
    const { customerguestinstanceId, guestmasterId: guestMasterId } = this.record();
    return { customerguestinstanceId, guestMasterId };
  });
  /** One request saves both fields, so both stay disabled until their values are loaded. */
  readonly terms = new FormGroup({ defaultpayeeId: optional<number>(), paymenttermId: optional<number>() });
  /**
   * Holds one row at most, because the single reply is wrapped in an array to fit a list. No row
   * means that nothing has been loaded yet.
   */
  protected readonly stored = new LoadedList(() => this.#newestTerms().pipe(map((terms) => [terms])));
  protected readonly termsEditor = new FieldEditor({
    form: this.terms,
    captions: () => ({ defaultpayeeId: 'Default Payee' }),
    shown: () => this.stored.rows()[0],
    load: () => this.#newestTerms(),
    save: (values, stored) => {
      // The request sends both fields, but `changed` holds only the difference. If the payee goes
      // from 5 to 8 and the term stays, it contains just `defaultpayeeId`. It replaces the
      // server's reply as the result, so that `#termsSaved` knows what to ask and announce.
      const changed = changes(values, stored!);
      return this.#service
        .saveGuestDefaultPayee(basedOn(stored, { ...this.#ids(), ...values }), this.#concernsCharges(changed))
        .pipe(
          tap(() => this.stored.set([values])),
          map(() => changed),
        );
    },
    saved: (changed) => this.#termsSaved(changed),
  });
  readonly defaultpayeeId = computed(() => this.stored.rows()[0]?.defaultpayeeId ?? null);
  /**
   * A true value stops the timer in `payeeChosen` from treating the empty field as a final choice.
   */
  protected isTyping = false;
  protected readonly paymentTerms = this.#service.termList;

  protected readonly settings = {
    invoiceMessageId: this.#setting('invoiceMessageId', optional<number>()),
    manualSendOnly: this.#setting('manualSendOnly', preset(false)),
    autochargeCC: this.#setting('autochargeCC', preset(false)),
  };
  protected readonly invoiceMessages = withRows(
    this.#messages.list,
    computed(() =>
      this.#messages.list
        .rows()
        .filter((message) => Number(message.refCustomerMessageTypeId) === CustomerMessageType.invoice),
    ),
  );

  constructor() {
    this.terms.disable();
    this.#service.getPaymentTerms();
    this.#messages.get();
    // The two bare reads only make the effect depend on the record's data and the input.
    // `untracked` keeps signals that are read while loading from becoming further triggers.
    effect(() => {
      this.#openRecord.data();
      this.record();
      if (this.#openRecord.record() === this.#key) untracked(() => this.stored.load());
    });
    // This effect only enables the form. It doesn't disable it again if `ready` turns false later.
    effect(() => this.termsEditor.ready() && this.terms.enable());
  }

  /**
   * Saves a chosen payee at once. Users also empty the field to type another name, so "no payee" is saved only when they leave
   * the field empty.
   */
  protected payeeChosen(payeeId: number | null): void {
    this.isTyping = false;
    // The check for an empty field runs in a later task, which leaves time for `isTyping` to be
    // set. If it is set by then, nothing is saved.
    if (payeeId) void this.termsEditor.leave();
    else setTimeout(() => this.isTyping || this.payeeLeft());
  }

  /**
   * Saves "no payee" only if the field is valid and empty while a payee is stored. Leaving a field
   * that was empty before therefore sends no request.
   */
  protected payeeLeft(): void {
    const { value, valid } = this.terms.controls.defaultpayeeId;
    if (valid && !value && this.termsEditor.stored()?.defaultpayeeId) void this.termsEditor.leave();
  }

  #newestTerms(): Observable<DefaultPayee> {
    const { customerguestinstanceId, guestMasterId } = this.#ids();
    return this.#service.getGuestDefaultPayee(customerguestinstanceId, guestMasterId);
  }

  /** Whether the user must be asked if a new payee takes over the unbilled charges. */
  #concernsCharges(changed: Partial<DefaultPayee>): boolean {
    // One charge without an invoice is enough: an item with one billed and one unbilled charge
    // counts as open. A change of the payment term alone never leads to the question.
    const isOpen = ({ charges }: InvoiceItem) => charges.some(({ invoiceId }) => !invoiceId);
    return 'defaultpayeeId' in changed && this.invoiceItems().some(isOpen);
  }

  /**
   * Runs after the save, so closing the dialog doesn't undo the new payee. The dialog's result
   * isn't read: `itemsChanged` emits whatever the user decided, and the notices wait until the
   * dialog is closed. A removed payee is passed on as null.
   */
  async #termsSaved(changed: Partial<DefaultPayee>): Promise<void> {
    if (this.#concernsCharges(changed)) {
      const invoiceItems = this.invoiceItems();
      const { customerguestinstanceId: guestId, guestMasterId } = this.#ids();
      const data = { invoiceItems, guestId, guestMasterId, defaultpayeeId: changed.defaultpayeeId ?? null };
      await this.#dialogs.open(guestChargePayeeUpdateDialog, data);
      this.itemsChanged.emit();
    }
    if ('defaultpayeeId' in changed) void this.#notices.show('Default Payee Updated');
    if ('paymenttermId' in changed) void this.#notices.show('Payment Term Updated');
  }

  /**
   * Builds a form with one field, named like the setting, so that its value can be laid over the
   * stored settings when saving. The control is returned with the editor because the template
   * needs both.
   */
  #setting(name: StaySetting, control: FormControl) {
    const editor = new FieldEditor({
      form: new FormGroup({ [name]: control }),
      shown: this.#openRecord.data,
      // The number 1 and the text "1" become true; 0, null and a missing flag become false. The
      // switches thus get real booleans to compare with.
      values: ({ invoiceMessageId, manualSendOnly, autochargeCC }: RecordData) => ({
        invoiceMessageId,
        manualSendOnly: Number(manualSendOnly) === 1,
        autochargeCC: Number(autochargeCC) === 1,
      }),
      // The order of the spreads matters: the edited value comes after the stored ones and
      // replaces its old value.
      save: (values, stored) => {
        const cgiId = this.record().customerguestinstanceId;
        return this.#operations.updateGuestSetting(name, { ...stored, ...values, cgiId });
      },
      saved: ({ result }) => {
        this.#openRecord.changed();
        // The reply is either a text, which is shown as it is, or an object with a count. A count
        // of 1 gives "1 Invoice Updated", 3 gives "3 Invoices Updated", and 0 or no count gives
        // "Invoice setting saved".
        const count = typeof result === 'string' ? 0 : result?.updatedCount;
        const words = typeof result === 'string' ? result : 'Invoice setting saved';
        void this.#notices.show(count ? `${count} Invoice${count === 1 ? '' : 's'} Updated` : words);
      },
    });
    return { control, editor };
  }
}
