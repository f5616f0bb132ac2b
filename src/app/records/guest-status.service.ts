import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, first, map, type Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoginService } from '../core/login.service';
import type { RecordStatus } from './record.model';

/** The statuses that stays and contacts can have. */
@Injectable({ providedIn: 'root' })
export class GuestStatusService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly customerStatuses = new BehaviorSubject<RecordStatus[]>([]);
  /** Each with the `successorId` that changes a contact's status. */
  readonly contactStatuses = new BehaviorSubject<RecordStatus[]>([]);

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.setUp());
    this.#login.sessionEnded.subscribe(() => {
      this.customerStatuses.next([]);
      this.contactStatuses.next([]);
    });
    this.setUp();
  }

  setUp(): void {
    if (!this.#login.user.customerId) return;
    this.getCustomerStatuses();
    this.getContactStatuses();
  }

  getCustomerStatuses(): void {
    this.#load(this.customerStatuses);
  }

  getContactStatuses(): void {
    this.#load(this.contactStatuses, '&contacts=true');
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

  #load(list: BehaviorSubject<RecordStatus[]>, query = ''): void {
    const { customerId } = this.#login.user;
    this.#appServer.getURL<RecordStatus[]>(`/guest/getCustomerStatuses/?customerId=${customerId}${query}`).subscribe({
      next: (statuses) => list.next(statuses),
      error: (failure: unknown) => console.error(failure),
    });
  }
}
