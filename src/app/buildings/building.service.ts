import { computed, inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, map, type Observable, of, switchMap, tap, throwError } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList, withRows } from '../core/requests/loaded-list';
import { Gone, injectOnNewest } from '../core/requests/newest';
import { LoginService } from '../core/session/login.service';
import { LabelAdminService } from '../labels/label-admin.service';
import type { BuildingRoom, Label } from '../labels/label.model';
import type { RoomSharingInfo } from '../rooms/room.model';
import type { BuildingRecord, BuildingSearchFilter } from './building.model';

/** Requests for the customer's buildings, their rooms, and sharing rooms with other customers. */
@Injectable({ providedIn: 'root' })
export class BuildingService {
  readonly #appServer = inject(AppServerService);
  readonly #labelAdmin = inject(LabelAdminService);
  readonly #login = inject(LoginService);
  readonly #onNewest = injectOnNewest();

  /** The label whose values are the buildings. Empty until it has been loaded, or if the customer has none. */
  readonly _buildingLabel = new BehaviorSubject<Partial<Label>>({});
  readonly #label = toSignal(this._buildingLabel, { requireSync: true });
  /** The loading state of the building label. */
  readonly labelRequest = new LoadedList(() =>
    this.#appServer
      .getURL<Partial<Label>>(`/tagging/getBuildingTag?customerId=${this.#login.user.customerId}&getAdditionalInfo=1`)
      .pipe(
        tap((label) => label.tagId && this._buildingLabel.next(label)),
        map((label) => [label]),
      ),
  );
  /** True if the customer has no building label, and so can't have buildings. */
  readonly lacksLabel = computed(() => {
    const { loading, failure } = this.labelRequest;
    return !loading() && !failure() && !this.#label().tagId;
  });
  /** The list of countries. `refreshBuildingInfo` loads it. */
  readonly countries = withRows(this.#labelAdmin.metaList, () => this.#labelAdmin.meta.countries ?? []);
  /** The results of the last search. */
  readonly found = new LoadedList((filter: BuildingSearchFilter) => this.#search(filter));
  readonly buildingList = this.found.stream;
  /** The buildings for select fields. All fields of a form share one request. */
  readonly choosable = new LoadedList(() => this.allBuildings());

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.getBuildingLabel());
    this.#login.sessionEnded.subscribe(() => this._buildingLabel.next({}));
    if (this.#login.user.userId) this.getBuildingLabel();
  }

  /** The building label. Templates that read it are updated when it changes. */
  get buildingLabel(): Partial<Label> {
    return this.#label();
  }

  getBuildingLabel(): void {
    this.labelRequest.load();
  }

  searchBuildings(filter: BuildingSearchFilter): void {
    this.found.load(filter);
  }

  /** Requests the active buildings and those that are only for options. */
  allBuildings(): Observable<BuildingRecord[]> {
    return this.#search({ active: [1, 2] });
  }

  /** Requests certain buildings, even inactive ones, because records may still refer to them. */
  getBuildings(buildings: number[]): Observable<BuildingRecord[]> {
    return this.#search({ buildings });
  }

  /** Loads the label settings that a building's form needs, unless they are already loaded. */
  refreshBuildingInfo(): void {
    this.#labelAdmin.getLabelMeta();
    this.#labelAdmin.getLabelGroups();
  }

  /** Requests a building. It is the first entry of the reply. */
  updateBuildingInfo(tagValueId: number): Observable<BuildingRecord[]> {
    return this.#appServer.query('/tagging/getLabelValues', { tagValueIds: [tagValueId] });
  }

  saveBuilding(building: Partial<BuildingRecord>): Observable<BuildingRecord[]> {
    const { discounttemplateId } = building;
    // A quick user may save before the building label has been loaded.
    const label = this.buildingLabel.tagId ? of([this.buildingLabel]) : this.labelRequest.newest();
    return label.pipe(
      switchMap(([{ tagId } = {}]) =>
        tagId
          ? this.#labelAdmin.saveValues({ tagId, isbuilding: 1, discounttemplateId, values: [building] })
          : throwError(() => 'Building Label Not Defined'),
      ),
    );
  }

  getBuildingRooms(tagValueId: number): Observable<BuildingRoom[]> {
    return this.#labelAdmin.getBuildingRooms(tagValueId);
  }

  setBuildingBaseRoom(fields: { tagValueId: number; customertabletId: number | null }): Observable<BuildingRoom[]> {
    return this.#labelAdmin.setBuildingBaseRoom(fields);
  }

  /**
   * Sets or clears the room that the booking widget shows first for its building. If a colleague has chosen another room
   * meanwhile, clearing changes nothing. Emits the building's rooms.
   */
  setWidgetDefault({ customertabletId, valuelist }: BuildingRoom, isDefault: boolean): Observable<BuildingRoom[]> {
    return this.#onNewest(this.getBuildingRooms(valuelist), (rooms) => {
      const room = rooms.find((room) => room.customertabletId === customertabletId);
      if (!room) return throwError(() => new Gone());
      if (!isDefault && room.baseroom !== customertabletId) return of(rooms);
      const chosen = isDefault ? customertabletId : null;
      return this.setBuildingBaseRoom({ ...room, tagValueId: valuelist, customertabletId: chosen });
    });
  }

  getSharingCustomerInfo(customerTabletId: number): Observable<RoomSharingInfo> {
    const { customerId } = this.#login.user;
    return this.#appServer.query('/customerTablet/getRoomSharingInfo', { customerTabletId, customerId });
  }

  updateRoomSharing(
    shareWithCustomer: number[],
    customerTabletid: number,
    version: number | undefined,
  ): Observable<unknown> {
    const { customerId } = this.#login.user;
    return this.#appServer.updateBeside(
      '/customerTablet/updateRoomSharing',
      {
        shareWithCustomer,
        customerTabletid,
        customerId,
      },
      version,
    );
  }

  #search(filter: BuildingSearchFilter): Observable<BuildingRecord[]> {
    const { customerId } = this.#login.user;
    return this.#appServer.query('/buildings/searchBuildings', { ...filter, customerId, skipLabels: true });
  }
}
