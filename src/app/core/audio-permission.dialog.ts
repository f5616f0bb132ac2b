/*
 * Explains in a dialog how to allow sound for the console in the browser's site settings; it
 * changes no setting itself.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialogModule } from '@angular/material/dialog';

/**
 * The class can stay empty: the text is fixed, and `mat-dialog-close` closes the dialog without a
 * handler. `AudioService` imports this module only when the user asks for the explanation, and a
 * static import from code loaded at the start would undo that delay.
 */
@Component({
  selector: 'app-audio-permission',
  imports: [MatButton, MatDialogModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h2 mat-dialog-title>Sound Permission</h2>
    <mat-dialog-content>
      <p>Browsers don't let a page play sound by itself until you have clicked or typed something on it.</p>
      <p>
        You can allow sound for this console alone; other sites stay as they are. With your setting "Notification Sound"
        switched off, the console stays silent whatever the browser allows.
      </p>
      <p>Top update this permission, please follow these steps:</p>
      <ol>
        <li>Click the 'lock' icon in the URL bar</li>
        <li>Change the 'Sound' options from 'Automatic (default)' to 'Allow'</li>
        <li>If 'Sound' is not listed in the small popup, click the 'Site Settings' option</li>
        <li>A new tab will open with a complete list of settings</li>
      </ol>
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton mat-dialog-close>OK</button>
    </mat-dialog-actions>
  `,
})
export class AudioPermissionComponent {}
