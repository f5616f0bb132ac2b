/*
 * Shows the journey entries of one room and loads them again whenever something may have changed
 * them. The first load starts in `ngOnInit`. Later ones follow an added or edited entry in the
 * template, an announcement from `JourneyActionsService`, or a call from the page. All of them go
 * through `reload`, which fills `#entries`, and the template draws the part that `roomHistory`
 * shows.
 */
import { Component, inject, input, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { JourneyActionsService } from '../../journey-item/journey-actions.service';
import { entryKey } from '../../journey-item/journey-entry';
import { JourneyItemComponent } from '../../journey-item/journey-item.component';
import { JourneyToolsComponent } from '../../journey-item/journey-tools.component';
import { RoomTypesService } from '../../rooms/room-types.service';
import { ListEndComponent } from '../../shared/lists/list-end.component';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { ListView } from '../../shared/lists/list-view';

/** Shows a room's notes and messages, with buttons to add more. */
@Component({
  selector: 'app-room-history',
  imports: [JourneyItemComponent, JourneyToolsComponent, ListEndComponent, ListStateComponent],
  template: `
    <app-journey-tools [roomId]="roomId()" (added)="reload()" />
    <app-list-state what="events" icon="timeline" emptyHeading="No notes or messages yet" [list]="roomHistory">
      @for (entry of roomHistory.shown(); track entryKey(entry)) {
        <app-journey-item [journey]="entry" (editNoteEvent)="reload()" />
      }
      @if (roomHistory.shown().length < roomHistory.rows().length) {
        <app-list-end [drawn]="roomHistory.shown().length" (reached)="roomHistory.drawMore()" />
      }
    </app-list-state>
  `,
  styles: `
    app-list-state {
      gap: 0.5rem;
    }
  `,
})
export class RoomHistoryComponent implements OnInit {
  readonly #rooms = inject(RoomTypesService);

  readonly roomId = input.required<number>();

  /**
   * The requested id is copied into each entry, because an `app-journey-item` gets nothing but the
   * entry and could not tell the room otherwise.
   */
  readonly #entries = new LoadedList((customerTabletId: number) =>
    this.#rooms
      .getRoomHistory(customerTabletId)
      .pipe(map((entries) => entries.map((entry) => ({ ...entry, customerTabletId })))),
  );
  /**
   * If 5 of 12 rows are shown, 5 < 12 holds and the template adds `app-list-end`, which calls
   * `drawMore` when it is reached.
   */
  protected readonly roomHistory = new ListView(this.#entries, { atOnce: 5 });
  protected readonly entryKey = entryKey;

  constructor() {
    // `takeUntilDestroyed` without an argument works only in an injection context, so this belongs
    // in the constructor.
    inject(JourneyActionsService)
      .written.pipe(takeUntilDestroyed())
      .subscribe(() => this.reload());
  }

  /**
   * A required input can't be read in the constructor yet. This runs once, so a later change of
   * `roomId` doesn't load anything by itself.
   */
  ngOnInit(): void {
    this.reload();
  }

  reload(): void {
    this.#entries.load(this.roomId());
  }
}
