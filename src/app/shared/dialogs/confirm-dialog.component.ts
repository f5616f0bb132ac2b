import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { injectDialog } from './dialog';
import { DialogComponent } from './dialog.component';

export interface ConfirmDialogData<Value = unknown> {
  title?: string;
  message: string;
  /** In place of "No" (closes with an empty text) and "Yes" (closes with true). */
  buttons?: { label: string; value: Value }[] | null;
  /** Only a button closes it. */
  locked?: boolean;
}

/** The console's one question dialog. Closed without a button it gives no result. */
@Component({
  selector: 'app-confirm',
  imports: [DialogComponent, MatButton],
  template: `
    <app-dialog size="question" cancel="" [heading]="dialog.data.title" [locked]="dialog.data.locked">
      <span>{{ dialog.data.message }}</span>
      @for (button of buttons; track $index) {
        <button
          dialogActions
          [matButton]="button.value === true ? 'filled' : 'text'"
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
    /* Enter presses the button with the focus: only that one looks chosen, also after a click. */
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
}
