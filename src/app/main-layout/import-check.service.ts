/*
 * Reads the newest entry of the guest import log and turns it into a flag and a notice.
 * checkImports asks the server, needsPassword judges the entry, and #set stores the result in
 * alerts, which also remembers that the problem is already known. The end of a session resets the
 * flag.
 */
import { inject, Injectable } from '@angular/core';

import { NotifyService } from '../core/notices/notify.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { RecordViewService } from '../record-views/record-view.service';

interface ImportLogEntry {
  /**
   * Compared through Number(), so 1 and '1' both count as a successful sign-in.
   */
  successfullLogin: unknown;
  startdate: string;
  /**
   * Null leads to no warning: the missing date parses to NaN, and a comparison with NaN is false.
   */
  passwordUpdated: string | null;
}

/** Warns administrators if guests are no longer imported because a stored password is outdated. */
@Injectable({ providedIn: 'root' })
export class ImportCheckService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notify = inject(NotifyService);
  readonly #views = inject(RecordViewService);

  alerts: { pmsImport?: boolean } = {};

  constructor() {
    this.#login.sessionEnded.subscribe(() => this.#set(false));
  }

  checkImports(): void {
    const path = `/guestimport/getImportLog/?customerId=${this.#login.user.customerId}&limit=1`;
    this.#appServer.getURL<ImportLogEntry[]>(path).subscribe({
      // With an empty log, newest is undefined and the flag is cleared.
      next: ([newest]) => this.#set(newest !== undefined && needsPassword(newest)),
      error: (failure: unknown) => console.error(failure),
    });
  }

  #set(pmsImport: boolean): void {
    // The notice is added only when the flag changes from unset to set, so repeated checks don't
    // repeat it. This test must therefore come before alerts is replaced.
    if (pmsImport && !this.alerts.pmsImport && this.#login.may('admin') && this.#views.seesWholeHouse) {
      this.#notify.add({
        icon: 'warning',
        title: 'Guests are not imported',
        body: 'The last import could not sign in. Please update its password.',
        action: '/main/administration/guest-import',
      });
    }
    this.alerts = { pmsImport };
  }
}

/** Whether the import couldn't sign in and the password has not been changed since. */
export const needsPassword = ({ successfullLogin, startdate, passwordUpdated }: ImportLogEntry): boolean =>
  Number(successfullLogin) !== 1 && Date.parse(passwordUpdated ?? '') < Date.parse(startdate);
