/*
 * Shows a chat picture large in a dialog and offers it as a download. Both the picture and the
 * download use the data that was passed when the dialog was opened.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { UploadService } from '../core/requests/upload.service';
import { SecureImageComponent } from '../shared/files/secure-image.component';
import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';

/** Shows a picture from the conversation in full size. */
@Component({
  selector: 'app-chat-picture',
  imports: [DialogComponent, MatButton, SecureImageComponent],
  template: `
    <app-dialog size="large" [heading]="dialog.data.savedAs" cancel="Close">
      <app-secure-image [fileName]="dialog.data.fileName" [alt]="dialog.data.savedAs" />
      <button dialogActions matButton="filled" (click)="save()">Download</button>
    </app-dialog>
  `,
})
export class ChatPictureComponent {
  readonly #upload = inject(UploadService);
  /**
   * This type must match the object that `openPicture` in the message component passes: `fileName`
   * is the stored name, `savedAs` the one shown as heading and given to the download.
   */
  readonly dialog = injectDialog<{ fileName: string; savedAs: string }>();

  save(): void {
    this.#upload.downloadSecureFile(this.dialog.data.fileName, this.dialog.data.savedAs);
  }
}
