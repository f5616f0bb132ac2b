import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';

/** The picture of an image label in its own size, as far as the window allows. */
@Component({
  selector: 'app-label-image',
  imports: [MatButton, MatDialogModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <mat-dialog-content><img [src]="data.address" [alt]="data.name" /></mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton mat-dialog-close>Close</button>
    </mat-dialog-actions>
  `,
  styles: `
    img {
      display: block;
      max-width: 100%;
      margin: auto;
    }
  `,
})
export class LabelImageComponent {
  readonly data = inject<{ address: string; name: string }>(MAT_DIALOG_DATA);
}
