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

import { whenSeen } from '../../core/current/when-seen';
import { AppServerService } from '../../core/requests/app-server.service';
import { EventSocket } from '../../core/requests/event-socket';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { readStored, store } from '../../core/stored-input/preferences';
import type { DashboardGuestFilter, DashboardItem, DashboardRow } from '../dashboard.model';

const filterKey = 'dashboardGuestFilter';
const events = ['sendGuestDetails', 'sendNewGuestDetails', 'taskUpdated', 'taskAdded', 'sendUpdatedGuestIds'];
/** From this number of events in a second on, all rows are reloaded together instead of one by one. */
const flood = 5;

const defaultFilter = (): DashboardGuestFilter => ({
  filter: { sort: 'firstName' },
  guestLabels: { labels: [] },
  buildingStructure: [],
});

/** Loads the stays of seven days and updates them when events arrive. */
@Injectable({ providedIn: 'root' })
export class GuestViewService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #socket = inject(EventSocket);
  #restored: Promise<void> | undefined;

  readonly guestViewFilter = signal(defaultFilter());
  readonly guests = new LoadedList((filter: DashboardGuestFilter) => this.#ask(filter));
  readonly #heard = merge(...events.map((event) => fromEvent<unknown>(this.#socket, event))).pipe(share());
  /** Emits the events of each second as a list (throttling). A tab in the background waits until it is shown. */
  readonly news = this.#heard.pipe(
    buffer(this.#heard.pipe(throttleTime(1000, undefined, { leading: true, trailing: true }), switchMap(whenSeen))),
  );

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.#restored = undefined;
      this.guestViewFilter.set(defaultFilter());
    });
  }

  /** Restores the stored filter, once per session. */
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

  /**
   * Keeps the rows up to date while it is subscribed. Each event reloads one row. Many events, for example during an import,
   * reload all rows at most once a second.
   */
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

/** Merges a reloaded row into the list. Items that the new row lacks are kept. */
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
