import { inject, Injectable, signal } from '@angular/core';
import {
  EMPTY,
  buffer,
  catchError,
  fromEvent,
  map,
  merge,
  mergeMap,
  type Observable,
  share,
  switchMap,
  tap,
  throttleTime,
} from 'rxjs';

import { AppServerService } from '../../core/app-server.service';
import { EventSocket } from '../../core/event-socket';
import { LoadedList } from '../../core/loaded-list';
import { LoginService } from '../../core/login.service';
import { readStored, store } from '../../core/preferences';
import { whenSeen } from '../../core/when-seen';
import type { DashboardGuestFilter, DashboardItem, DashboardRow } from '../dashboard.model';

const filterKey = 'dashboardGuestFilter';
const events = ['sendGuestDetails', 'sendNewGuestDetails', 'taskUpdated', 'taskAdded', 'sendUpdatedGuestIds'];
/** From so many events in a second, asking for all rows is cheaper than asking for each. */
const flood = 5;

const defaultFilter = (): DashboardGuestFilter => ({
  filter: { sort: 'firstName' },
  guestLabels: { labels: [] },
  buildingStructure: [],
});

/** The stays of seven days, which events keep up to date. */
@Injectable({ providedIn: 'root' })
export class GuestViewService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #socket = inject(EventSocket);
  #restored: Promise<void> | undefined;

  readonly guestViewFilter = signal(defaultFilter());
  readonly guests = new LoadedList((filter: DashboardGuestFilter) => this.#ask(filter));
  readonly #heard = merge(...events.map((event) => fromEvent<unknown>(this.#socket, event))).pipe(share());
  /** The events of a second together. A tab that nobody looks at waits. */
  readonly news = this.#heard.pipe(
    buffer(this.#heard.pipe(throttleTime(1000, undefined, { leading: true, trailing: true }), switchMap(whenSeen))),
  );

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.#restored = undefined;
      this.guestViewFilter.set(defaultFilter());
    });
  }

  /** Takes up the filter that the device has kept, once a sign-in. */
  initialize(): Promise<void> {
    return (this.#restored ??= readStored<DashboardGuestFilter>(filterKey).then((stored) =>
      this.guestViewFilter.set({ ...defaultFilter(), ...stored }),
    ));
  }

  get(request: Partial<DashboardGuestFilter>): void {
    this.guestViewFilter.update((before) => ({ ...before, ...request }));
    void store(filterKey, this.guestViewFilter());
    this.guests.load(this.guestViewFilter());
  }

  /** While somebody subscribes, an event costs a request for its row; a flood, as of an import, one a second for all. */
  startListeners(): Observable<unknown> {
    return this.news.pipe(
      mergeMap((payloads) => {
        if (payloads.length < flood) return payloads;
        this.guests.renew();
        return EMPTY;
      }),
      mergeMap((payload) =>
        this.#ask({ ...this.guestViewFilter(), ...subjectOf(payload) }).pipe(catchError(() => EMPTY)),
      ),
      tap(([row]) => row && this.guests.change((rows) => withRow(rows, row))),
    );
  }

  #ask(filter: DashboardGuestFilter): Observable<DashboardRow[]> {
    return this.#appServer
      .query<DashboardRow[]>('/dashboard/getDashboardGuests', { ...filter, customerId: this.#login.user.customerId })
      .pipe(map((reply) => (Array.isArray(reply) ? reply : [])));
  }
}

function subjectOf(payload: unknown): object {
  if (Array.isArray(payload)) return { customerGuestInstanceId: payload };
  const { customerGuestInstanceId, guestId, maintenanceId } = Object(payload) as Partial<DashboardItem>;
  return { customerGuestInstanceId: customerGuestInstanceId ?? guestId, maintenanceId };
}

/** Items that the newer row doesn't hold stay. */
function withRow(rows: DashboardRow[], newer: DashboardRow): DashboardRow[] {
  const held = rows.find((row) => row.customerGuestInstanceId === newer.customerGuestInstanceId);
  if (!held) return [...rows, newer];
  const items = new Map<string, DashboardItem>();
  for (const item of [...held.items, ...newer.items]) {
    const key = `${item.type} ${item.itemId}`;
    items.set(key, { ...items.get(key), ...item });
  }
  return rows.map((row) => (row === held ? { ...held, items: [...items.values()] } : row));
}
