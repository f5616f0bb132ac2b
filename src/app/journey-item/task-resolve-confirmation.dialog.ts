/*
 * Offers three answers about a related task and hands the chosen one to the opener as the dialog's
 * result: false for No, true for Yes and the string 'close' for the X button. It sends no request
 * itself.
 */
import { Component } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';

import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';

/** Asks whether to close the task too. Closing the dialog without an answer cancels the whole action. */
@Component({
  selector: 'app-task-resolve-confirmation',
  imports: [DialogComponent, MatButton, MatIconButton],
  template: `
    <app-dialog size="question" cancel="" heading="Close related task?">
      <span>Do you want to close the related task?</span>
      <button dialogActions matButton (click)="dialog.close(false)">No</button>
      <button dialogActions matButton="filled" (click)="dialog.close(true)">Yes</button>
      <button dialogActions matIconButton class="off" title="Leave the order open" (click)="dialog.close('close')">
        X
      </button>
    </app-dialog>
  `,
  styles: `
    .off {
      position: absolute;
      top: 0.5rem;
      right: 0.5rem;
      font: var(--mat-sys-label-large);
    }
  `,
})
export class TaskResolveConfirmationComponent {
  /**
   * The string 'close' is truthy, so a caller must compare the result with true to tell Yes from
   * X.
   */
  readonly dialog = injectDialog<void, boolean | 'close'>();
}
