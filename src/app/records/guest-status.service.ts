/*
 * Holds the statuses of stays and contacts in two lists. Those of stays are requested when the
 * service is created and at each session start, if a customer is known; those of contacts wait for
 * `getContactStatuses`.
 */
import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import type { RecordStatus } from './record.model';

/** Loads the statuses that stays and contacts can have. */
@Injectable({ providedIn: 'root' })
export class GuestStatusService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /**
   * The customer id is read when the request is built, so a later load follows a change of user.
   */
  readonly stayStatusList = new LoadedList(() => this.#ask());
  readonly contactStatusList = new LoadedList(() => this.#ask('&contacts=true'));

  readonly customerStatuses = this.stayStatusList.stream;
  /** The statuses of contacts. To change a contact's status, send the `successorId` of the new one. */
  readonly contactStatuses = this.contactStatusList.stream;

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.setUp());
    // Covers a session that started before this service was created.
    this.setUp();
  }

  setUp(): void {
    if (!this.#login.user.customerId) return;
    this.getCustomerStatuses();
  }

  getCustomerStatuses(): void {
    this.stayStatusList.load();
  }

  getContactStatuses(): void {
    this.contactStatusList.load();
  }

  /**
   * `query` follows the customer id, so it must start with `&`.
   */
  #ask(query = ''): Observable<RecordStatus[]> {
    return this.#appServer.getURL(`/guest/getCustomerStatuses/?customerId=${this.#login.user.customerId}${query}`);
  }
}
