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
    /* Also after a click: else the filled button looks like the one that Enter presses. */
    button:focus:not(:focus-visible) {
      outline: 2px solid var(--mat-sys-primary);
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
