/*
 * Shows the dining rooms in expandable panels, with a panel above them for a new one. The forms
 * inside change the service's list, and the page follows it without handling events. Panels are
 * tracked by id, so replacing a row's record after an edit keeps its panel.
 */
import { Component, inject } from '@angular/core';

import { FieldHintPipe } from '../../shared/fields/field-hint.pipe';
import { EditPanelComponent } from '../../shared/lists/edit-panel.component';
import { PanelListPageComponent } from '../../shared/lists/panel-list-page.component';
import { DiningRoomFormComponent } from './dining-room-form.component';
import { DiningRoomsService } from './dining-rooms.service';

@Component({
  selector: 'app-dining-rooms',
  imports: [EditPanelComponent, DiningRoomFormComponent, FieldHintPipe, PanelListPageComponent],
  template: `
    <app-panel-list-page
      heading="Dining Rooms"
      listHeading="Edit Dining Rooms"
      what="dining rooms"
      icon="restaurant"
      emptyText="Add your restaurants and bars. Guests see them in the guest app."
      [list]="service.rooms"
    >
      <p aboveList class="field-hint">{{ 'guestApp' | fieldHint }}</p>
      <app-edit-panel adds aboveList heading="Add New Dining Room"
        ><ng-template><dining-room-form /></ng-template
      ></app-edit-panel>
      <div class="panels">
        @for (room of service.rooms.rows(); track room.diningRoomId) {
          <app-edit-panel untitled="Edit Me" [heading]="room.diningRoomName" [detail]="room.diningRoomDescription">
            <ng-template><dining-room-form [room]="room" /></ng-template>
          </app-edit-panel>
        }
      </div>
    </app-panel-list-page>
  `,
})
export class DiningRoomsComponent {
  protected readonly service = inject(DiningRoomsService);

  constructor() {
    // Requests the rooms if the service holds no rows yet. On a later visit the page shows the
    // rows already there, without a new request.
    this.service.getDiningRooms();
  }
}
