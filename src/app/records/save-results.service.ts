import { inject, Injectable, Injector } from '@angular/core';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import { confirmed, dialogResult } from '../shared/dialogs/lazy-dialog';
import { NoticeService } from '../core/notices/notice.service';
import type { RecordKey, RecordNotification, RecordUpdateReply } from './open-record.model';

/** What the server has to say beside the result of a save. The dialogs are loaded when they are needed. */
@Injectable({ providedIn: 'root' })
export class SaveResultsService {
  readonly #appServer = inject(AppServerService);
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  async showNotifications(notifications: RecordNotification[]): Promise<void> {
    const { NotificationListComponent } = await import('./notification-list.dialog');
    await dialogResult(this.#injector, NotificationListComponent, notifications);
  }

  /** Some charges were calculated from what has just changed. */
  async offerChargeUpdates(record: RecordKey, { chargeUpdates = [], transactionId }: RecordUpdateReply): Promise<void> {
    if (!chargeUpdates.length) return;
    const found = chargeUpdates.length > 1 ? `${chargeUpdates.length} charges were` : '1 charge was';
    const question = {
      title: 'Update Charges?',
      message: `${found} found to rely on the changed information. Would you like to update automatically?`,
    };
    if (!(await confirmed(this.#injector, question))) return;
    const { customerId } = this.#login.user;
    const request = {
      customerId,
      transactionId,
      customerguestinstanceId: record.stayId,
      guestMasterId: record.contactId,
    };
    this.#appServer.post('/invoices/checkForChargeUpdates/', request).subscribe({
      next: () => void this.#notices.show('Charges Updated'),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
