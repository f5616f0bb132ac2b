import { inject, Injectable } from '@angular/core';
import { forkJoin, map, type Observable, tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { sendNow } from '../core/requests/send-now';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { type Deal, isSameRecord, type RecordKey, recordKey } from './open-record.model';
import { OpenRecordService } from './open-record.service';
import { recordAddresses } from './record-addresses.model';

export interface DealStatus {
  dealStatusId: number;
  dealStatusName: string;
}

/** The fields that name the record of an option. */
export const ownerOf = ({ kind, id }: RecordKey): Pick<Deal, 'customerGuestInstanceId' | 'guestMasterId'> =>
  kind === 'contact' ? { guestMasterId: id } : { customerGuestInstanceId: id };

/** The options (rooms on offer) of the open record. If no record is open, the caller names the stay. */
@Injectable({ providedIn: 'root' })
export class DealsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  /** The record whose options are in the list. */
  #owner: RecordKey | undefined;

  readonly list = new LoadedList((owner: RecordKey, dealId?: number) =>
    this.#appServer
      .query<Deal[]>('/deals/getDeals/', {
        customerId: this.#login.user.customerId,
        ...ownerOf(owner),
        ...(dealId && { dealId }),
      })
      .pipe(map((reply) => this.#getDealsResolver(owner, reply))),
  );
  readonly dealStatuses = new LoadedList(() =>
    this.#appServer.query<DealStatus[]>(recordAddresses.optionStatuses, { customerId: this.#login.user.customerId }),
  );

  constructor() {
    this.#openRecord.activeRecordChange.subscribe(() => this.list.clear());
  }

  getDealStatuses(): void {
    this.dealStatuses.loadOnce();
  }

  getDeals(stayId?: number | null, dealId?: number): void {
    const owner = this.#openRecord.record() ?? (stayId ? recordKey('stay', stayId) : undefined);
    if (!owner) return;
    if (!isSameRecord(owner, this.#owner)) this.list.clear();
    this.#owner = owner;
    this.list.load(owner, dealId);
  }

  /** Saves an option. If it names neither a stay nor a contact, it belongs to the open record. */
  saveDeal(deal: Deal): Observable<unknown> {
    const open = this.#openRecord.record();
    const isOwned = deal.customerGuestInstanceId || deal.guestMasterId;
    const sent = { ...deal, ...(!isOwned && open && ownerOf(open)), customerId: this.#login.user.customerId };
    return this.#change(this.#appServer.save('/deals/saveDeal/', sent, deal.dealId, versionOf(deal)), () => {
      if (!deal.dealId) void this.#notices.show('Option has been created');
      this.#reload(sent);
    });
  }

  /** Saves the order of the options. The request is idempotent, so it may be repeated after a lost connection. */
  orderDeals(deals: Deal[]): Observable<unknown> {
    const { customerId } = this.#login.user;
    return forkJoin(
      deals.map((deal) => this.#appServer.updateBeside('/deals/saveDeal/', { ...deal, customerId }, versionOf(deal))),
    ).pipe(tap(() => this.#reload(deals[0])));
  }

  deleteRecord(request: { deals: Deal[] }): Observable<unknown> {
    const gone = request.deals.map(({ dealId }) => dealId);
    return this.#change(this.#appServer.update(recordAddresses.deleteOptions, request, undefined), () =>
      this.list.set(this.list.rows().filter(({ dealId }) => !gone.includes(dealId))),
    );
  }

  #reload({ customerGuestInstanceId: stayId }: Deal = {}): void {
    // The open record reloads its options together with its other data.
    if (this.#openRecord.record()) this.#openRecord.changed();
    // The list may hold the options of another stay by now.
    else if (stayId && this.#owner?.stayId === Number(stayId)) this.getDeals(stayId);
  }

  #change(request: Observable<unknown>, done: () => void): Observable<unknown> {
    return sendNow(request.pipe(tap(done)), (failure) => this.#notices.failed(failure));
  }

  #getDealsResolver(owner: RecordKey, reply: Deal[]): Deal[] {
    const listed = Array.isArray(reply) ? reply : [];
    const deals = listed.map((deal) => (deal.labels ? { ...deal, labelValues: [...deal.labels] } : deal));
    this.#openRecord.change(owner, () => ({ deals }));
    return deals;
  }
}
