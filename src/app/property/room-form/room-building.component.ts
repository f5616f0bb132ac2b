/*
 * Feeds the shared picker with the buildings of one label. The template passes the component
 * itself to app-picker, which works with the list, choiceOf and offers defined here and with the
 * choice kept by the base class.
 */
import { Component, computed, inject } from '@angular/core';

import type { BuildingRecord } from '../../buildings/building.model';
import { withRows } from '../../core/requests/loaded-list';
import type { Label } from '../../labels/label.model';
import { RoomTypesService } from '../../rooms/room-types.service';
import { byText } from '../../shared/lists/by-text';
import { Picker } from '../../shared/pickers/picker';
import { PickerComponent } from '../../shared/pickers/picker.component';

/**
 * Chooses the building of a room from the values of the label `tag`. An inactive building is offered only if it is the current
 * one.
 */
@Component({
  selector: 'app-room-building',
  imports: [PickerComponent],
  template: `
    <app-picker
      offersAll
      noneText="--"
      icon="apartment"
      [picker]="this"
      [link]="'/main/administration/buildings/' + row()?.tagvalueId"
    />
  `,
})
export class RoomBuildingComponent extends Picker<BuildingRecord, Label> {
  /**
   * Combines the list of labels with rows taken from the tag. Without a tag the rows are empty.
   * toSorted returns a new array, so the order in the label itself stays as it is.
   */
  readonly list = withRows(
    inject(RoomTypesService).lists.labelsForCustomer,
    computed(() => (this.tag()?.values ?? []).toSorted(byText(({ valuename }) => valuename))),
  );

  protected choiceOf({ tagvalueId, valuename }: BuildingRecord) {
    return { id: tagvalueId, text: valuename ?? '' };
  }

  protected override offers({ active }: BuildingRecord): boolean {
    // A missing or null status counts as inactive, since neither converts to a number above 0.
    return Number(active) > 0;
  }
}
