import { inject, Injectable, Injector } from '@angular/core';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import { injectDialogs } from '../shared/dialogs/dialogs';
import type { RecordKey, RecordNotification, RecordUpdateReply } from './open-record.model';

/** What the server has to say beside the result of a save. The dialogs are loaded when they are needed. */
@Injectable({ providedIn: 'root' })
export class SaveResultsService {
  readonly #appServer = inject(AppServerService);
  readonly #dialogs = injectDialogs();
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  async showNotifications(notifications: RecordNotification[]): Promise<void> {
    await this.#dialogs.open(import('./notification-list.dialog'), notifications);
  }

  /** Some charges were calculated from what has just changed. */
  async offerChargeUpdates(record: RecordKey, { chargeUpdates = [], transactionId }: RecordUpdateReply): Promise<void> {
    if (!chargeUpdates.length) return;
    const found = chargeUpdates.length > 1 ? `${chargeUpdates.length} charges were` : '1 charge was';
    const question = {
      title: 'Update Charges?',
      message: `${found} found to rely on the changed information. Would you like to update automatically?`,
    };
    if (!(await this.#dialogs.confirm(question))) return;
    const { customerId } = this.#login.user;
    const request = {
      customerId,
      transactionId,
      customerguestinstanceId: record.stayId,
      ...(record.contactId && { guestMasterId: record.contactId }),
    };
    this.#appServer.post('/invoices/checkForChargeUpdates/', request).subscribe({
      next: () => void this.#showUpdatedCharges(),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  async #showUpdatedCharges(): Promise<void> {
    void this.#notices.show('Charges Updated');
    const { InvoicesService } = await import('../invoices/invoices.service');
    // The items that are shown: another record may be open by now.
    this.#injector.get(InvoicesService).guestInvoiceItems.retry();
  }
}
