import { inject, Injectable } from '@angular/core';

import { LoginService } from '../../core/session/login.service';
import { UserSecurityService } from '../../core/user-security.service';
import { RecordViewService } from '../../record-views/record-view.service';
import { injectSetUpAddress } from '../../record-views/set-up-address';
import type { DashboardItem } from '../dashboard.model';

const inJourney = ['request', 'feedback', 'note', 'message'];

/**
 * The links of the timeline's items. There is no link to pages that the user may not open, because the route guards would sign
 * them out.
 */
@Injectable({ providedIn: 'root' })
export class DashboardLinks {
  readonly #login = inject(LoginService);
  readonly #security = inject(UserSecurityService);
  readonly #views = inject(RecordViewService);

  readonly unit = injectSetUpAddress('room');

  /** Whether the user can add tasks for units. Users who are limited to one company can add tasks only for its stays. */
  get addsRoomTasks(): boolean {
    return this.#login.may('taskManager') && this.#views.seesWholeHouse;
  }

  dashboardItemLink(item: DashboardItem): string | undefined {
    if (item.type === 'task') return this.task(item.maintenanceId);
    if (item.type === 'invoice') return this.invoice(item.invoiceId);
    const id = item.customerGuestInstanceId ?? item.guestId;
    if (!id || item.type === 'room' || !this.#login.may('recordManager')) return undefined;
    const tab = inJourney.includes(item.type) ? 'journey' : undefined;
    const link = this.#security.getAllowedLink('recordLevel', { customerguestinstanceId: id }, tab);
    return Array.isArray(link) ? `/main/guest/${id}/${String(link[2])}` : undefined;
  }

  task(id: number | undefined): string | undefined {
    return id && this.#login.may('taskManager') ? `/main/task/${id}` : undefined;
  }

  invoice(id: number | undefined): string | undefined {
    return id && this.#login.may('invoices') ? `/main/invoices/${id}` : undefined;
  }
}
