import { inject, Injectable, Injector, signal, type WritableSignal } from '@angular/core';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import type { RecordKey, RecordNotification, RecordUpdateReply } from './open-record.model';

const notificationListDialog = lazyDialog(() => import('./notification-list.dialog'));

/** What the server has to say beside the result of a save. The dialogs are loaded when they are needed. */
@Injectable({ providedIn: 'root' })
export class SaveResultsService {
  readonly #appServer = inject(AppServerService);
  readonly #dialogs = injectDialogs();
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  /** The change of which the user was asked last: the save asks, and so does the page that shows the charges. */
  #asked?: number;

  #results?: WritableSignal<RecordNotification[]>;

  /** What comes while "Results" is open, like that of the next part of an item, joins what stands there. */
  async showNotifications(notifications: RecordNotification[]): Promise<void> {
    if (this.#results) return this.#results.update((shown) => [...shown, ...notifications]);
    this.#results = signal(notifications);
    await this.#dialogs.open(notificationListDialog, this.#results);
    this.#results = undefined;
  }

  /** Some charges were calculated from what has changed. Whoever leaves the question open is asked again. */
  async offerChargeUpdates(
    record: RecordKey,
    { chargeUpdates = [], transactionId }: Omit<RecordUpdateReply, 'result'>,
  ): Promise<void> {
    if (!chargeUpdates.length || (transactionId && transactionId === this.#asked)) return;
    this.#asked = transactionId;
    const found = chargeUpdates.length > 1 ? `${chargeUpdates.length} charges were` : '1 charge was';
    const answer = await this.#dialogs.ask({
      title: 'Update Charges?',
      message: `${found} found to rely on the changed information. Would you like to update automatically?`,
    });
    if (answer === undefined) return void (this.#asked = undefined);
    const request = this.#answerTo(record, transactionId);
    if (answer !== true) return this.#keepCharges(request);
    this.#appServer.post('/invoices/checkForChargeUpdates/', request).subscribe({
      next: () => {
        void this.#notices.show('Charges Updated');
        void this.#reloadCharges();
      },
      error: (failure: unknown) => {
        this.#asked = undefined;
        this.#notices.failed(failure);
      },
    });
  }

  /** Charges that are on an invoice can't follow a change of the stay. The user reads what is open until they press "OK". */
  async tellOpenPrice(record: RecordKey, transactionId: number, message: string): Promise<void> {
    if (transactionId === this.#asked) return;
    this.#asked = transactionId;
    const isRead = await this.#dialogs.confirm({
      title: 'Price open: the stay has changed',
      message: `${message}\n\nUse "Add Charge" for what is still owed, or has to be given back.`,
      buttons: [
        { label: 'Later', value: false },
        { label: 'OK', value: true },
      ],
    });
    if (isRead) this.#keepCharges(this.#answerTo(record, transactionId));
    else this.#asked = undefined;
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
    // A failure is not told: whoever looks at the charges next is only asked once more.
    this.#appServer.update('/invoices/keepCharges', answer, undefined).subscribe({
      next: () => void this.#reloadCharges(),
      error: (failure: unknown) => console.error(failure),
    });
  }

  async #reloadCharges(): Promise<void> {
    const { InvoicesService } = await import('../invoices/invoices.service');
    // The items that are shown: another record may be open by now.
    this.#injector.get(InvoicesService).guestInvoiceItems.retry();
  }
}
