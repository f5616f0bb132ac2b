import { Component } from '@angular/core';

import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';

/** Shows the picture of an image label in full size, or as large as the window allows. */
@Component({
  selector: 'app-label-image',
  imports: [DialogComponent],
  template: `
    <app-dialog size="large" [heading]="dialog.data.name" cancel="Close">
      <img [src]="dialog.data.address" [alt]="dialog.data.name" />
    </app-dialog>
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
  readonly dialog = injectDialog<{ address: string; name: string }>();
}
