import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';

export interface ConfirmDialogData {
  title?: string;
  message: string;
  /** In place of "No" (closes with an empty text) and "Yes" (closes with true). */
  buttons?: { label: string; value: unknown }[] | null;
}

/** The console's one question dialog. Closed without a button it gives no result. */
@Component({
  selector: 'app-confirm',
  imports: [MatButton, MatDialogModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (data.title) {
      <h2 mat-dialog-title>{{ data.title }}</h2>
    }
    <mat-dialog-content>{{ data.message }}</mat-dialog-content>
    <mat-dialog-actions align="end">
      @for (button of buttons; track $index) {
        <button matButton [mat-dialog-close]="button.value">{{ button.label }}</button>
      }
    </mat-dialog-actions>
  `,
})
export class ConfirmDialogComponent {
  readonly data = inject<ConfirmDialogData>(MAT_DIALOG_DATA);
  readonly buttons = this.data.buttons ?? [
    { label: 'No', value: '' },
    { label: 'Yes', value: true },
  ];
}
