import { Component } from '@angular/core';

import { injectDialog } from '../../../shared/dialogs/dialog';
import { DialogComponent } from '../../../shared/dialogs/dialog.component';
import { PdfViewerComponent } from '../../../shared/pdf/pdf-viewer.component';

/** Shows the report of an accepted application for a background check. */
@Component({
  selector: 'app-background-result',
  imports: [DialogComponent, PdfViewerComponent],
  template: `
    <app-dialog heading="Background Check" size="full" cancel="Close" [subheading]="dialog.data.applicant">
      <app-pdf-viewer toolbar [src]="dialog.data.pdf" [fileName]="dialog.data.fileName" />
    </app-dialog>
  `,
  styles: `
    app-pdf-viewer {
      height: calc(100dvh - 13.5rem);

      @media (width <= 48.125em) {
        height: 100%;
      }
    }
  `,
})
export class BackgroundResultDialogComponent {
  readonly dialog = injectDialog<{ pdf: string; fileName: string; applicant: string }>();
}
