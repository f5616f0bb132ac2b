/*
 * Loads the rooms of the given building and turns them into sorted rows with their lease dates,
 * which the list view then filters and shows in portions. Ticking a room's checkbox sends the new
 * widget default at once. The rooms in the answer replace the loaded ones, and the rows follow
 * from them by themselves. If the request fails, the checkbox is turned back and the failure is
 * shown.
 */
import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatExpansionModule } from '@angular/material/expansion';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { BuildingService } from '../../buildings/building.service';
import { ConfigService } from '../../core/config.service';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import type { BuildingRoom } from '../../labels/label.model';
import { injectRoomWord } from '../../rooms/room-word';
import { byText } from '../../shared/lists/by-text';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { leaseDates } from './lease-dates';
import { RoomSharingComponent } from './room-sharing.component';

/** Lists the rooms of a building. Changes are saved immediately. */
@Component({
  selector: 'app-building-rooms',
  imports: [listParts, MatCheckbox, MatExpansionModule, MatSlideToggle, RoomSharingComponent],
  template: `
    <mat-expansion-panel>
      <mat-expansion-panel-header>
        <mat-panel-title>{{ word() }}s {{ list.failure() ? '' : '(' + list.rows().length + ')' }}</mat-panel-title>
      </mat-expansion-panel-header>
      <ng-template matExpansionPanelContent>
        <mat-slide-toggle [checked]="list.filter.onlyActive()" (change)="list.filter.onlyActive.set($event.checked)">
          Only Active
        </mat-slide-toggle>
        <app-list-state icon="meeting_room" [list]="list" [what]="word().toLowerCase() + 's'">
          <app-table [list]="list">
            <thead>
              <tr>
                <th>{{ word() }}</th>
                <th>Lease Start Date</th>
                <th>Lease End Date</th>
                @if (isSharing()) {
                  <th><span class="cdk-visually-hidden">Sharing</span></th>
                }
                <th><span class="cdk-visually-hidden">Booking widget</span></th>
              </tr>
            </thead>
            <tbody>
              @for (row of list.shown(); track row.room.customertabletId) {
                @let room = row.room;
                <tr [class.faded]="!room.TabletStatus">
                  <td>
                    <a [routerLink]="['/main/administration/room', room.customertabletId]">
                      {{ room.LocationNumber }}{{ room.roomTypeName ? ' (' + room.roomTypeName + ')' : '' }}
                    </a>
                    @if (!room.TabletStatus) {
                      <span class="badge">Inactive</span>
                    }
                  </td>
                  <td [class.named]="row.start">{{ row.start | shownDate: 'longDay' }}</td>
                  <td [class.named]="row.end">{{ row.end | shownDate: 'longDay' }}</td>
                  @if (isSharing()) {
                    <td><app-room-sharing [roomId]="room.customertabletId" /></td>
                  }
                  <td>
                    <mat-checkbox
                      #box
                      [checked]="room.customertabletId === room.baseroom"
                      (change)="setBaseRoom(room, box)"
                    >
                      Widget Default
                    </mat-checkbox>
                  </td>
                </tr>
              }
            </tbody>
          </app-table>
        </app-list-state>
      </ng-template>
    </mat-expansion-panel>
  `,
  styles: `
    mat-slide-toggle {
      margin-block: 0.25rem 0.75rem;
    }
    a {
      font-weight: 600;
      text-decoration: none;

      &:hover {
        text-decoration: underline;
      }
    }
    .faded a {
      margin-right: 0.5rem;
      color: inherit;
    }
  `,
})
export class BuildingRoomsComponent {
  readonly #config = inject(ConfigService);
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BuildingService);

  readonly buildingId = input.required<number>();

  protected readonly word = injectRoomWord('Unit');
  protected readonly isSharing = computed(() => this.#config.isOn('ROOM_SHARING'));
  /**
   * Holds the rooms as the service returned them. Both the load for a building and the answer to a
   * changed widget default end up here, so the rows have a single source.
   */
  readonly #rooms = new LoadedList((id: number) => this.#service.getBuildingRooms(id));
  /**
   * toSorted returns a new array, which leaves the loaded rooms in their own order; sorting in
   * place would change the list that the signal holds. A room with a lease becomes a row such as {
   * room, start: '2030-01-03', end: '2030-12-31' }. Without lease values, start and end are
   * undefined and their cells are not marked as named.
   */
  readonly #rows = computed(() =>
    this.#rooms
      .rows()
      .toSorted(byText(({ LocationNumber }) => LocationNumber))
      .map((room) => ({ room, ...leaseDates(room) })),
  );
  protected readonly list = new ListView(withRows(this.#rooms, this.#rows), {
    filter: { onlyActive: false },
    // With the filter on, a status of 1 or '1' stays, while 0, null or a missing status drops out.
    // With the filter off, all rooms fit, and the template marks those without a status as
    // inactive.
    fits: ({ room }, { onlyActive }) => !onlyActive || Number(room.TabletStatus) === 1,
    // Each row sends a request for its sharing settings, so only 25 rows are shown at once.
    atOnce: 25,
  });

  constructor() {
    // Runs again when the parent passes another building. The input is required and has no value
    // yet while the constructor runs, so it has to be read in an effect.
    effect(() => {
      // Empties the list first, so the rooms of the previous building do not stay visible under
      // the new one while its own are loading. Untracked, because signals read while clearing
      // should not restart the effect.
      untracked(() => this.#rooms.clear());
      this.#rooms.load(this.buildingId());
    });
  }

  /**
   * When the change event arrives, the checkbox already has its new state, so box.checked is the
   * wanted value and not the old one.
   */
  protected setBaseRoom(room: BuildingRoom, box: MatCheckbox): void {
    this.#service.setWidgetDefault(room, box.checked).subscribe({
      // The whole list is replaced, not just this room, because a tick depends on the baseroom
      // that each room carries. If rooms 11 and 12 both carry baseroom 12, the tick is on 12
      // alone.
      next: (rooms) => this.#rooms.set(rooms),
      error: (failure: unknown) => {
        // The room's data did not change, so the template binding would not reset the box by
        // itself. Calling toggle does not emit a change event, so this sends no second request.
        box.toggle();
        this.#notices.failed(failure);
      },
    });
  }
}
