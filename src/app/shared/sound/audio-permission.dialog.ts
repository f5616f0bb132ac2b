/*
 * Explains how to allow sound in the browser, as steps that the user carries out by hand.
 * `AudioService` loads it on demand, when the user chooses "Explain" on the notice about blocked
 * sound.
 */
import { Component } from '@angular/core';

import { injectDialog } from '../dialogs/dialog';
import { DialogComponent } from '../dialogs/dialog.component';

/**
 * The text names the setting that `playAudio` checks before it plays, so both must use the same
 * name. With the setting off, no sound is tried and no notice leads here.
 */
@Component({
  selector: 'app-audio-permission',
  imports: [DialogComponent],
  template: `
    <app-dialog heading="Sound Permission" cancel="OK">
      <p>Your browser plays no sound until you click or type something on the page.</p>
      <p>
        You can allow sound for this console only. If your setting "Notification Sound" is off, the console makes no
        sound.
      </p>
      <p>Top update this permission, please follow these steps:</p>
      <ol>
        <li>Click the 'lock' icon in the URL bar</li>
        <li>Change the 'Sound' options from 'Automatic (default)' to 'Allow'</li>
        <li>If 'Sound' is not listed in the small popup, click the 'Site Settings' option</li>
        <li>A new tab will open with a complete list of settings</li>
      </ol>
      <p>In Firefox, click the icon of the blocked sound in the URL bar and choose "Allow Audio and Video".</p>
      <p>In Safari, choose "Settings for This Website" in the "Safari" menu, then "Allow All Auto-Play".</p>
    </app-dialog>
  `,
})
export class AudioPermissionComponent {
  readonly dialog = injectDialog();
}
