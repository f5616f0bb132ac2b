import { inject, Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

import { AppServerService } from '../../core/app-server.service';
import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/login.service';
import type { ContactOption } from './contact-option.model';

/** The customer's contacts as every picker offers them: one list for the whole console. */
@Injectable({ providedIn: 'root' })
export class ContactOptionsService {
  readonly #appServer = inject(AppServerService);
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);

  readonly getGuestForContactdd = new BehaviorSubject<ContactOption[]>([]);
  lastContactListRefresh: number | undefined;

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.lastContactListRefresh = undefined;
      this.getGuestForContactdd.next([]);
    });
  }

  /** Asks for the list again, at most once an interval however many pickers start. */
  getGuestForContactField(): void {
    const now = Date.now();
    if (this.lastContactListRefresh !== undefined && now - this.lastContactListRefresh <= this.#interval()) return;
    this.lastContactListRefresh = now;
    const path = `/fieldsvisibility/getGuestForContactField/?customerId=${this.#login.user.customerId}`;
    this.#appServer.getURL<ContactOption[]>(path).subscribe({
      next: (contacts) => this.getGuestForContactdd.next(contacts),
      error: (failure: unknown) => console.error(failure),
    });
  }

  /** A contact made just now is offered before the next list brings it. */
  add(contact: ContactOption): void {
    this.getGuestForContactdd.next([...this.getGuestForContactdd.value, contact]);
    this.getGuestForContactField();
  }

  #interval(): number {
    const seconds = Number(this.#config.check('SETTINGS_CONTACTREFRESHINTERVAL') || 60);
    if (Number.isFinite(seconds)) return seconds * 1000;
    console.warn('Invalid configuration: SETTINGS_CONTACTREFRESHINTERVAL');
    return 60_000;
  }
}
