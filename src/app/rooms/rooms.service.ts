/*
 * Keeps the rooms and room types of the logged-in customer and shares them as signals, subjects
 * and plain getters. `get` starts both requests once per session, while `callRoomApi` asks for the
 * rooms again at any time. Replies pass through `#take` and `#takeTypes`, which store the rows and
 * publish the active rooms. The two lists may arrive in either order, so type names are joined to
 * the rooms on reading and on publishing. The end of the session clears the stored rows, so that
 * the next `get` loads anew.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { BehaviorSubject, debounceTime, type Observable, Subject, tap } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList, withRows } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import type { LeaseRateType, RoomRecord, RoomTypeRecord, RoomUpgradeOffer } from './room.model';

/** The customer's rooms and room types. */
@Injectable({ providedIn: 'root' })
export class RoomsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #rooms = signal<RoomRecord[]>([]);
  readonly #roomTypes = signal<RoomTypeRecord[]>([]);
  /**
   * Derived, not stored: whichever list arrives last, the names are joined again, and `#rooms`
   * keeps the records as they were received.
   */
  readonly #named = computed(() => withTypeNames(this.#rooms(), this.#roomTypes()));
  readonly #reload = new Subject<void>();
  readonly #request = new LoadedList(() =>
    this.#appServer
      .getURL<RoomRecord[]>(`/customerTablet/fetchAllCustomerRooms2/${this.#login.user.customerId}`)
      .pipe(tap((rooms) => this.#take(rooms))),
  );
  readonly #typeRequest = new LoadedList(() =>
    this.#appServer
      .getURL<RoomTypeRecord[]>(`/roomType/getRoomTypesByCustomer2/${this.#login.user.customerId}`)
      .pipe(tap((types) => this.#takeTypes(types))),
  );
  /**
   * Set when `get` is first called, not when data arrives, so calls during loading start no
   * further requests.
   */
  #isAsked = false;
  /** Callbacks that wait for the next list of rooms. */
  #waiting: (() => void)[] = [];

  /** All rooms, with the loading state. */
  readonly roomList = withRows(this.#request, this.#named);
  readonly roomTypeList = withRows(this.#typeRequest, this.#roomTypes);
  readonly leaseRateTypes = new LoadedList(() => this.getLeaseRateTypes());
  readonly activeFilterOptions = [
    { value: 1, label: 'Active' },
    { value: 0, label: 'Inactive' },
    { value: 2, label: 'Option only' },
  ];
  readonly sortOptions = [
    { value: 1, label: 'Building Name' },
    { value: 2, label: 'Unit Number' },
  ];
  /** "true" once a room list has arrived. */
  readonly roomsReceived = new BehaviorSubject('');
  /** The rooms of the last list that are not inactive. */
  readonly activeRooms = new BehaviorSubject<RoomRecord[]>([]);

  constructor() {
    // All pickers of a form ask at the same time. The debounce turns this into one request.
    this.#reload.pipe(debounceTime(0)).subscribe(() => this.#request.load());
    this.#login.sessionEnded.subscribe(() => {
      // Lets `get` load again in the next session. Callbacks still waiting are dropped without
      // being called.
      this.#isAsked = false;
      this.#waiting = [];
      this.#rooms.set([]);
      this.#roomTypes.set([]);
      this.roomsReceived.next('');
      this.activeRooms.next([]);
    });
  }

  /** All rooms (also inactive ones) and the room types. */
  get obj(): { rooms: RoomRecord[]; roomTypes: RoomTypeRecord[] } {
    return { rooms: this.#named(), roomTypes: this.#roomTypes() };
  }

  /** Loads rooms and room types, once per session. */
  get(done?: () => void): void {
    // Later calls in the same session end here, and their `done` is neither queued nor called. Use
    // `callRoomApi` to wait for a fresh list.
    if (this.#isAsked) return;
    this.#isAsked = true;
    this.callRoomApi(done);
    this.getRoomTypes();
  }

  /** Loads the rooms again. `done` is called when they have arrived. */
  callRoomApi(done?: () => void): void {
    // Queued before the reload is signalled. If no reply arrives, the callback stays in the queue
    // until a later one does.
    if (done) this.#waiting.push(done);
    this.#reload.next();
  }

  getRoomTypes(): void {
    this.#typeRequest.load();
  }

  getActiveFilterOptions() {
    return this.activeFilterOptions;
  }

  roomUpgrades(loyaltyFilter?: string | number, roomTypeFilter?: string | number): Observable<RoomUpgradeOffer[]> {
    // A filter of 0 or an empty string counts as no filter and leaves its parameter out of the
    // query.
    const loyalty = loyaltyFilter ? `&loyaltyFilter=${encodeURIComponent(loyaltyFilter)}` : '';
    const roomType = roomTypeFilter ? `&roomTypeFilter=${encodeURIComponent(roomTypeFilter)}` : '';
    const { customerId } = this.#login.user;
    return this.#appServer.getURL(`/roomType/getRoomUpgradesByCustomer/?customerId=${customerId}${loyalty}${roomType}`);
  }

  setRoomUpgrade({ lnkRoomTypeId, nightlyUpgradeRate }: RoomUpgradeOffer): Observable<unknown> {
    return this.#appServer.update(
      '/roomType/updateRoomUpgrade/',
      { linkId: lnkRoomTypeId, rate: nightlyUpgradeRate },
      undefined,
    );
  }

  setRoomUpgradeAll(body: { upgrades: number[]; rate: number }): Observable<unknown> {
    return this.#appServer.update('/roomType/updateRoomUpgradesAll/', body, undefined);
  }

  getLeaseRateTypes(): Observable<LeaseRateType[]> {
    return this.#appServer.getURL('/deals/getLeaseRateTypes/');
  }

  #take(rooms: RoomRecord[]): void {
    // An empty reply doesn't replace rooms that are already stored, but it is still announced and
    // still releases the callbacks.
    if (rooms.length) this.#rooms.set(rooms);
    this.#announce(rooms);
    // Runs last, so callbacks find the new rooms. `splice(0)` empties the queue first: a callback
    // that calls `callRoomApi` again waits for the next reply instead of extending this loop.
    for (const done of this.#waiting.splice(0)) done();
  }

  #takeTypes(types: RoomTypeRecord[]): void {
    if (!types.length) return;
    this.#roomTypes.set(types);
    // Rooms that came first were published without these names, so they are published again.
    // Before any rooms have arrived this must not happen, because `#announce` also sets
    // `roomsReceived`.
    if (this.roomsReceived.value) this.#announce(this.#rooms());
  }

  #announce(rooms: RoomRecord[]): void {
    // Status 1 and 2 pass. A null or absent status becomes 0 or NaN, fails the comparison and so
    // counts as inactive. The list goes out before `roomsReceived`, whose subscribers can
    // therefore read it.
    this.activeRooms.next(
      withTypeNames(rooms, this.#roomTypes()).filter(({ TabletStatus }) => Number(TabletStatus) > 0),
    );
    this.roomsReceived.next('true');
  }
}

function withTypeNames(rooms: RoomRecord[], types: RoomTypeRecord[]): RoomRecord[] {
  // Ids are compared as numbers, so "5" matches 5. A room whose type isn't in the list keeps the
  // type name it came with.
  const names = new Map(types.map(({ roomTypeId, roomTypeName }) => [Number(roomTypeId), roomTypeName]));
  return rooms.map((room) => ({ ...room, roomTypeName: names.get(Number(room.roomTypeId)) ?? room.roomTypeName }));
}
