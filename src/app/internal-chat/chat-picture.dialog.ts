import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';

import { UploadService } from '../core/upload.service';
import { SecureImageComponent } from '../shared/files/secure-image.component';

export interface ChatPictureData {
  fileName: string;
  savedAs: string;
}

/** A picture of the conversation in full size. */
@Component({
  selector: 'app-chat-picture',
  imports: [MatButton, MatDialogModule, SecureImageComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <mat-dialog-content><app-secure-image [fileName]="data.fileName" [alt]="data.savedAs" /></mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton (click)="save()">Download</button>
      <button matButton mat-dialog-close>Close</button>
    </mat-dialog-actions>
  `,
})
export class ChatPictureComponent {
  readonly #upload = inject(UploadService);
  readonly data = inject<ChatPictureData>(MAT_DIALOG_DATA);

  save(): void {
    this.#upload.downloadSecureFile(this.data.fileName, this.data.savedAs);
  }
}
