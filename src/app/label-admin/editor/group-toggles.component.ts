/*
 * Shows the label groups as chips and keeps the chosen group's id, or null, in a form control of
 * the parent. A click on a chip changes only this control and sends no request. A move goes to
 * Ordering, which saves the new order through orderGroup, independently of the label's form.
 */
import { Component, inject, input } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { MatIcon } from '@angular/material/icon';
import { tap } from 'rxjs';

import { versionOf } from '../../core/requests/version.model';
import { LabelAdminService } from '../../labels/label-admin.service';
import type { LabelGroup } from '../../labels/label.model';
import { controlValue } from '../../shared/fields/field';
import { orderParts } from '../../shared/lists/orderable';
import { Ordering } from '../../shared/lists/ordering';
import { NewGroupComponent } from '../new-group.component';

/**
 * Chooses the group of a label. Groups can also be created and reordered here. The content of this element appears beside "New
 * Group".
 */
@Component({
  selector: 'app-group-toggles',
  imports: [MatIcon, NewGroupComponent, orderParts],
  template: `
    <div class="chips" orientation="mixed" [appOrderable]="groups.rows()" (moved)="groups.move($event)">
      @for (group of groups.rows(); track group.tagGroupId) {
        @let isChosen = group.tagGroupId === chosen();
        <span class="chip" [class.chosen]="isChosen" [appOrderRow]="group">
          <button [appOrderHandle]="group.tagGroupName">
            <mat-icon svgIcon="drag_indicator" aria-hidden="true" />
          </button>
          <button type="button" class="toggle" [attr.aria-pressed]="isChosen" (click)="toggle(group)">
            {{ group.tagGroupName }}
          </button>
        </span>
      }
    </div>
    <div class="field-row"><app-new-group /><ng-content /></div>
  `,
  styles: `
    @use '../chips';

    .order-handle {
      align-items: center;
    }
    .toggle {
      padding: 0.3125rem 0.75rem 0.3125rem 0.125rem;
      border: 0;
      color: inherit;
      background: none;
      font: inherit;
      cursor: pointer;
    }
    .chosen {
      border-color: var(--mat-sys-primary);
      color: var(--mat-sys-on-primary);
      background: var(--mat-sys-primary);

      .order-handle:not(:hover) {
        color: inherit;
      }
    }
  `,
})
export class GroupTogglesComponent {
  readonly #service = inject(LabelAdminService);

  readonly control = input.required<FormControl<number | null>>();

  readonly chosen = controlValue(this.control);
  readonly groups = new Ordering<LabelGroup>(this.#service.groupList, {
    id: 'tagGroupId',
    // The request is returned to Ordering without being subscribed to here.
    save: (groups) => this.orderGroup(groups),
  });

  /** Chooses a group. A second click on it removes the label from the group. */
  toggle({ tagGroupId }: LabelGroup): void {
    // Angular doesn't mark a control as dirty when code sets its value, so the click has to do it
    // for the choice to count as a change by the user.
    this.control().markAsDirty();
    // With group 5 chosen, a click on 5 sets null and a click on 7 sets 7.
    this.control().setValue(tagGroupId === this.chosen() ? null : tagGroupId);
  }

  /**
   * The groups must arrive in their new order, since the same array is sent and then stored. The
   * version is derived from these groups and sent along. The steps in tap run only after a
   * successful response, so a failure leaves groupList and the labels as they were.
   */
  orderGroup(groups: LabelGroup[]) {
    return this.#service.reorderTagGroups(groups, versionOf(groups)).pipe(
      tap(() => {
        // The shared list is replaced without loading the groups again, so other users of
        // groupList see the new order too.
        this.#service.groupList.set(groups);
        // The order of the labels depends on that of the groups, so they are reloaded.
        this.#service.getCustomLabels(true);
      }),
    );
  }
}
