import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { injectAsk } from '../core/requests/ask';
import { LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import type { Label } from '../labels/label.model';
import { daysBetween } from '../shared/dates/day-texts';
import { ContactOptionsService } from './contact-field/contact-options.service';
import type { GuestFilterMeta } from './filters/filter-meta.model';
import type { GuestChatMessage } from './open-record.model';
import type { StayRecord } from './record.model';
import type { StayList } from './lists/record-requests';

/** The chat messages of a stay, as the server has sent them last. */
interface CachedGuest {
  guestId: number;
  chatmessages: GuestChatMessage[];
}

/** Actions on several stays at once, and the search for a stay. */
@Injectable({ providedIn: 'root' })
export class GuestsService {
  readonly #appServer = inject(AppServerService);
  readonly #ask = injectAsk();
  readonly #contactOptions = inject(ContactOptionsService);
  readonly #login = inject(LoginService);

  /** The choices that the filters offer. The list has one row, which holds all of them. */
  readonly filterMetaList = new LoadedList(() =>
    this.#appServer
      .getURL<GuestFilterMeta>(`/guestFilter/getGMFilterMetaData/?customerId=${this.#login.user.customerId}`)
      .pipe(map((meta) => [meta])),
  );
  guestsObj = { guestInfo: [] as CachedGuest[] };

  constructor() {
    this.#login.sessionEnded.subscribe(() => (this.guestsObj = { guestInfo: [] }));
  }

  /** The choices that the filters offer. This is a signal, so templates follow its changes. */
  get filterMeta(): GuestFilterMeta {
    return this.filterMetaList.rows()[0] ?? {};
  }

  getGuestFilterMetaData(): void {
    this.filterMetaList.loadOnce();
  }

  merge(masterGuestId: number, guestList: number[]): Observable<unknown> {
    return this.#appServer.post('/management/mergeGuestRecords/', { masterGuestId, guestList });
  }

  bulkTag(labels: Label[], guests: StayRecord[]): Observable<unknown> {
    const { customerId } = this.#login.user;
    return this.#appServer.post('/tagging/addBulkTagsForGuests', { customerId, labels, guests });
  }

  /** Makes the stays children of a master stay. Null removes them from their master stay. */
  setMasterGuest(customerGuestInstanceIds: number[], masterGuestInstanceId: number | null): Observable<unknown> {
    return this.#appServer.update(
      '/guest/setMasterGuest',
      { customerGuestInstanceIds, masterGuestInstanceId },
      undefined,
    );
  }

  /** Loads the child stays of these master stays, in any status. */
  getSubTenants(masterguestinstanceId: number[]): Observable<StayRecord[]> {
    const { customerId } = this.#login.user;
    const request = { customerId, masterguestinstanceId, guestStatus: [] };
    return this.#appServer
      .blocking(this.#appServer.query<Partial<StayList>>('/guest/getGuests', request))
      .pipe(map(({ guestInfo = [] }) => guestInfo));
  }

  submitRequestComment(request: { orderId: number; comment: string }): Observable<unknown> {
    return this.#appServer.post('/requestComment/', request);
  }

  /** Creates a guest with a stay. `arrivalDate` and `departureDate` have the format "YYYY-MM-DD". */
  addGuest(stay: {
    arrivalDate: string;
    departureDate: string;
    locationNumber?: string | null;
    [field: string]: unknown;
  }): Observable<unknown> {
    const { customerId } = this.#login.user;
    const lengthOfStay = daysBetween(stay.arrivalDate, stay.departureDate) || 0;
    const sent = { ...stay, lengthOfStay, customerId, locationNumber: stay.locationNumber || '0' };
    return this.#ask('addNewGuest', sent).pipe(tap(() => this.#contactOptions.outdate()));
  }

  findGuestIndex(stayId: number): number {
    return this.guestsObj.guestInfo.findLastIndex(({ guestId }) => guestId === Number(stayId));
  }

  getSingleGuest(stayId: number): CachedGuest {
    const known = this.guestsObj.guestInfo[this.findGuestIndex(stayId)];
    if (known) return known;
    const added: CachedGuest = { guestId: Number(stayId), chatmessages: [] };
    this.guestsObj.guestInfo.push(added);
    return added;
  }

  getChatStatus(customerguestinstanceId: number): void {
    const { customerId } = this.#login.user;
    this.#appServer.emitSocket('getlastreadguestcommunicationId', { customerguestinstanceId, customerId });
  }
}
