import { inject, Injectable, Injector, signal, type WritableSignal } from '@angular/core';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { injectDialogs, lazyDialog, loadDialog } from '../shared/dialogs/dialogs';
import type { RecordKey, RecordNotification, RecordUpdateReply } from './open-record.model';

const notificationListDialog = lazyDialog(() => import('./notification-list.dialog'));

/** A button that corrects what invoices bill too much: the user corrects a charge, or the server credits the amount. */
interface Correction {
  label: string;
  correctCharge?: () => Promise<unknown>;
  creditAmount?: number;
}

/**
 * Shows what the server reports besides the result of a save: notifications, and questions about charges. The dialogs are
 * loaded when they are needed.
 */
@Injectable({ providedIn: 'root' })
export class SaveResultsService {
  readonly #appServer = inject(AppServerService);
  readonly #dialogs = injectDialogs();
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  /**
   * The id of the last change that the user was asked about. Both the save and the page with the charges want to ask, but the
   * user is asked only once.
   */
  #asked?: number;

  #results?: WritableSignal<RecordNotification[]>;

  /** The sentences of the open question about the price. They aren't repeated in "Results". */
  #inQuestion: string[] = [];

  /**
   * Shows notifications in the "Results" dialog. If it is already open, they are added to it, unless it shows the same text
   * already. This happens when several parts of a record are saved together.
   */
  async showNotifications(notifications: RecordNotification[]): Promise<void> {
    const shown = this.#results?.() ?? [];
    const known = [...this.#inQuestion, ...shown.map(({ text }) => text)];
    const added = notifications.filter(({ text }) => !known.includes(text));
    if (!added.length) return;
    if (this.#results) return this.#results.set([...shown, ...added]);
    this.#results = signal(added);
    const { userId } = this.#login.user;
    // The user may open another page in the meantime, or sign out.
    const isLoaded = await loadDialog(notificationListDialog).catch(console.warn);
    if (this.#login.user.userId === userId) {
      if (isLoaded) await this.#dialogs.open(notificationListDialog, this.#results);
      // Nobody sends these texts again, so they are shown even if the code of the dialog is missing.
      else for (const { text } of this.#results()) this.#notices.remark(text);
    }
    this.#results = undefined;
  }

  /**
   * Asks whether to recalculate charges that depend on the changed fields. If the user closes the question without an answer,
   * it is asked again later. `name` says whose charges they are, if the user is leaving the record.
   */
  async offerChargeUpdates(
    record: RecordKey,
    { chargeUpdates = [], transactionId }: Omit<RecordUpdateReply, 'result'>,
    name = '',
  ): Promise<void> {
    if (!chargeUpdates.length || (transactionId && transactionId === this.#asked)) return;
    this.#asked = transactionId;
    const found = chargeUpdates.length > 1 ? `${chargeUpdates.length} charges were` : '1 charge was';
    const answer = await this.#dialogs.ask({
      title: 'Update Charges?',
      message: `${found} found to rely on the changed information${name && ` of ${name}`}. Would you like to update automatically?`,
      highlighted: 'Yes',
    });
    if (answer === undefined) return void (this.#asked = undefined);
    const request = this.#answerTo(record, transactionId);
    if (answer === true) this.#updateCharges(request);
    else this.#keepCharges({ ...request, chargeUpdates: true });
  }

  /**
   * Tells the user that charges on an invoice were not adjusted to the changed stay. The message comes again until the user
   * presses "OK", or has corrected them.
   */
  async tellOpenPrice(
    record: RecordKey,
    transactionId: number,
    message: string,
    correction?: Correction,
  ): Promise<void> {
    if (transactionId === this.#asked) return;
    this.#asked = transactionId;
    this.#inQuestion = message.split('\n');
    this.#results?.update((shown) => shown.filter(({ text }) => !this.#inQuestion.includes(text)));
    const answer = await this.#dialogs.ask({
      title: 'Price open: the stay has changed',
      message: correction ? message : `${message}\n\nUse "Add Charge" for what is still owed.`,
      buttons: [
        { label: 'Later', value: 'later' },
        { label: correction ? 'Leave As It Is' : 'OK', value: 'read' },
        ...(correction ? [{ label: correction.label, value: 'correct' }] : []),
      ],
    });
    const request = this.#answerTo(record, transactionId);
    if (answer === 'correct') {
      const { correctCharge, creditAmount } = correction!;
      if (correctCharge) await correctCharge();
      else this.#updateCharges({ ...request, creditAmount });
    }
    this.#inQuestion = [];
    if (answer === 'read') return this.#keepCharges(request);
    // The same change can lead to another question.
    this.#asked = undefined;
  }

  #updateCharges(answer: object): void {
    this.#appServer.post('/invoices/checkForChargeUpdates/', answer).subscribe({
      next: () => {
        // The same change can lead to another question, about its invoices.
        this.#asked = undefined;
        void this.#notices.show('Charges Updated');
        void this.#reloadCharges();
      },
      error: (failure: unknown) => {
        this.#asked = undefined;
        this.#notices.failed(failure);
      },
    });
  }

  #answerTo({ stayId, contactId }: RecordKey, transactionId?: number) {
    const { customerId } = this.#login.user;
    return {
      customerId,
      transactionId,
      customerguestinstanceId: stayId,
      ...(contactId && { guestMasterId: contactId }),
    };
  }

  #keepCharges(answer: object): void {
    // Errors are only logged. The only consequence is that the user is asked again.
    this.#appServer.update<{ kept?: boolean } | undefined>('/invoices/keepCharges', answer, undefined).subscribe({
      next: (reply) => {
        // A colleague may have updated the charges while this user was asked.
        if (reply?.kept === false)
          void this.#notices.show('This was already answered. Please check the charges under "Payments".');
        void this.#reloadCharges();
      },
      error: (failure: unknown) => console.error(failure),
    });
  }

  async #reloadCharges(): Promise<void> {
    const { InvoicesService } = await import('../invoices/invoices.service');
    // Reloads the shown items, because the user may have opened another record meanwhile.
    this.#injector.get(InvoicesService).guestInvoiceItems.retry();
  }
}
