import { inject, Injectable } from '@angular/core';

import { ConfigService } from '../../core/config.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import type { ContactOption } from './contact-option.model';

/** The customer's contacts for all contact pickers. The list is loaded once and shared, because it can be long. */
@Injectable({ providedIn: 'root' })
export class ContactOptionsService {
  readonly #appServer = inject(AppServerService);
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);

  readonly contactList = new LoadedList(() =>
    this.#appServer.getURL<ContactOption[]>(
      `/fieldsvisibility/getGuestForContactField/?customerId=${this.#login.user.customerId}`,
    ),
  );
  readonly getGuestForContactdd = this.contactList.stream;
  lastContactListRefresh: number | undefined;

  constructor() {
    this.#login.sessionEnded.subscribe(() => (this.lastContactListRefresh = undefined));
  }

  /**
   * Reloads the list, but at most once in the configured interval, even if many pickers open. After a failure, the next picker
   * reloads it at once.
   */
  getGuestForContactField(): void {
    const now = Date.now();
    if (this.lastContactListRefresh !== undefined && now - this.lastContactListRefresh <= this.#interval()) {
      return this.contactList.loadOnce();
    }
    this.lastContactListRefresh = now;
    this.contactList.load();
  }

  /**
   * Marks the list as stale, because a contact was created or changed here. The next picker reloads it, whatever the interval
   * is.
   */
  outdate(): void {
    this.lastContactListRefresh = undefined;
  }

  #interval(): number {
    const seconds = Number(this.#config.check('SETTINGS_CONTACTREFRESHINTERVAL') || 60);
    if (Number.isFinite(seconds)) return seconds * 1000;
    console.warn('Invalid configuration: SETTINGS_CONTACTREFRESHINTERVAL');
    return 60_000;
  }
}
