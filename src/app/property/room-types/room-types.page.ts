/*
 * Offers one expansion panel that adds a room type and, below it, an accordion with a panel for
 * each stored one. Heading count, loading state, list state and accordion all read the same
 * `types` list, so they change together when its rows do. The forms sit in
 * `matExpansionPanelContent` templates, which Angular Material renders lazily, so a form is
 * created only once its panel is opened.
 */
import { Component, inject } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';

import { RoomTypesService } from '../../rooms/room-types.service';
import { injectRoomWord } from '../../rooms/room-word';
import { TakesFocusDirective } from '../../shared/fields/takes-focus.directive';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { PageComponent } from '../../shared/page/page.component';
import { RoomTypeFormComponent } from './room-type-form.component';

@Component({
  selector: 'app-rooms-types',
  imports: [ListStateComponent, MatExpansionModule, PageComponent, RoomTypeFormComponent, TakesFocusDirective],
  template: `
    <app-page [heading]="word() + ' Types'" [count]="types.rows().length || undefined" [loading]="types.loading()">
      <div class="panels">
        <mat-expansion-panel appTakesFocus>
          <mat-expansion-panel-header>
            <mat-panel-title>Add {{ word() }} Type</mat-panel-title>
          </mat-expansion-panel-header>
          <ng-template matExpansionPanelContent><room-type-from /></ng-template>
        </mat-expansion-panel>
      </div>
      <h2>Edit {{ word() }} Type</h2>
      <app-list-state icon="bed" [list]="types" [what]="word().toLowerCase() + ' types'">
        <mat-accordion class="panels" displayMode="flat">
          @for (type of types.rows(); track type.roomTypeId) {
            <mat-expansion-panel>
              <mat-expansion-panel-header>
                <mat-panel-title>{{ type.roomTypeName }}</mat-panel-title>
                <mat-panel-description>{{ type.roomTypeDescription }}</mat-panel-description>
              </mat-expansion-panel-header>
              <ng-template matExpansionPanelContent><room-type-from [room]="type" /></ng-template>
            </mat-expansion-panel>
          }
        </mat-accordion>
      </app-list-state>
    </app-page>
  `,
  styleUrl: './below-add.scss',
})
export class RoomTypesComponent {
  protected readonly word = injectRoomWord();
  /**
   * The list belongs to the service, and the upgrade form picks its target types from the same
   * `lists.roomTypes`. While it has no rows, the template passes undefined instead of 0 as the
   * page's count.
   */
  protected readonly types = inject(RoomTypesService).lists.roomTypes;

  constructor() {
    // Nothing else in this class requests the rows.
    this.types.load();
  }
}
