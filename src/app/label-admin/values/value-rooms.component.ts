/*
 * Shows the rooms that belong to a value and lets the user set one as the widget's default. A
 * change of `valueId` loads the rooms, and `sorted` presents them by `LocationNumber`. Ticking a
 * box sends the choice, and the rooms in the answer replace the loaded ones.
 */
import { Component, effect, inject, input } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatExpansionModule } from '@angular/material/expansion';
import { RouterLink } from '@angular/router';

import { BuildingService } from '../../buildings/building.service';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { TranslationService } from '../../core/translation.service';
import type { BuildingRoom } from '../../labels/label.model';
import { ListView } from '../../shared/lists/list-view';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';

/** The rooms with this value, and the choice of the room with which the booking widget opens. */
@Component({
  selector: 'app-value-rooms',
  imports: [RouterLink, LoadFailureComponent, MatCheckbox, MatExpansionModule],
  template: `
    <app-load-failure what="rooms" [lists]="[rooms]" />
    @if (sorted.rows().length; as count) {
      <mat-expansion-panel class="mat-elevation-z0">
        <mat-expansion-panel-header>
          <mat-panel-title>{{ words.items['roomAlt'] || 'Unit' }}s</mat-panel-title>
          <mat-panel-description>({{ count }})</mat-panel-description>
        </mat-expansion-panel-header>
        <ng-template matExpansionPanelContent>
          @for (room of sorted.rows(); track room.customertabletId) {
            <div>
              <a [routerLink]="['/main/administration/room', room.customertabletId]">
                {{ room.LocationNumber }} ({{ room.roomTypeName }})
              </a>
              <mat-checkbox #box [checked]="room.customertabletId === room.baseroom" (change)="setBaseRoom(room, box)">
                Widget Default
              </mat-checkbox>
            </div>
          }
        </ng-template>
      </mat-expansion-panel>
    }
  `,
  styleUrl: '../inner-panel.scss',
  styles: 'div { display: flex; align-items: center; justify-content: space-between; gap: 0.5rem; }',
})
export class ValueRoomsComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BuildingService);
  protected readonly words = inject(TranslationService);

  readonly valueId = input.required<number>();

  readonly rooms = new LoadedList((id: number) => this.#service.getBuildingRooms(id));
  readonly sorted = new ListView(this.rooms);

  constructor() {
    this.sorted.sortBy('LocationNumber');
    // The input has no value yet when the constructor runs, so it is read in an effect. The effect
    // also loads again when another value is chosen.
    effect(() => this.rooms.load(this.valueId()));
  }

  setBaseRoom(room: BuildingRoom, box: MatCheckbox): void {
    // The box has already changed when its event arrives, so `checked` is the state that the user
    // wants.
    this.#service.setWidgetDefault(room, box.checked).subscribe({
      // The whole list is replaced, because each room carries its own `baseroom`, and a box is
      // ticked when that equals the room's id. If the rooms come back with `baseroom` 7, only room
      // 7 is ticked, and the previous default loses its tick.
      next: (rooms) => this.rooms.set(rooms),
      error: (failure: unknown) => {
        // The rooms haven't changed after a failure, so the binding wouldn't reset the box.
        // `toggle` puts it back, and it emits no change event that would send another request.
        box.toggle();
        this.#notices.failed(failure);
      },
    });
  }
}
