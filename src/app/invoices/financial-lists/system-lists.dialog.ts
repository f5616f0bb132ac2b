/*
 * Lists one checkbox for each id in the data the dialog was opened with and closes with the ids
 * that are ticked. The ticks live in `chosen`, whose rows both enable the button and become the
 * result, so Add can't return an empty list.
 */
import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';

import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { Ticks } from '../../shared/lists/ticks';
import { systemListNames } from '../billing-setup.model';

/** Lets the user choose from the system lists with the given ids. Closes with the chosen lists. */
@Component({
  selector: 'app-system-lists',
  imports: [DialogComponent, MatButton, MatCheckbox],
  template: `
    <app-dialog
      size="small"
      heading="Add system lists"
      subheading="Select the system lists that you wouldl like to add"
    >
      @for (id of dialog.data; track id) {
        <div>
          <mat-checkbox (change)="chosen.set([id], $event.checked)">{{ names[id] }}</mat-checkbox>
        </div>
      }
      <button dialogActions matButton="filled" [disabled]="!chosen.rows().length" (click)="dialog.close(chosen.rows())">
        Add
      </button>
    </app-dialog>
  `,
})
export class SystemListsDialogComponent {
  readonly dialog = injectDialog<number[], number[]>();
  protected readonly names = systemListNames;
  /**
   * Keyed by the id itself, so the rows are plain ids. They can be the dialog's result without
   * conversion.
   */
  protected readonly chosen = new Ticks((id: number) => id);
}
