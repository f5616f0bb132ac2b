import { inject, Injectable } from '@angular/core';
import { first, type Observable, switchMap } from 'rxjs';

import { ConfigService } from './config.service';
import { AppServerService } from './requests/app-server.service';
import { injectListening } from './requests/keep-current';
import { LoadedList } from './requests/loaded-list';
import { startPage } from './routing/start-page';
import { LoginService } from './session/login.service';

export interface SecurityOption {
  securityOptionName: string;
  securityOptionDescription: string;
  allowed: number | boolean;
}

/** One page that a user opened. */
export interface UserTrackingAction {
  url: string;
  module: string;
  submodule?: string | null;
  action: string | null;
  id: string | null;
}

/** One sign-in, with the pages that were opened in it. */
export interface UserLoginLog {
  username: string;
  loginTime: string;
  list: (UserTrackingAction & { accessedOn: string })[];
}

export interface UserActionLogFilter {
  module: string[] | null;
  userIds: number | null;
  /** The first and the last day, each as 00:00 UTC of that day. */
  timeframe: { start?: string | null; end?: string | null };
  timeZone?: string;
}

interface LinkedRecord {
  customerguestinstanceId: number;
  guestAlert?: unknown;
}

/** The pages that the user may open, and the log of the pages that users have opened. */
@Injectable({ providedIn: 'root' })
export class UserSecurityService {
  readonly #appServer = inject(AppServerService);
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);
  /**
   * Logging a visit changes the server's data. If that happened before the event socket is ready, the page would look stale and
   * would be loaded again. So the log waits for the socket.
   */
  readonly #listening = injectListening();

  /** All rights that an administrator can give to a user. */
  readonly userSecurityList = new LoadedList(() =>
    this.#appServer.getURL<SecurityOption[]>('/security/getUserSecurity/0'),
  );

  getUserSecurity(): void {
    this.userSecurityList.loadOnce();
  }

  /** The route commands of a link to a stay, or the start page for any other kind. */
  getAllowedLink(kind: 'recordLevel', record?: LinkedRecord, tab?: string): unknown[] | string | undefined;
  getAllowedLink(kind: string): string | undefined;
  getAllowedLink(kind: string, record?: LinkedRecord, tab?: string): unknown[] | string | undefined {
    const { security = {} } = this.#login.user;
    if (kind !== 'recordLevel') return startPage(security);
    if (!record) return 'Link cannot be created without a record';
    const allowed = this.#recordTab(record, tab);
    return allowed && ['../guest', record.customerguestinstanceId, allowed];
  }

  saveUserTracking(action: UserTrackingAction): void {
    const { useraccesslogId, customerId } = this.#login.user;
    const request = this.#appServer.query('/userTracking/saveUserAction', { ...action, useraccesslogId, customerId });
    this.#listening
      .pipe(
        first(),
        switchMap(() => request),
      )
      .subscribe({ error: () => undefined });
  }

  getUserActionLogs(filter: UserActionLogFilter): Observable<UserLoginLog[]> {
    const { customerId } = this.#login.user;
    return this.#appServer.query('/userTracking/getUserActionLogs', { ...filter, customerId });
  }

  userTrackingMetadata(): Observable<{ modules: string[] }> {
    const { customerId } = this.#login.user;
    return this.#appServer.query('/userTracking/userTrackingMetadata', { customerId });
  }

  #recordTab(record: LinkedRecord, tab?: string): string | undefined {
    if (record.guestAlert && this.#login.may('recordJourney')) return 'journey';
    const tabs: Record<string, boolean> = {
      update: this.#login.may('updateRecord'),
      journey: this.#login.may('recordJourney'),
      labels: this.#login.may('recordLabels'),
      tasks: this.#login.may('recordTasks'),
    };
    const preferred = tab || String(this.#config.check('SETTINGS_GUESTDETAILDEFAULT') ?? '').toLowerCase();
    if (tabs[preferred]) return preferred;
    return Object.keys(tabs).find((name) => tabs[name]);
  }
}
