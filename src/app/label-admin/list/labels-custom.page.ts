/*
 * Shows the customer's labels in cards by group. The board holds the list, its filter and the
 * moves, and this class adds the names of the value types from the service.
 */
import { Component, inject } from '@angular/core';
import { MatMenuModule } from '@angular/material/menu';

import { LabelAdminService } from '../../labels/label-admin.service';
import type { Label } from '../../labels/label.model';
import { listParts } from '../../shared/lists/list-parts';
import { orderParts } from '../../shared/lists/orderable';
import { MarkComponent } from '../../shared/page/mark.component';
import { LabelBoard } from './label-board';
import { LabelCardComponent } from './label-card.component';

/** The list of the customer's labels, by group. */
@Component({
  selector: 'app-labels-custom',
  imports: [LabelCardComponent, listParts, MarkComponent, MatMenuModule, orderParts],
  templateUrl: './labels-custom.page.html',
  styleUrl: './labels-custom.page.scss',
})
export class LabelsCustomComponent {
  readonly service = inject(LabelAdminService);
  /**
   * Must be created while the component is constructed, because the board injects its service.
   * Creating it also requests the metadata that `typeName` reads.
   */
  readonly board = new LabelBoard();

  /**
   * Gives undefined while the value types are not loaded, or if none has this id.
   */
  typeName({ tagValueTypeId }: Label): string | undefined {
    return this.service.meta.valueTypes?.find((type) => type.tagValueTypeId === tagValueTypeId)?.tagValueTypeName;
  }
}
