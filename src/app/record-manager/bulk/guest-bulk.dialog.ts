/*
 * Switches on the type of the action in the dialog's data and creates just the matching form. The
 * forms take no inputs from this template; those shown here get the selection through injectBulk
 * instead. A type without a case leaves the dialog empty, so a new action needs both a case and an
 * import.
 */
import { Component } from '@angular/core';

import { injectDialog } from '../../shared/dialogs/dialog';
import type { BulkAction } from './bulk-action.model';
import { BulkLabelsComponent } from './bulk-labels.component';
import { BulkMasterComponent } from './bulk-master.component';
import { BulkMergeComponent } from './bulk-merge.component';
import { BulkMessageComponent } from './bulk-message.component';
import { BulkTasksComponent } from './bulk-tasks.component';

/** The dialog for bulk actions. It shows the form of the action that was chosen for the selected stays. */
@Component({
  selector: 'app-guest-bulk',
  imports: [BulkLabelsComponent, BulkMasterComponent, BulkMergeComponent, BulkMessageComponent, BulkTasksComponent],
  template: `
    @switch (dialog.data.type) {
      @case ('tasks') {
        <app-bulk-tasks />
      }
      @case ('message') {
        <app-bulk-message />
      }
      @case ('labels') {
        <app-bulk-labels />
      }
      @case ('merge') {
        <app-bulk-merge />
      }
      @case ('master') {
        <app-bulk-master />
      }
    }
  `,
})
export class GuestBulkComponent {
  /**
   * The type in this data selects the form in the template.
   */
  readonly dialog = injectDialog<BulkAction>();
}
