/*
 * Shows the rooms that match the stored filter and opens the form for a new or copied room. The
 * filter passes through the device's storage: the dialog writes it, and #load then requests the
 * rooms and reads it again to name the active parts. The search box works separately, on the room
 * numbers already loaded.
 */
import { ScrollingModule } from '@angular/cdk/scrolling';
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';

import { forget, readStored } from '../../core/stored-input/preferences';
import { RoomTypesService } from '../../rooms/room-types.service';
import { injectRoomWord } from '../../rooms/room-word';
import type { RoomFilter, RoomRecord } from '../../rooms/room.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { contains, ListView } from '../../shared/lists/list-view';
import { MarkComponent } from '../../shared/page/mark.component';
import { scaled } from '../../shared/page/text-scale';

const roomFilterDialog = lazyDialog(() => import('./room-filter.dialog'));

/** Lists the rooms that match the stored filter. */
@Component({
  selector: 'rooms-manage',
  imports: [listParts, MarkComponent, ScrollingModule],
  templateUrl: './rooms-manage.page.html',
  styleUrl: './rooms-manage.page.scss',
})
export class RoomsManageComponent {
  readonly #dialogs = injectDialogs();
  readonly #rooms = inject(RoomTypesService);
  readonly #router = inject(Router);
  readonly #filter = signal<RoomFilter>({});

  protected readonly word = injectRoomWord();
  protected readonly rowHeight = scaled(48);
  protected readonly list = new ListView(this.#rooms.lists.customerRooms, {
    filter: { search: '' },
    fits: ({ LocationNumber }, { search }) => contains(search, LocationNumber),
  });
  /**
   * Names the parts of the filter that are set. The status is tested by type because 0 stands for
   * inactive rooms and is a real choice: room number "12" with status 0 gives "number, status".
   * Empty lists have length 0 and are left out.
   */
  protected readonly filteredBy = computed(() => {
    const { roomNum, roomTypeId, TabletStatus, labels, buildingFilter } = this.#filter();
    const parts = {
      number: roomNum,
      type: roomTypeId,
      status: typeof TabletStatus === 'number',
      labels: labels?.length,
      building: buildingFilter?.length,
    };
    return Object.entries(parts)
      .flatMap(([name, isSet]) => (isSet ? name : []))
      .join(', ');
  });

  constructor() {
    void this.#load();
  }

  protected idOf(_index: number, { customerTabletid }: RoomRecord): number {
    return customerTabletid;
  }

  protected async openFilter(): Promise<void> {
    await this.#dialogs.open(roomFilterDialog);
    await this.#load();
  }

  protected async clearFilter(): Promise<void> {
    // The dialog keeps the buildings under a key of their own. If that key remained, the dialog
    // would show the old buildings again.
    await Promise.all([forget('roomfilter'), forget('buildingTree')]);
    await this.#load();
  }

  protected newroom(): void {
    this.#openForm(null);
  }

  /**
   * Takes the id out of the copy and passes it on as the original's id, from which the form loads
   * the source.
   */
  protected copyroom({ customerTabletid, ...room }: RoomRecord): void {
    this.#openForm({ ...room, LocationNumber: '', originalcustomertabletId: customerTabletid });
  }

  #openForm(start: RoomTypesService['roomCopyData']): void {
    // Has to be set before navigating, because the form reads it while it is created. For a new
    // room, null clears what an earlier copy left behind.
    this.#rooms.roomCopyData = start;
    void this.#router.navigateByUrl('/main/administration/rooms/manage/new');
  }

  async #load(): Promise<void> {
    this.#rooms.getFilterRooms();
    this.#filter.set((await readStored<RoomFilter>('roomfilter')) ?? {});
  }
}
