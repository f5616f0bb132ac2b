import { BehaviorSubject } from 'rxjs';

import type { ListArguments } from '../filters/list-request';
import type { ContactRecord, StayRecord } from '../record.model';
import { type RecordRequests, report, type StayList } from './record-requests';

/** The stays of a record view, from which its alerts are counted. */
export interface ViewAlerts {
  guestInfo: StayRecord[];
  customerrecordviewId: number | null;
  /** The position of the view among the user's views. */
  index?: number;
}

/** The records whose alerts the navigation counts. They are loaded apart from the list that is shown. */
export class AlertCounts {
  readonly #requests: RecordRequests;
  /** Empty until the first answer. */
  readonly stays = new BehaviorSubject<Partial<ViewAlerts>>({});
  readonly contacts = new BehaviorSubject<ContactRecord[]>([]);

  constructor(requests: RecordRequests) {
    this.#requests = requests;
  }

  loadStays(call: ListArguments): void {
    const { customerrecordviewId = null, index } = call;
    this.#requests.send<StayList>(this.#requests.stays(call)).subscribe({
      next: ({ guestInfo = [] }) => this.stays.next({ guestInfo, customerrecordviewId, index }),
      error: report,
    });
  }

  loadContacts(call: ListArguments): void {
    this.#requests.send<ContactRecord[]>(this.#requests.contacts(call), '/contacts/getContacts/').subscribe({
      next: (contacts) => this.contacts.next(contacts),
      error: report,
    });
  }

  clear(): void {
    this.stays.next({});
    this.contacts.next([]);
  }
}
