import { computed, inject, Injectable, signal } from '@angular/core';
import { map, type Observable, Subject, tap } from 'rxjs';

import { Clock } from '../core/current/clock';
import { fold } from '../core/fold.model';
import { NoAnswer } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList, withRows } from '../core/requests/loaded-list';
import { reuseRows } from '../core/requests/reuse-rows';
import { basedOn, versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { forget, readStored, store } from '../core/stored-input/preferences';
import type { GuestFilterMeta } from '../records/filters/filter-meta.model';
import { GuestStatusService } from '../records/guest-status.service';
import type { JourneyEntry } from '../records/open-record.model';
import { RoomsService } from '../rooms/rooms.service';
import { Ticks } from '../shared/lists/ticks';
import type {
  DashboardConfigurationOption,
  DashboardPreset,
  DashboardRoomFilter,
  DashboardRow,
  LegendStatus,
  Location,
  MasterGuestInfo,
  MessageEntry,
} from './dashboard.model';
import { lookupOf, normalised } from './options';
import { minuteAt, type Period, periodMembers, periodOf } from './period';
import { withDefaults } from './room-filter';

const filterKey = 'dashboardRoomFilter3';
const condensedKey = 'condensedDashboard';

export const SearchType = { units: 0, address: 1 };

type Request = Partial<DashboardRoomFilter>;

/**
 * Compares by content. The configuration is loaded again on each visit, and an unchanged one must not cause all rows to be
 * rendered again.
 */
const asBefore = { equal: (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b) };

/** The server sends an empty record instead of an empty list. */
const asList = <T>(reply: T[]): T[] => (Array.isArray(reply) ? reply : []);

/** An id for a row that stays the same after a reload. */
export const idOf = ({ customerTabletid, customerGuestInstanceId, label }: DashboardRow) =>
  [customerTabletid, customerGuestInstanceId, label].join();

/** The period, filter and rows of the room view, and the user's configuration. They are kept until the user signs out. */
@Injectable({ providedIn: 'root' })
export class DashboardService {
  readonly #appServer = inject(AppServerService);
  readonly #clock = inject(Clock);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  #restored: Promise<string | undefined> | undefined;

  /** Each emitted object is merged into the filter, and the rows are loaded. Only the newest answer is shown. */
  readonly getDashboard = new Subject<Request>();
  /** Emits the period at the start of each load. */
  readonly updateCalendar = new Subject<Period>();
  readonly roomViewFilter = signal(withDefaults({}));
  readonly period = signal<Period>(periodOf({}, {}), asBefore);
  /** The present time in minutes, as the timeline uses it. */
  readonly now = computed(() => minuteAt(this.#clock.now()));

  /** The filter with which the shown rows were loaded. */
  readonly #shownFilter = signal('');
  readonly rooms = new LoadedList((body: Request): Observable<DashboardRow[]> =>
    this.#ask<DashboardRow[]>('getDashboard', body).pipe(
      map((reply) => reuseRows(this.rooms.rows(), asList(reply))),
      tap({
        next: (rows) => {
          this.#shownFilter.set(JSON.stringify(body));
          this.ticks.keepAmong(rows);
        },
        error: (failure: unknown) => {
          // If a reload in the background fails, the old rows stay.
          if (!this.rooms.loading()) return;
          this.rooms.set([]);
          this.ticks.clear();
          // A stored filter that the server refuses would make every visit fail, so it is deleted.
          if (!(failure instanceof NoAnswer)) void forget(filterKey);
        },
      }),
    ),
  );
  readonly ticks = new Ticks(idOf);
  readonly searchType = signal(SearchType.units);
  readonly roomSearch = signal('');
  /** The rows that pass the quick search. */
  readonly roomList = withRows(
    this.rooms,
    computed(() => matching(this.rooms.rows(), this.roomSearch())),
  );

  /** Whether the shown rows belong to a former period or filter (stale), because the new ones are still loading. */
  readonly isStale = computed(
    () => this.rooms.loading() && this.#shownFilter() !== JSON.stringify(this.roomViewFilter()),
  );

  readonly #allRooms = inject(RoomsService);
  /**
   * The ids of the rooms that are for options only: they are offered to leads and can't be booked directly. Undefined until the
   * rooms are loaded.
   */
  readonly optionRooms = computed(() => {
    const { rooms } = this.#allRooms.obj;
    if (!rooms.length) return undefined;
    return new Set(rooms.filter((room) => room.TabletStatus === 2).map((room) => room.customerTabletid));
  });

  /** The scroll position when the user left the page. The timeline starts there when they return. */
  leftAt: ScrollToOptions = {};
  startAt: ScrollToOptions = {};

  readonly condensedDashboard = signal(false);
  readonly guestStatuses = new LoadedList(() =>
    this.#appServer.getURL<LegendStatus[]>(`/dashboard/getGuestStatuses?customerId=${this.#customerId}`),
  );
  readonly #stayStatuses = inject(GuestStatusService).stayStatusList;
  readonly statusNames = computed(
    () =>
      new Map(
        this.#stayStatuses.rows().map((status) => [status.statusflag as number | undefined, status.statusFlagDesc]),
      ),
  );
  readonly configuration = new LoadedList((): Observable<DashboardConfigurationOption[]> =>
    this.#ask<DashboardConfigurationOption[]>('getDashboardConfiguration/').pipe(
      map(asList),
      map((options) => (options.length ? options.map(normalised) : this.configuration.rows())),
    ),
  );
  readonly configurationObj = computed(() => lookupOf(this.configuration.rows()), asBefore);

  constructor() {
    this.getDashboard.subscribe((request) => this.#get(request));
    this.#login.sessionEnded.subscribe(() => {
      this.#restored = undefined;
      this.roomViewFilter.set(withDefaults({}));
      this.period.set(periodOf({}, {}));
      this.searchType.set(SearchType.units);
      this.roomSearch.set('');
      this.condensedDashboard.set(false);
      this.ticks.clear();
    });
  }

  /** Restores the user's last filter, once per session. If it came from the server, the start of its period is returned. */
  async initialize(): Promise<string | undefined> {
    const lastStart = await (this.#restored?.then(() => undefined) ?? (this.#restored = this.#restore()));
    this.guestStatuses.loadOnce();
    return lastStart;
  }

  /** Reloads the period with these changes to the filter. */
  reload(changes: Request = {}): void {
    this.getDashboard.next({ ...periodMembers(this.period()), ...changes });
  }

  searchTypeChanged(type: number): void {
    this.searchType.set(type);
    this.roomSearch.set('');
    if (type === SearchType.units) this.reload();
  }

  addressChanged(data: Partial<Location>, locationProvided: boolean): void {
    this.reload({ locationFilter: { locationProvided, data } });
  }

  /** The selected rows in order, including those that the quick search hides. */
  checkedRows(): DashboardRow[] {
    return this.rooms.rows().filter((row) => this.ticks.has(row));
  }

  updateCondensedState(on: boolean): void {
    this.condensedDashboard.set(on);
    void store(condensedKey, on);
  }

  getDashboardConfiguration(): void {
    this.configuration.load();
  }

  /** Saves the configuration. Later requests use it. */
  saveDashboardConfig(configuration: DashboardConfigurationOption[]): Observable<unknown> {
    return this.#update('saveDashboardConfiguration/', basedOn(configuration, { configuration })).pipe(
      tap(() => this.configuration.load()),
    );
  }

  getDashboardConfigPresets(): Observable<DashboardPreset[]> {
    return this.#ask<DashboardPreset[]>('getDashboardConfigurationPresets/').pipe(map(asList));
  }

  saveDashboardPreset(
    configuration: DashboardConfigurationOption[],
    filter: DashboardRoomFilter,
    { savedguestfiltername, readOnly }: Pick<DashboardPreset, 'savedguestfiltername' | 'readOnly'>,
    presetId?: number,
  ): Observable<unknown> {
    const { customerId } = this.#login.user;
    const preset = { configuration, filter, savedguestfiltername, readOnly, presetId, customerId };
    return this.#appServer.save('/dashboard/saveDashboardPreset/', preset, presetId, undefined);
  }

  deleteDashboardPreset(dashboardPresetId: number): Observable<unknown> {
    return this.#update('deleteDashboardConfigurationPreset/', { dashboardPresetId });
  }

  guestFilterMetadata(): Observable<GuestFilterMeta> {
    return this.#appServer.getURL(`/guestFilter/getGMFilterMetaData/?customerId=${this.#customerId}`);
  }

  getDashboardMessageInfo(body: MessageEntry['data']): Observable<JourneyEntry> {
    return this.#appServer.blocking(this.#appServer.query('/dashboard/getDashboardMessageInfo/', body));
  }

  getChildList(customerGuestInstanceId: number): Observable<MasterGuestInfo> {
    return this.#ask('getMasterGuestInfo', { customerGuestInstanceId });
  }

  /** Makes the stays children of a master stay. Null removes them from their master stay. */
  setMasterGuest(customerGuestInstanceIds: number[], masterGuestInstanceId: number | null): Observable<unknown> {
    return this.#appServer.update(
      '/guest/setMasterGuest',
      { customerGuestInstanceIds, masterGuestInstanceId },
      undefined,
    );
  }

  #get(request: Request): void {
    const period = periodOf(request, this.roomViewFilter());
    if (period.isReduced) void this.#notices.show('Max 1 year - Custom date was reduced');
    const filter = withDefaults({
      ...this.roomViewFilter(),
      ...request,
      ...periodMembers(period),
      ...(this.searchType() === SearchType.units && { locationFilter: { locationProvided: false } }),
    });
    this.period.set(period);
    this.roomViewFilter.set(filter);
    void store(filterKey, filter);
    this.updateCalendar.next(period);
    this.ticks.clear();
    this.rooms.load(filter);
  }

  async #restore(): Promise<string | undefined> {
    this.condensedDashboard.set((await readStored(condensedKey)) === true);
    const stored = await readStored<Request>(filterKey);
    const last = stored ? undefined : await this.#lastFilter();
    this.roomViewFilter.set(withDefaults(stored ?? last ?? {}));
    return last?.startDate;
  }

  #lastFilter(): Promise<Request | undefined> {
    const request = this.#ask<Request>('getLastDashboardFilter');
    return new Promise((resolve) => request.subscribe({ next: resolve, error: () => resolve(undefined) }));
  }

  get #customerId() {
    return this.#login.user.customerId;
  }

  #ask<T>(path: string, body: object = {}): Observable<T> {
    return this.#appServer.query(`/dashboard/${path}`, { ...body, customerId: this.#customerId });
  }

  #update(path: string, body: object): Observable<unknown> {
    return this.#appServer.update(`/dashboard/${path}`, { ...body, customerId: this.#customerId }, versionOf(body));
  }
}

function matching(rows: DashboardRow[], search: string): DashboardRow[] {
  const sought = fold(search.trim());
  const holds = (text: string | number | null | undefined) => fold(text).includes(sought);
  return sought
    ? rows.filter(
        ({ label, roomLabels, items }) =>
          [label, roomLabels?.[0]?.value].some(holds) || items.some(({ text }) => holds(text)),
      )
    : rows;
}
