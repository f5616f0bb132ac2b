import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import type { OrderType } from './filters/record-filters.model';
import { recordAddresses } from './record-addresses.model';
import type { StayRecord } from './record.model';

export interface FoundStay {
  label: string;
  value: number;
}

/** Requests the stays related to a stay. */
export interface RelatedStaysRequest {
  getRelatedGuest: true;
  parentId?: number | null;
  guestId?: number;
}

/** Requests the stays of a room. Those with one of the statuses in `excludestatus` are left out. */
export interface StaysOfRoomRequest {
  customertabletId: number;
  excludestatus: number[];
  orderBy: string;
  orderType: OrderType;
}

/** Searches for stays by name, room, building or confirmation number. */
@Injectable({ providedIn: 'root' })
export class FindRecordsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  guestSearch(text: string, notChildren = false): Observable<FoundStay[]> {
    const path = `/guest/search/${this.#login.user.customerId}/${encodeURIComponent(text)}`;
    return this.#appServer.getURL(notChildren ? `${path}?notChildren=true` : path);
  }

  /** Searches among all stays, also past ones. */
  searchAnytime(
    text: string,
    within: { customerTabletId?: number | null; buildingId?: number | null } = {},
  ): Observable<FoundStay[]> {
    const room = within.customerTabletId ? `&customerTabletId=${within.customerTabletId}` : '';
    const building = within.buildingId ? `&buildingId=${within.buildingId}` : '';
    const path = `/guest/search/${this.#login.user.customerId}/${encodeURIComponent(text)}`;
    return this.#appServer.getURL(`${path}?anytime=true${room}${building}`);
  }

  /** Loads one stay in the form of a search result, whatever its status is. */
  foundStay(id: number): Observable<FoundStay | undefined> {
    const path = `/guest/search/${this.#login.user.customerId}/-?anytime=true&guestId=${id}`;
    return this.#appServer.getURL<FoundStay[]>(path).pipe(map(([stay]) => stay));
  }

  getRelatedGuestList(request: RelatedStaysRequest): Observable<StayRecord[]> {
    return this.#appServer.query(recordAddresses.relatedStays, request);
  }

  getRelatesGuestsByRoomId(request: StaysOfRoomRequest): Observable<{ guestInfo: StayRecord[] }> {
    return this.#appServer.query(recordAddresses.staysOfRoom, request);
  }

  getInstancesForContact(request: { guestmasterId: number }): Observable<StayRecord[]> {
    return this.#appServer.query(recordAddresses.staysOfContact, request);
  }
}
