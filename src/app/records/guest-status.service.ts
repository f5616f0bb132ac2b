import { inject, Injectable } from '@angular/core';
import { first, map, type Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoadedList } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import type { RecordStatus } from './record.model';

/** The statuses that stays and contacts can have. */
@Injectable({ providedIn: 'root' })
export class GuestStatusService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly stayStatusList = new LoadedList(() => this.#ask());
  readonly contactStatusList = new LoadedList(() => this.#ask('&contacts=true'));

  readonly customerStatuses = this.stayStatusList.stream;
  /** Each with the `successorId` that changes a contact's status. */
  readonly contactStatuses = this.contactStatusList.stream;

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.setUp());
    this.setUp();
  }

  setUp(): void {
    if (!this.#login.user.customerId) return;
    this.getCustomerStatuses();
    this.getContactStatuses();
  }

  getCustomerStatuses(): void {
    this.stayStatusList.load();
  }

  getContactStatuses(): void {
    this.contactStatusList.load();
  }

  /** What stay lists show by default; waits for the statuses. */
  defaultStatuses(field: 'id'): Observable<number[]>;
  defaultStatuses(field: 'name'): Observable<string[]>;
  defaultStatuses(field: 'id' | 'name'): Observable<(number | string)[]> {
    return this.customerStatuses.pipe(
      first((statuses) => statuses.length > 0),
      map((statuses) => statuses.filter(({ defaultstatus }) => defaultstatus)),
      map((statuses) => statuses.map((status) => (field === 'id' ? status.statusflag : status.statusFlagDesc))),
    );
  }

  #ask(query = ''): Observable<RecordStatus[]> {
    return this.#appServer.getURL(`/guest/getCustomerStatuses/?customerId=${this.#login.user.customerId}${query}`);
  }
}
