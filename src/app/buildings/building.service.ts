import { computed, inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, map, type Observable, of, switchMap, tap, throwError } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoadedList, withRows } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { Gone, injectOnNewest } from '../core/newest';
import { LabelAdminService } from '../labels/label-admin.service';
import type { BuildingRoom, Label } from '../labels/label.model';
import type { RoomSharingInfo } from '../rooms/room.model';
import type { BuildingRecord, BuildingSearchFilter } from './building.model';

/** The customer's buildings, their rooms, and the sharing of a room with other customers. */
@Injectable({ providedIn: 'root' })
export class BuildingService {
  readonly #appServer = inject(AppServerService);
  readonly #labelAdmin = inject(LabelAdminService);
  readonly #login = inject(LoginService);
  readonly #onNewest = injectOnNewest();

  /** The label whose values are the buildings; empty until it has come, and for a customer without one. */
  readonly _buildingLabel = new BehaviorSubject<Partial<Label>>({});
  readonly #label = toSignal(this._buildingLabel, { requireSync: true });
  /** Tells whether the label has come. */
  readonly labelRequest = new LoadedList(() =>
    this.#appServer
      .getURL<Partial<Label>>(`/tagging/getBuildingTag?customerId=${this.#login.user.customerId}&getAdditionalInfo=1`)
      .pipe(
        tap((label) => label.tagId && this._buildingLabel.next(label)),
        map((label) => [label]),
      ),
  );
  /** Without it there can be no buildings. */
  readonly lacksLabel = computed(() => {
    const { loading, failure } = this.labelRequest;
    return !loading() && !failure() && !this.#label().tagId;
  });
  /** They come with `refreshBuildingInfo`. */
  readonly countries = withRows(this.#labelAdmin.metaList, () => this.#labelAdmin.meta.countries ?? []);
  /** What the last search has found. */
  readonly found = new LoadedList((filter: BuildingSearchFilter) => this.#search(filter));
  readonly buildingList = this.found.stream;
  /** What the pickers choose from; those of one form share one request. */
  readonly choosable = new LoadedList(() => this.allBuildings());

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.getBuildingLabel());
    this.#login.sessionEnded.subscribe(() => this._buildingLabel.next({}));
    if (this.#login.user.userId) this.getBuildingLabel();
  }

  /** Reading it in a template follows its changes. */
  get buildingLabel(): Partial<Label> {
    return this.#label();
  }

  getBuildingLabel(): void {
    this.labelRequest.load();
  }

  searchBuildings(filter: BuildingSearchFilter): void {
    this.found.load(filter);
  }

  /** The active ones and those for options only. */
  allBuildings(): Observable<BuildingRecord[]> {
    return this.#search({ active: [1, 2] });
  }

  /** These, whatever has become of them: who no longer offers one still names it. */
  getBuildings(buildings: number[]): Observable<BuildingRecord[]> {
    return this.#search({ buildings });
  }

  /** Asks for what a building's form needs of the label administration, unless it is there. */
  refreshBuildingInfo(): void {
    this.#labelAdmin.getLabelMeta();
    this.#labelAdmin.getLabelGroups();
  }

  /** The first entry of the answer is the building. */
  updateBuildingInfo(tagValueId: number): Observable<BuildingRecord[]> {
    return this.#appServer.query('/tagging/getLabelValues', { tagValueIds: [tagValueId] });
  }

  saveBuilding(building: Partial<BuildingRecord>): Observable<BuildingRecord[]> {
    const { discounttemplateId } = building;
    // Whoever is quick saves before the label has come.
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
   * Makes the room the one that the booking widget opens its building with, or leaves the building without one, unless a
   * colleague has chosen another by now. Gives the building's rooms.
   */
  setWidgetDefault({ customertabletId, valuelist }: BuildingRoom, isDefault: boolean): Observable<BuildingRoom[]> {
    return this.#onNewest(this.getBuildingRooms(valuelist), (rooms) => {
      const room = rooms.find((one) => one.customertabletId === customertabletId);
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
