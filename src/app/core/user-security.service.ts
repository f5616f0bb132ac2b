import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, type Observable } from 'rxjs';

import { AppServerService } from './app-server.service';
import { ConfigService } from './config.service';
import { LoginService } from './login.service';
import type { UserSecurityFlags } from './session.model';
import { startPage } from './start-page';

export interface SecurityOption {
  securityOptionName: string;
  securityOptionDescription: string;
  allowed: number;
}

/** One page that a user opened. */
export interface UserTrackingAction {
  url: string;
  module: string;
  submodule?: string | null;
  action: string | null;
  id: string | null;
}

interface LinkedRecord {
  customerguestinstanceId: number;
  guestAlert?: unknown;
}

/** Where the user's rights let them go, and where they went. */
@Injectable({ providedIn: 'root' })
export class UserSecurityService {
  readonly #appServer = inject(AppServerService);
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);

  userSecurityList: SecurityOption[] = [];
  readonly secRecieved = new BehaviorSubject<SecurityOption[]>([]);

  getUserSecurity(): void {
    if (this.userSecurityList.length) return;
    this.#appServer.getURL<SecurityOption[]>('/security/getUserSecurity/0').subscribe((list) => {
      this.userSecurityList = list;
      this.secRecieved.next(list);
    });
  }

  /** The route commands of a link to a stay, or the start page for any other kind. */
  getAllowedLink(kind: 'recordLevel', record?: LinkedRecord, tab?: string): unknown[] | string | undefined;
  getAllowedLink(kind: string): string | undefined;
  getAllowedLink(kind: string, record?: LinkedRecord, tab?: string): unknown[] | string | undefined {
    const { security = {} } = this.#login.user;
    if (kind !== 'recordLevel') return startPage(security);
    if (!record) return 'Link cannot be created without a record';
    const allowed = this.#recordTab(record, security, tab);
    return allowed && ['../guest', record.customerguestinstanceId, allowed];
  }

  saveUserTracking(action: UserTrackingAction): void {
    const { useraccesslogId, customerId } = this.#login.user;
    this.#appServer
      .query('/userTracking/saveUserAction', { ...action, useraccesslogId, customerId })
      .subscribe({ error: () => undefined });
  }

  getUserActionLogs(filter: object = {}): Observable<unknown> {
    const { customerId } = this.#login.user;
    return this.#appServer.post('/userTracking/getUserActionLogs', { ...filter, customerId });
  }

  userTrackingMetadata(): Observable<unknown> {
    const { customerId } = this.#login.user;
    return this.#appServer.post('/userTracking/userTrackingMetadata', { customerId });
  }

  #recordTab(record: LinkedRecord, security: UserSecurityFlags, tab?: string): string | undefined {
    if (record.guestAlert && Number(security.recordJourney) === 1) return 'journey';
    const tabs: Record<string, boolean> = {
      update: Number(security.updateRecord) === 1,
      journey: Boolean(security.recordJourney),
      labels: Boolean(security.recordLabels),
      tasks: Boolean(security.recordTasks),
    };
    const preferred = tab || String(this.#config.check('SETTINGS_GUESTDETAILDEFAULT') ?? '').toLowerCase();
    if (tabs[preferred]) return preferred;
    return Object.keys(tabs).find((name) => tabs[name]);
  }
}
