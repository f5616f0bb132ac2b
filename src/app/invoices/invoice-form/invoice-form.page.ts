/*
 * Runs the invoice page: it opens the invoice named in the address and carries out the user's
 * actions on it. `InvoiceDraft` holds the stored invoice and the unsaved edits, and the methods
 * here check, ask, send the request and then reload. The step follows from the invoice's status,
 * so a reload that brings a new status also moves the user on. What the previous page handed over
 * is taken once, when the invoice opens, and is used again when a new invoice is added or the page
 * is left.
 */
import { Location } from '@angular/common';
import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  linkedSignal,
  untracked,
  viewChild,
} from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { MatStepperModule } from '@angular/material/stepper';
import { firstValueFrom, type Observable } from 'rxjs';

import { refusalText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { withRows } from '../../core/requests/loaded-list';
import { injectOnNewest } from '../../core/requests/newest';
import { GuestMessageService } from '../../guest-messages/guest-message.service';
import { injectMessageDialogs } from '../../guest-messages/message-dialogs';
import type { MessagePreview } from '../../guest-messages/message.model';
import { CustomerMessageType } from '../../guest-messages/stored-message.model';
import { ArchiveFieldsComponent } from '../../labels/history/archive-fields.component';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { optional, preset } from '../../shared/forms/controls';
import { FieldEditor } from '../../shared/forms/field-editor';
import { formParts } from '../../shared/forms/form-parts';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { MoneyPipe } from '../../shared/money/money.pipe';
import type { Charge } from '../invoice-item.model';
import { InvoiceLinesComponent } from '../invoice-lines.component';
import { InvoiceStatusComponent } from '../invoice-status.component';
import { type Invoice, InvoiceStatus, mayBeVoided, takesPayments } from '../invoice.model';
import { type HandOver, InvoicesService } from '../invoices.service';
import { PayeeMarksComponent } from '../payee-marks.component';
import { AutoChargeComponent } from '../payments/auto-charge.component';
import { InvoicePaymentsComponent } from '../payments/invoice-payments.component';
import { paidQuestion } from '../payments/paid-question';
import { PastPaymentsComponent } from '../payments/past-payments.component';
import { PaymentEntry } from '../payments/payment-entry';
import { QbPaymentComponent } from '../payments/qb-payment.component';
import { AddChargesComponent } from './add-charges.component';
import { InvoiceDraft } from './invoice-draft';
import { questions } from './questions';
import { SentInvoiceMessageComponent } from './sent-message.component';
import { SyncInfoComponent } from './sync-info.component';

const Step = { charges: 0, send: 1, payments: 2 };
const noPayee = 'Please select a payee';

/**
 * The invoice page, with steps for the charges, sending and payments. After each change, `updateInvoice()` loads the invoice
 * again. It does so after failures too: the server may have made the change nevertheless, or have refused it because a
 * colleague was quicker.
 */
@Component({
  selector: 'app-invoice-form',
  imports: [
    AddChargesComponent,
    ArchiveFieldsComponent,
    AutoChargeComponent,
    ContactFieldComponent,
    formParts,
    InvoiceLinesComponent,
    InvoicePaymentsComponent,
    InvoiceStatusComponent,
    ListStateComponent,
    MatExpansionModule,
    MatStepperModule,
    MoneyPipe,
    PastPaymentsComponent,
    PayeeMarksComponent,
    QbPaymentComponent,
    SentInvoiceMessageComponent,
    ShownDatePipe,
    SyncInfoComponent,
  ],
  templateUrl: './invoice-form.page.html',
  styleUrl: './invoice-form.page.scss',
})
export class InvoiceFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #messageDialogs = injectMessageDialogs();
  readonly #appServer = inject(AppServerService);
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();
  readonly #owner = inject(DestroyRef);
  readonly #service = inject(InvoicesService);
  readonly location = inject(Location);
  readonly Status = InvoiceStatus;
  readonly mayBeVoided = mayBeVoided;
  readonly payee = { tagName: 'Payee' };

  /** The id from the address: 0 without one, for a new invoice, and -1 if it isn't a number, which finds no invoice. */
  readonly invoiceId = input(0, { transform: (id?: string) => (id === undefined ? 0 : Number(id) || -1) });
  readonly addCharges = viewChild(AddChargesComponent);
  readonly history = viewChild(ArchiveFieldsComponent);

  #handOver: HandOver = {};
  readonly draft = new InvoiceDraft();
  /**
   * Gets the signal itself, not its present value, so payments see the invoice as it is after each
   * reload. Unsaved charges aren't part of it.
   */
  readonly payment = new PaymentEntry(this.draft.stored, () => this.updateInvoice());
  /** Follows the status of the invoice until the user chooses another step. */
  readonly step = linkedSignal({
    source: computed(() => `${this.draft.stored().invoiceId} ${this.draft.status()}`),
    // Runs when the text above changes. A reload with the same id and status gives an equal text,
    // so the step that the user chose stays. `untracked` keeps that text the sole trigger.
    computation: () => untracked(() => this.#nextStep()),
  });
  /** Tells the user how to correct a wrong charge on a sent invoice. */
  protected readonly correction = computed(() => {
    // The advice on another payer appears only while the invoice may still be voided, which
    // depends on what has been paid.
    if (takesPayments(this.draft.status()))
      return [
        'To correct a charge, edit its item on the stay or under "Invoice Items". Then send the invoice again.',
        ...(mayBeVoided(this.draft.status(), this.draft.totals().paid)
          ? ['If somebody else has to pay, first void the invoice, reactivate it and remove the charge.']
          : []),
      ].join(' ');
    return this.draft.status() === InvoiceStatus.paid
      ? 'To correct a charge, add an item with a price below 0 for the difference. Then refund the difference.'
      : '';
  });
  readonly canSubmit = computed(() => {
    const { charges, payeeId } = this.draft.invoice();
    const isBusy = this.#service.saving() || this.payment.isClicked();
    return !isBusy && charges.length > 0 && Boolean(payeeId) && this.draft.totals().full >= 0;
  });

  readonly manualSendOnly = preset(false);
  protected readonly manualSend = new FieldEditor({
    form: new FormGroup({ manualSendOnly: this.manualSendOnly }),
    captions: () => ({ manualSendOnly: "Don't Send Automatically" }),
    // The stored flag may be missing or a number in text form. `Number` comes first because
    // `Boolean('0')` would be true; a missing value becomes NaN and so false.
    values: ({ manualSendOnly }: Invoice) => ({ manualSendOnly: Boolean(Number(manualSendOnly)) }),
    // Undefined until the invoice has loaded, unlike `draft.stored()`, which falls back to a blank
    // invoice.
    shown: () => this.draft.loaded.rows()[0],
    load: () => this.#service.getInvoice(this.invoiceId()),
    // Saves the stored invoice with this one field replaced. The draft isn't used, so unsaved
    // charges and dates aren't sent along.
    save: (values, stored) => this.#service.updateBeside({ ...stored!, ...values }),
    saved: () => {
      void this.#notices.show('Invoice Updated');
      this.updateInvoice();
    },
  });
  readonly messageId = optional<number>();
  readonly invoiceMessages = withRows(
    this.#messages.list,
    computed(() =>
      this.#messages.list
        .rows()
        .filter(
          (message) =>
            Number(message.refCustomerMessageTypeId) === CustomerMessageType.invoice &&
            Number(message.messageStatus) === 1,
        ),
    ),
  );

  /**
   * The first effect follows the address, as the router may keep this component while the id
   * changes. Opening runs untracked because the draft reads its own signals for a new invoice. If
   * the effect depended on them, an edit would open the invoice again and drop the unsaved
   * changes.
   */
  constructor() {
    this.#messages.get();
    effect(() => {
      const id = this.invoiceId();
      // Takes the hand-over and leaves an empty one in the service, so that the next invoice
      // opened doesn't receive the same charges again.
      [this.#handOver, this.#service.handOver] = [this.#service.handOver, {}];
      untracked(() => this.draft.open(id, this.#handOver.savedCharges ?? []));
    });
    effect(() => {
      // A message is preselected if it is the sole choice. With none or several, the field stays
      // as it is.
      const [only, other] = this.invoiceMessages.rows();
      if (only && !other) this.messageId.setValue(only.CustomerMessageId ?? null);
    });
  }

  /** Loads the invoice again, together with its history and the charges that can be added. */
  updateInvoice(): void {
    // The draft keeps unsaved changes during this reload. The other two parts are skipped while
    // they aren't on the screen.
    this.draft.reload();
    this.addCharges()?.filter().filterInvoices();
    this.history()?.getTransactionInfo({ invoiceId: this.invoiceId() });
  }

  async addAllCharges(charges: Charge[]): Promise<void> {
    // May select the payee as a side effect, so the draft is read only afterwards. Otherwise
    // `payeeId` could still be 0 and every charge would count as somebody else's.
    if (!this.draft.findPayee(charges)) return void this.#notices.show(noPayee);
    const { payeeId, name, charges: added } = this.draft.invoice();
    const others = charges.filter((charge) => charge.payeeId !== payeeId);
    // A new invoice has no name yet. Often, a charge of the payee has it.
    const payee = name ?? [...added, ...charges].find((charge) => charge.payeeId === payeeId)?.payeeName;
    // With the payee 7 and charges for 7, 7 and 9, the user is asked about the one charge for 9.
    // After a refusal, nothing is added, but a payee selected above stays.
    if (others.length && !(await this.#dialogs.confirm(questions.addAll(others, payee)))) return;
    this.draft.add(charges);
    // Adding all charges also saves. If saving is refused or fails, the charges stay in the draft
    // as unsaved changes.
    void this.saveInvoice();
  }

  async removeCharge(charge: Charge): Promise<void> {
    const { invoiceId } = charge;
    // Without an `invoiceId`, the charge is just in the draft and the server needn't be asked.
    if (!invoiceId) return this.draft.remove(charge);
    if (!(await this.#dialogs.confirm(questions.removeCharge))) return;
    // The charge loses its invoice, while `setChargeToInvoice` still tells the server which
    // invoice it was on.
    const request = this.#service.saveCharge({ ...charge, invoiceId: null, setChargeToInvoice: invoiceId });
    // `#change` has already started a reload. Removing the charge from the draft too takes it off
    // the page without waiting for the answer.
    if (await this.#change(request, 'Charge Removed')) this.draft.remove(charge);
  }

  /** Returns true if the invoice was saved. If it wasn't, the user has been told why. */
  async saveInvoice(): Promise<boolean> {
    const invoice = this.draft.invoice();
    if (this.#service.saving()) return false;
    const refusal = this.#refusal(invoice);
    if (refusal) {
      void this.#notices.show(refusal);
      return false;
    }
    try {
      // The `await` is needed: without it, a failed request would reject the returned promise and
      // pass by the `catch` below.
      return await (invoice.invoiceId ? this.#update(invoice) : this.#add(invoice));
    } catch (failure) {
      this.#notices.failed(refusalText('Error', failure));
      this.updateInvoice();
      return false;
    }
  }

  async sendInvoice(voidInvoice?: true): Promise<void> {
    const { invoiceId, payeeId } = this.draft.stored();
    // The message is made from the stored invoice, so unsaved changes would be missing from it.
    // For voiding they don't matter.
    if (!voidInvoice && this.draft.isChanged()) {
      void this.#notices.show('Submit your changes before you send the invoice');
      return this.step.set(Step.charges);
    }
    const request = { customerMessageId: this.messageId.value ?? 0, invoiceId, payeeId, voidInvoice };
    // Created before the preview is requested, so its count of known messages is the one the page
    // has loaded. It is called once before the preview and is also handed to the preview dialog.
    const mayGo = voidInvoice ? undefined : this.#mayBeSent(this.draft.stored());
    try {
      if (mayGo && !(await mayGo())) return this.updateInvoice();
      const preview = await firstValueFrom(this.#service.previewInvoice<MessagePreview>(request));
      const sent = await this.#messageDialogs.preview({ ...preview, payeeId: payeeId!, invoiceId, mayGo });
      // The invoice is voided after its message was sent, not if the user closes the preview.
      // `resetInvoice` reloads by itself, hence the early return.
      if (sent && voidInvoice) return await this.resetInvoice();
    } catch (failure) {
      this.#notices.failed(failure);
    }
    // Even if nothing was sent: the reason may be a colleague's change, which the page then shows.
    this.updateInvoice();
  }

  /** Asks before an invoice is sent twice, because a colleague may have sent it since the page or its message was opened. */
  #mayBeSent({ invoiceId, sentMessages: known = [] }: Invoice) {
    // Counts the messages the user knows of and is kept between calls. If the page loaded 1
    // message and the server now has 2, the user is asked; after a yes, `seen` is 2 and the next
    // call asks again only from a third message on.
    let seen = known.length;
    return async () => {
      try {
        const { sentMessages = [] } = await firstValueFrom(
          this.#appServer.blocking(this.#service.getInvoice(invoiceId)),
        );
        const isNews = sentMessages.length > seen;
        if (isNews && !(await this.#dialogs.confirm(questions.sendAgain(sentMessages.at(-1)!)))) return false;
        seen = sentMessages.length;
        return { sentMessages: seen };
      } catch (failure) {
        this.#notices.failed(failure);
        // Without an answer from the server, it is unknown whether a colleague has sent the
        // invoice, so sending stops.
        return false;
      }
    };
  }

  async voidInvoice(): Promise<void> {
    const answer = await this.#dialogs.ask(questions.void);
    // "Yes" sends the message first and voids afterwards, "No" voids at once, and null from
    // "Cancel" does neither.
    if (answer) await (answer === 'yes' ? this.sendInvoice(true) : this.resetInvoice());
  }

  async resetInvoice(): Promise<void> {
    await this.#change(this.#service.voidInvoice({ invoiceId: this.invoiceId() }), 'Invoice Voided');
  }

  async voidToUnbilled(): Promise<void> {
    if (!(await this.#dialogs.confirm(questions.reactivate))) return;
    await this.#change(this.#service.voidToUnbilled({ invoiceId: this.invoiceId() }), 'Invoice Status Changed.');
  }

  async deleteInvoice(): Promise<void> {
    const answer = await this.#dialogs.ask(questions.delete);
    if (!answer) return;
    // For "Invoice Only", the spread of `false` adds nothing, so the request has no
    // `deleteCharges` at all.
    this.#service
      .deleteInvoice({ invoiceId: this.invoiceId(), ...(answer === 'full' && { deleteCharges: true }) })
      .subscribe({
        next: () => {
          void this.#notices.show('Invoice Deleted');
          this.leave(['/main/invoices']);
        },
        error: (failure: unknown) => {
          this.#notices.failed(failure);
          this.updateInvoice();
        },
      });
  }

  /** Opens the next page after the invoice was added, deleted or charged in full. */
  protected leave(address: (string | number)[]): void {
    // Comes before the navigation, which would otherwise ask about unsaved changes that have just
    // been saved or deleted.
    this.draft.leave();
    // The user may have opened another page before the server has answered.
    if (!this.#owner.destroyed) this.#service.leaveInvoice(this.#handOver, address);
  }

  /**
   * An empty text means that the invoice may be saved. The first problem found is the one the user
   * reads.
   */
  #refusal({ payeeId }: Invoice): string {
    if (!payeeId || this.draft.form.controls.payeeId.invalid) return noPayee;
    if (this.draft.totals().full <= 0) return 'Invoice Amount should be greater then 0';
    return this.draft.form.invalid ? 'Please check the due date' : '';
  }

  async #add(invoice: Invoice): Promise<boolean> {
    // Anything but a set flag becomes null. This replaces the false that a blank invoice carries,
    // so the server receives null when the previous page chose nothing.
    const guestAutochargeCC = this.#handOver.guestAutochargeCC || null;
    const guestManualSendOnly = this.#handOver.guestManualSendOnly || null;
    const { invoiceId } = await firstValueFrom(
      this.#service.addInvoice({ ...invoice, guestAutochargeCC, guestManualSendOnly }),
    );
    void this.#notices.show('Invoice Added');
    this.leave(['/main/invoices', invoiceId]);
    return true;
  }

  async #update(invoice: Invoice): Promise<boolean> {
    const question = paidQuestion(invoice);
    if (question && !(await this.#dialogs.confirm(question))) return false;
    const isAtGateway = invoice.invoicestatusId === InvoiceStatus.sent && invoice.stripeUrl;
    if (isAtGateway && !(await this.#dialogs.confirm(questions.sendUpdate))) return false;
    // The user's edits are applied to the `stored` invoice given to the callback, not to the copy
    // on the page, so that a colleague's changes in the meantime aren't overwritten.
    const request = this.#onNewest(this.#service.getInvoice(invoice.invoiceId), (stored) =>
      this.#service.updateInvoice({
        ...this.draft.over(stored),
        ...(isAtGateway && { updateStripe: true }),
      }),
    );
    await firstValueFrom(request);
    void this.#notices.show('Invoice Updated');
    // Must come before the reload: the draft takes over the stored due date only if the field is
    // pristine. It also ends the state in which sending is blocked by unsaved changes.
    this.draft.form.markAsPristine();
    this.updateInvoice();
    // An unbilled invoice keeps its status when it is saved, so `step` wouldn't move by itself.
    // This takes the user from the charges to sending.
    this.step.set(this.#nextStep());
    return true;
  }

  /**
   * Turns a failed request into a notice and false, so callers need no `catch`. The reload in
   * `finally` starts before the caller continues.
   */
  async #change(request: Observable<unknown>, notice: string): Promise<boolean> {
    try {
      await firstValueFrom(request);
      void this.#notices.show(notice);
      return true;
    } catch (failure) {
      this.#notices.failed(failure);
      return false;
    } finally {
      this.updateInvoice();
    }
  }

  /**
   * A new invoice has the status 0 and starts with its charges, as does a void one. Unbilled leads
   * to sending, and any other status to payments.
   */
  #nextStep(): number {
    const status = this.draft.status();
    if (!status || status === InvoiceStatus.void) return Step.charges;
    return status === InvoiceStatus.unbilled ? Step.send : Step.payments;
  }
}
