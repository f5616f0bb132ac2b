import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { injectDialog } from './dialog';
import { DialogComponent } from './dialog.component';

export interface ConfirmDialogData<Value = unknown> {
  title?: string;
  message: string;
  /** Replaces the standard buttons: "No" (its value is an empty text) and "Yes" (its value is true). */
  buttons?: { label: string; value: Value }[] | null;
  /** The label of the button that is highlighted and has the focus, so that Enter presses it. The default is the first button. */
  highlighted?: string;
  /** Only a button closes the dialog, not Escape or a click beside it. */
  locked?: boolean;
}

/** The dialog for every question to the user. If it is closed without a button, it has no result. */
@Component({
  selector: 'app-confirm',
  imports: [DialogComponent, MatButton],
  template: `
    <app-dialog size="question" cancel="" [heading]="dialog.data.title" [locked]="dialog.data.locked">
      <span>{{ dialog.data.message }}</span>
      @for (button of buttons; track $index) {
        @let isHighlighted = button.label === highlighted;
        <button
          dialogActions
          [matButton]="isHighlighted ? 'filled' : 'text'"
          [attr.cdkFocusInitial]="isHighlighted ? '' : null"
          (click)="dialog.close(button.value)"
        >
          {{ button.label }}
        </button>
      }
    </app-dialog>
  `,
  styles: `
    span {
      white-space: pre-line;
    }
    /* Enter presses the focused button, so only that button is highlighted, also after a click. */
    button:focus {
      background: var(--mat-sys-primary);
      color: var(--mat-sys-on-primary);
    }
    :host:has(button:focus) button:not(:focus) {
      background: none;
      color: var(--mat-sys-primary);
    }
  `,
})
export class ConfirmDialogComponent {
  readonly dialog = injectDialog<ConfirmDialogData, unknown>();
  readonly buttons = this.dialog.data.buttons ?? [
    { label: 'No', value: '' },
    { label: 'Yes', value: true },
  ];
  readonly highlighted = this.dialog.data.highlighted ?? this.buttons[0]?.label;
}
