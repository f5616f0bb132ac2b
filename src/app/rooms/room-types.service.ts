/*
 * Holds the lists for room administration and keeps them in step with the server after changes.
 * The `get` methods without a result fill a member of `lists`, and pages read the rows there or
 * through the streams. Changes mostly go through `#change`, which sends the request, lets a
 * callback adjust the loaded rows from the reply, and returns the notice. Requests built with
 * `#own` carry the customer of the current login. `RoomsService` has room data of its own, so
 * changes that affect it also tell it to load again.
 */
import { inject, Injectable, signal } from '@angular/core';
import { BehaviorSubject, map, type Observable, tap, throwError } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList, withRows } from '../core/requests/loaded-list';
import { sendNow } from '../core/requests/send-now';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { Label } from '../labels/label.model';
import type { JourneyEntry } from '../records/open-record.model';
import type { TaskGroup } from '../tasks/task.model';
import { FilteredRoomsService } from './filtered-rooms.service';
import type {
  ActiveStateCode,
  LoyaltyType,
  RateCode,
  RateCodeExclusion,
  RoomRecord,
  RoomSharingInfo,
  RoomTypeCode,
  RoomTypeRecord,
  RoomUpgradeOffer,
  SavedRoom,
  SavedRoomType,
  StandardRoomType,
} from './room.model';
import { RoomsService } from './rooms.service';

const codeInUse =
  'This code is already in use. If you would like to add it to this room, please remove it from its current assignment';

/**
 * Builds a list row from the data that was sent, which saves loading the list again. The status
 * becomes a number: '1' gives 1, and a missing one gives 0.
 */
const listed = (room: SavedRoom, customerTabletid: number): RoomRecord => ({
  ...room,
  customerTabletid,
  TabletStatus: Number(room.TabletStatus ?? 0) as ActiveStateCode,
});

/**
 * For the administration pages of rooms, room types, their codes and upgrades, and excluded rate codes. Each change returns the
 * text of its notice. Forms that only choose a room use `RoomsService`.
 */
@Injectable({ providedIn: 'root' })
export class RoomTypesService {
  readonly #appServer = inject(AppServerService);
  readonly #filtered = inject(FilteredRoomsService);
  readonly #login = inject(LoginService);
  readonly #rooms = inject(RoomsService);

  /**
   * One reply holds both the free and the excluded codes. The loader below puts the excluded ones
   * here and returns the free ones as its rows, so one load fills two lists.
   */
  readonly #excluded = signal<RateCodeExclusion[]>([]);
  readonly #rateCodes = new LoadedList(() =>
    this.#appServer
      .getURL<{ newList?: RateCode[]; excluded?: RateCodeExclusion[] }>(
        `/rateCodes/getExclusions/?customerId=${this.#customerId}`,
      )
      .pipe(
        tap(({ excluded = [] }) => this.#excluded.set(excluded)),
        map(({ newList = [] }) => newList),
      ),
  );
  /**
   * 0 means that no room type has been requested yet.
   */
  readonly #codesOf = signal(0);
  readonly #upgradesOf = signal(0);
  /** The room types whose codes and upgrades are loaded. */
  readonly codesOf = this.#codesOf.asReadonly();
  readonly upgradesOf = this.#upgradesOf.asReadonly();

  /** The lists with their loading states, for `app-list-state`. */
  readonly lists = {
    rateCodesNew: this.#rateCodes,
    rateCodesExcluded: withRows(this.#rateCodes, this.#excluded),
    roomTypes: this.#list<RoomTypeRecord>(() => `/roomType/getRoomTypesByCustomer?customerId=${this.#customerId}`),
    roomTypesByCustomer: this.#list<RoomTypeRecord>(() => `/roomType/getRoomTypesByCustomer2/${this.#customerId}`),
    standardRoomTypes: this.#list<StandardRoomType>(() => '/roomType/getStandardRoomTypes/'),
    roomCodes: new LoadedList((typeId: number) =>
      this.#appServer
        .getURL<RoomTypeCode[]>(`/roomType/getRoomCodes/?customerId=${this.#customerId}`)
        .pipe(map((codes) => codes.filter(({ roomTypeId }) => Number(roomTypeId) === Number(typeId)))),
    ),
    upgrades: this.#list<RoomUpgradeOffer>(() => `/roomType/getRoomUpgrades/?typeId=${this.#upgradesOf()}`),
    loyalties: this.#list<LoyaltyType>(() => `/loyalty/getLoyaltyTypesByCustomer/${this.#customerId}`),
    customerRooms: this.#filtered.list,
    allRooms: this.#list<RoomRecord>(
      () => `/customerTablet/fetchAllCustomerRooms2/${this.#customerId}?alllabeldata=true`,
    ),
    labelsForCustomer: this.#list<Label>(
      () => `/management/getAllLabelsForCustomer?customerId=${this.#customerId}&skipSubLabels=1&moduleId=3`,
    ),
  };

  readonly allRooms = this.lists.allRooms.stream;
  readonly roomTypesByCustomer = this.lists.roomTypesByCustomer.stream;
  readonly labelsForCustomer = this.lists.labelsForCustomer.stream;
  /** Emits "true" when all rooms have been loaded or one was added, and "singleRoom" with the id when one room was loaded. */
  readonly roomsUpdated = new BehaviorSubject('false');
  /** The room that the form for a new room copies. */
  roomCopyData: Omit<RoomRecord, 'customerTabletid'> | null = null;

  constructor() {
    // Loading is checked at the time of the emission, so this sends "false" while a load runs and
    // "true" otherwise. New subscribers get the latest text immediately, as it is a
    // `BehaviorSubject`.
    this.allRooms.subscribe(() => this.roomsUpdated.next(String(!this.lists.allRooms.loading())));
    // The service lives as long as the app, so these values would otherwise still be there for the
    // next login.
    this.#login.sessionEnded.subscribe(() => {
      this.#excluded.set([]);
      this.roomCopyData = null;
    });
  }

  getRateCodeExclusions(): void {
    this.#rateCodes.load();
  }

  /**
   * The reply is the full list of exclusions and replaces the old one. The code itself is removed
   * from the free codes here, as the reply doesn't contain those.
   */
  addRateCodes({ rateId }: { rateId: number }): Observable<string> {
    return this.#change(
      this.#appServer.post<RateCodeExclusion[]>('/rateCodes/addExclusion/', this.#own({ rateId })),
      'Exclusion Added',
      (excluded) => {
        this.#rateCodes.set(this.#rateCodes.rows().filter(({ rateCodeId }) => rateCodeId !== rateId));
        this.#excluded.set(excluded);
      },
    );
  }

  /**
   * The reverse of `addRateCodes`: here the reply replaces the free codes, and the exclusion is
   * filtered out locally.
   */
  deleteRateCodes({ exclusionId }: { exclusionId: number }): Observable<string> {
    return this.#change(
      this.#appServer.update<RateCode[]>('/rateCodes/deleteExclusion/', this.#own({ exclusionId }), undefined),
      'Exclusion Removed',
      (codes) => {
        this.#excluded.update((all) => all.filter(({ rateCodeExclusionId }) => rateCodeExclusionId !== exclusionId));
        this.#rateCodes.set(codes);
      },
    );
  }

  getRoomTypes(): void {
    this.lists.roomTypes.load();
  }

  getRoomTypesByCustomer(): void {
    this.lists.roomTypesByCustomer.load();
  }

  getStandardRoomTypes(): void {
    this.lists.standardRoomTypes.load();
  }

  /**
   * Returns the new record in place of a notice. The reply is an array, of which the first element
   * counts. If it is empty, the result is undefined and `roomTypes` stays as it is, but
   * `RoomsService` still loads its types again.
   */
  addRoomType(type: SavedRoomType): Observable<RoomTypeRecord | undefined> {
    const { roomTypes } = this.lists;
    return this.#appServer.post<RoomTypeRecord[]>('/roomType/newRoomType/', this.#own(type)).pipe(
      map(([added]) => added),
      tap((added) => {
        if (added) roomTypes.set([...roomTypes.rows(), added]);
        this.#rooms.getRoomTypes();
      }),
    );
  }

  /**
   * Sends the version of the edited record along, unlike the updates here that pass undefined.
   * Afterwards both this service's list and the one in `RoomsService` are loaded again.
   */
  editRoomType(type: SavedRoomType): Observable<string> {
    return this.#change(
      this.#appServer.update('/roomType/editRoomType/', this.#own(type), versionOf(type)),
      'Room Type Edited',
      () => {
        this.getRoomTypes();
        this.#rooms.getRoomTypes();
      },
    );
  }

  /** Saves the base room of a type. The request that saves the type has no member for it. */
  saveBaseRoom(roomTypeId: number | undefined, customerTabletid: number | null): Observable<unknown> {
    return this.#appServer.update('/roomType/saveBaseRoom', this.#own({ roomTypeId, customerTabletid }), undefined);
  }

  getRoomCodes(typeId: number): void {
    // Going from type 5 to 6 empties the list, so that codes of type 5 neither appear under 6 nor
    // count as duplicates there. Loading the same type again keeps the rows in the meantime.
    if (typeId !== this.#codesOf()) this.lists.roomCodes.clear();
    this.#codesOf.set(typeId);
    this.lists.roomCodes.load(typeId);
  }

  /** Adds a code. A duplicate within the loaded room type is refused here, and one of another type by the server. */
  addRoomCode({ code, type }: { code: string; type: number }): Observable<string> {
    const { roomCodes } = this.lists;
    // Compares with the loaded rows only, so `getRoomCodes` must have run for this type. The
    // comparison is exact: "stu" passes if "STU" exists. The error is the plain text, not an
    // `Error` object, and nothing is sent.
    if (roomCodes.rows().some(({ roomTypeCode }) => roomTypeCode === code)) return throwError(() => codeInUse);
    return this.#change(
      this.#appServer.post<{ insertId: number }>('/roomType/newRoomCode/', this.#own({ code, type })),
      'Room Code Added',
      ({ insertId }) =>
        roomCodes.set([...roomCodes.rows(), { roomTypeCode: code, roomTypeCodeId: insertId, roomTypeId: type }]),
    );
  }

  /**
   * Both ids are converted to numbers before they are compared, so an id that arrives as text,
   * such as '3', still matches 3.
   */
  deleteRoomCode({ codeId }: { codeId: number }): Observable<string> {
    const { roomCodes } = this.lists;
    return this.#change(
      this.#appServer.update('/roomType/removeRoomCode/', { codeId }, undefined),
      'Room Code Removed',
      () => roomCodes.set(roomCodes.rows().filter(({ roomTypeCodeId }) => Number(roomTypeCodeId) !== Number(codeId))),
    );
  }

  getLoyaltyTypesByCustomer(): void {
    this.lists.loyalties.load();
  }

  getRoomUpgrades(typeId: number): void {
    if (typeId !== this.#upgradesOf()) this.lists.upgrades.clear();
    // Must be set before `load`, because the path of the request reads this signal. In the reverse
    // order, the upgrades of the previous type would be requested.
    this.#upgradesOf.set(typeId);
    this.lists.upgrades.load();
  }

  addRoomUpgrade(upgrade: {
    fromId: number;
    toId: number;
    rate: number | null;
    defaultSelection?: unknown;
    loyaltyId?: number | '0' | null;
  }): Observable<string> {
    // The row isn't built here from the data sent; the list is requested again.
    return this.#change(this.#appServer.post('/roomType/newRoomUpgrade/', upgrade), 'Room Upgrade Added', () =>
      this.lists.upgrades.retry(),
    );
  }

  updateRoomUpgrade(upgrade: { linkId: number; rate: number | null }): Observable<string> {
    return this.#change(
      this.#appServer.update('/roomType/updateRoomUpgrade/', upgrade, undefined),
      'Room Upgrade Updated',
    );
  }

  /**
   * The `upgradeId` is the `lnkRoomTypeId` of a row, not the id of a room type.
   */
  removeRoomUpgrade({ upgradeId }: { upgradeId: number }): Observable<string> {
    const { upgrades } = this.lists;
    return this.#change(
      this.#appServer.update('/roomType/removeRoomUpgrade/', { upgradeId }, undefined),
      'Room Upgrade Removed',
      () => upgrades.set(upgrades.rows().filter(({ lnkRoomTypeId }) => Number(lnkRoomTypeId) !== Number(upgradeId))),
    );
  }

  getFilterRooms(): void {
    this.#filtered.getFilterRooms();
  }

  /** Without an id, it loads all rooms into `allRooms`. With an id, it returns that room, or undefined if there is none. */
  getCustomerRooms(): void;
  getCustomerRooms(roomId: number): Observable<RoomRecord | undefined>;
  getCustomerRooms(roomId?: number): Observable<RoomRecord | undefined> | void {
    // An id of 0 counts as no id and loads all rooms.
    if (!roomId) return this.lists.allRooms.load();
    // The single room is returned without being put into `allRooms`. For id 12, `roomsUpdated`
    // emits "singleRoom12" before the caller gets the room. The reply is searched for the id, so a
    // reply without that room gives undefined.
    return this.#appServer
      .getURL<RoomRecord[]>(`/customerTablet/fetchAllCustomerRooms2/${this.#customerId}?roomId=${roomId}`)
      .pipe(
        tap(() => this.roomsUpdated.next(`singleRoom${roomId}`)),
        map((rooms) => rooms.find(({ customerTabletid }) => Number(customerTabletid) === Number(roomId))),
      );
  }

  addRoom(room: SavedRoom): Observable<{ notice: string; room: RoomRecord }> {
    // A missing or empty status is sent as '0', which agrees with the 0 that `listed` puts into
    // the row.
    const sent = this.#own({ ...room, TabletStatus: room.TabletStatus || '0' });
    return sendNow(
      this.#appServer.post<{ insertId: number }>('/customerTablet/addRoom/', sent).pipe(
        map(({ insertId }) => ({ notice: 'Room added', room: listed(room, insertId) })),
        tap((added) => {
          // The row is added before `roomsUpdated` emits, so listeners that read the list then
          // already find the new room.
          this.lists.customerRooms.set([...this.lists.customerRooms.rows(), added.room]);
          this.roomsUpdated.next('true');
          // The select fields for rooms use the list in `RoomsService`, which doesn't get the new
          // row from here.
          this.#rooms.callRoomApi();
        }),
      ),
    );
  }

  /**
   * Replaces the row in its place, so the order of the list stays the same. The ids are compared
   * strictly, without conversion. If the room isn't in the filtered list, its rows stay as they
   * are.
   */
  editRoom(room: SavedRoom): Observable<string> {
    const { customerRooms } = this.lists;
    return this.#change(
      this.#appServer.update('/customerTablet/updateRoom/', this.#own(room), versionOf(room)),
      'Room Edited',
      () =>
        customerRooms.set(
          customerRooms
            .rows()
            .map((listedRoom) =>
              listedRoom.customerTabletid === room.customerTabletid
                ? listed(room, listedRoom.customerTabletid)
                : listedRoom,
            ),
        ),
    );
  }

  getRoomHistory(roomId: number): Observable<JourneyEntry[]> {
    return this.#appServer.query('/customerTablet/roomHistory', this.#own({ customerTabletId: roomId }));
  }

  getRoomTasks(roomId: number): Observable<TaskGroup[]> {
    return this.#appServer.query('/tasks/get', this.#own({ customertabletId: roomId, roomArchivedTask: true }));
  }

  getRoomSharingCutomerInfo(roomId: number): Observable<RoomSharingInfo> {
    return this.#appServer.query('/customerTablet/getRoomSharingInfo', this.#own({ customerTabletId: roomId }));
  }

  getLabelsForCustomer(): void {
    this.lists.labelsForCustomer.load();
  }

  /**
   * Read anew for each request, so that after another login the requests carry the new customer.
   */
  get #customerId() {
    return this.#login.user.customerId;
  }

  /**
   * The customer comes last and replaces a `customerId` that the body may already have, for
   * example from a copied record.
   */
  #own(body: object): object {
    return { ...body, customerId: this.#customerId };
  }

  /**
   * Takes a function, because the path must be built at each load. A fixed text would be built
   * while the service is created, and the path for upgrades would keep the type id 0.
   */
  #list<T>(path: () => string): LoadedList<T> {
    return new LoadedList(() => this.#appServer.getURL<T[]>(path()));
  }

  /**
   * The callback gets the server's reply first, and then the reply is replaced by the notice. If
   * the request fails, neither step runs: the lists stay unchanged and the caller gets the error.
   * Without a callback, `tap` just passes the reply on.
   */
  #change<Reply>(request: Observable<Reply>, notice: string, apply?: (reply: Reply) => void): Observable<string> {
    return sendNow(
      request.pipe(
        tap(apply),
        map(() => notice),
      ),
    );
  }
}
