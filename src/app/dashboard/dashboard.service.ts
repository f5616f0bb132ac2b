import { computed, inject, Injectable, signal } from '@angular/core';
import { map, type Observable, Subject, tap } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { fold } from '../core/fold.model';
import { LoadedList, withRows } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { NoAnswer } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { forget, readStored, store } from '../core/preferences';
import { keepUnchanged } from '../core/unchanged';
import type { GuestFilterMeta } from '../records/filters/filter-meta.model';
import { GuestStatusService } from '../records/guest-status.service';
import type { JourneyEntry } from '../records/open-record.model';
import { RoomsService } from '../rooms/rooms.service';
import { Clock } from '../core/clock';
import { basedOn, versionOf } from '../core/version.model';
import { Ticks } from '../shared/lists/ticks';
import { lookupOf, normalised } from './configuration/options';
import type {
  DashboardConfigurationOption,
  DashboardPreset,
  DashboardRoomFilter,
  DashboardRow,
  LegendStatus,
  Location,
  MasterGuestInfo,
} from './dashboard.model';
import { withDefaults } from './filter/room-filter';
import { type Period, periodMembers, periodOf } from './period';
import { minuteAt } from './timeline/geometry';

const filterKey = 'dashboardRoomFilter3';
const condensedKey = 'condensedDashboard';

export const SearchType = { units: 0, address: 1 };

type Request = Partial<DashboardRoomFilter>;

/** Every visit loads period and configuration again: where they haven't changed, no row is laid out anew. */
const asBefore = { equal: (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other) };

/** Tells which row it is, also in the next answer. */
export const idOf = ({ customerTabletid, customerGuestInstanceId, label }: DashboardRow) =>
  [customerTabletid, customerGuestInstanceId, label].join();

/** The room view's period, filter and rows, and the user's configuration. They outlive the pages, until the sign-out. */
@Injectable({ providedIn: 'root' })
export class DashboardService {
  readonly #appServer = inject(AppServerService);
  readonly #clock = inject(Clock);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  #restored: Promise<string | undefined> | undefined;

  /** Each object is merged into the room filter and loaded; only the newest answer shows. */
  readonly getDashboard = new Subject<Request>();
  /** Tells the period of each load, as it starts. */
  readonly updateCalendar = new Subject<Period>();
  readonly roomViewFilter = signal(withDefaults({}));
  readonly period = signal<Period>(periodOf({}, {}), asBefore);
  /** The present moment, as the timeline counts minutes. */
  readonly now = computed(() => minuteAt(this.#clock.now()));

  /** What the rows that are there were asked for with. */
  readonly #shownFilter = signal('');
  readonly rooms = new LoadedList((body: Request): Observable<DashboardRow[]> =>
    this.#list<DashboardRow>('getDashboard', body).pipe(
      map((rows) => keepUnchanged(this.rooms.rows(), rows)),
      tap({
        next: (rows) => {
          this.#shownFilter.set(JSON.stringify(body));
          this.ticks.keepAmong(rows);
        },
        error: (failure: unknown) => {
          // What is only asked for once more stays as it is.
          if (!this.rooms.loading()) return;
          this.rooms.set([]);
          this.ticks.clear();
          // A filter that the server refuses would be refused at every start.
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

  /** Whether the rows still are those of another period or filter than the one that is asked for. */
  readonly isStale = computed(
    () => this.rooms.loading() && this.#shownFilter() !== JSON.stringify(this.roomViewFilter()),
  );

  readonly #allRooms = inject(RoomsService);
  /**
   * The ids of the rooms that can be offered to leads, and where nobody stays before that. Nothing until the rooms have come.
   */
  readonly optionRooms = computed(() => {
    const { rooms } = this.#allRooms.obj;
    if (!rooms.length) return undefined;
    return new Set(rooms.filter((room) => room.TabletStatus === 2).map((room) => room.customerTabletid));
  });

  /** How far the timeline was scrolled when its page was left, and where the next one begins. */
  leftAt: ScrollToOptions = {};
  startAt: ScrollToOptions = {};

  readonly condensedDashboard = signal(false);
  readonly guestStatuses = new LoadedList(() =>
    this.#appServer.getURL<LegendStatus[]>(`/dashboard/getGuestStatuses?customerId=${this.#customerId}`),
  );
  readonly #stayStatuses = inject(GuestStatusService).stayStatusList;
  /** By the status of an item. */
  readonly statusNames = computed(
    () => new Map(this.#stayStatuses.rows().map((one) => [one.statusflag as number | undefined, one.statusFlagDesc])),
  );
  readonly configuration = new LoadedList((): Observable<DashboardConfigurationOption[]> =>
    this.#list<DashboardConfigurationOption>('getDashboardConfiguration/').pipe(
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

  /** Takes up what the user had last, once a sign-in. Gives the start of the server's last filter, where that was needed. */
  async initialize(): Promise<string | undefined> {
    const lastStart = await (this.#restored?.then(() => undefined) ?? (this.#restored = this.#restore()));
    this.guestStatuses.loadOnce();
    return lastStart;
  }

  /** The same period once more, with these changes. */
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

  /** In the order of the rows, also those that the quick search hides. */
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

  /** What follows is loaded with it. */
  saveDashboardConfig(configuration: DashboardConfigurationOption[]): Observable<unknown> {
    return this.#update('saveDashboardConfiguration/', basedOn(configuration, { configuration })).pipe(
      tap(() => this.configuration.load()),
    );
  }

  getDashboardConfigPresets(): Observable<DashboardPreset[]> {
    return this.#list('getDashboardConfigurationPresets/');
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

  getDashboardMessageInfo(body: object): Observable<JourneyEntry> {
    return this.#appServer.blocking(this.#appServer.query('/dashboard/getDashboardMessageInfo/', body));
  }

  getChildList(customerGuestInstanceId: number): Observable<MasterGuestInfo> {
    return this.#ask('getMasterGuestInfo', { customerGuestInstanceId });
  }

  /** Null takes the stays from their master. */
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

  /** "Nothing" arrives as an empty record. */
  #list<T>(path: string, body?: object): Observable<T[]> {
    return this.#ask<T[]>(path, body).pipe(map((reply) => (Array.isArray(reply) ? reply : [])));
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
