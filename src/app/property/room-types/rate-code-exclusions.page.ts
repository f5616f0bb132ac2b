/*
 * Lists the rate codes that are excluded and lets the user delete or add exclusions. The
 * constructor asks `RoomTypesService` for them, and the template draws the service's list
 * directly, so the page keeps no copy of its own. Deleting goes through a confirmation, then the
 * service, and ends in a notice. Adding is left to `rate-code-form`.
 */
import { Component, inject } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';

import { NoticeService } from '../../core/notices/notice.service';
import { RoomTypesService } from '../../rooms/room-types.service';
import type { RateCodeExclusion } from '../../rooms/room.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { FieldHintPipe } from '../../shared/fields/field-hint.pipe';
import { TakesFocusDirective } from '../../shared/fields/takes-focus.directive';
import { listParts } from '../../shared/lists/list-parts';
import { PageComponent } from '../../shared/page/page.component';
import { RateCodeFormComponent } from './rate-code-form.component';

/**
 * The form is inside `matExpansionPanelContent`, so it is created only when the panel is first
 * opened. The count in the heading is `undefined` instead of 0 for an empty list.
 */
@Component({
  selector: 'app-rooms-rate-code',
  imports: [FieldHintPipe, listParts, MatExpansionModule, PageComponent, RateCodeFormComponent, TakesFocusDirective],
  template: `
    <app-page heading="Rate Exclusions" [count]="excluded.rows().length || undefined" [loading]="excluded.loading()">
      <p class="field-hint">{{ 'storedOnly' | fieldHint }}</p>
      <div class="panels">
        <mat-expansion-panel appTakesFocus>
          <mat-expansion-panel-header>
            <mat-panel-title>Add Rate Code Exclusions</mat-panel-title>
          </mat-expansion-panel-header>
          <ng-template matExpansionPanelContent><rate-code-form /></ng-template>
        </mat-expansion-panel>
      </div>
      <h2>Edit Rate Code Exclusions</h2>
      <app-list-state what="exclusions" icon="block" [list]="excluded">
        <app-table>
          <thead>
            <tr>
              <th>Rate Code</th>
              <th class="row-actions"><span class="cdk-visually-hidden">Delete</span></th>
            </tr>
          </thead>
          <tbody>
            @for (exclusion of excluded.rows(); track exclusion.rateCodeExclusionId) {
              <tr>
                <td>{{ exclusion.rateCode }}</td>
                <td class="row-actions">
                  <button matButton class="warn" type="button" (click)="remove(exclusion)">Delete</button>
                </td>
              </tr>
            }
          </tbody>
        </app-table>
      </app-list-state>
    </app-page>
  `,
  styleUrl: './below-add.scss',
})
export class RateCodeExclusionsComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #rooms = inject(RoomTypesService);
  /**
   * The state of this list also drives the loading display of the page. The rows must have a
   * unique `rateCodeExclusionId`, by which the template tracks them.
   */
  protected readonly excluded = this.#rooms.lists.rateCodesExcluded;

  constructor() {
    this.#rooms.getRateCodeExclusions();
  }

  /**
   * The id is renamed because the service expects it as `exclusionId`. The rate code is needed
   * only for the question.
   */
  protected async remove({ rateCodeExclusionId: exclusionId, rateCode }: RateCodeExclusion): Promise<void> {
    // Anything but a truthy answer ends here, before a request is made.
    if (!(await this.#dialogs.confirm({ message: `Delete the exclusion of "${rateCode}"?` }))) return;
    // No row is removed here. The table changes only when the service's list does.
    this.#rooms.deleteRateCodes({ exclusionId }).subscribe(this.#notices.outcome());
  }
}
