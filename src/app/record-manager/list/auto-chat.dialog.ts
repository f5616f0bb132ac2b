import { Component } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { injectDialog } from '../../shared/dialogs/dialog';
import { optional, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';

/** The result of the dialog. A time is missing if the user has not entered it. */
interface AutoChatResult {
  autoChatMessage: string;
  autoChatStart?: string;
  autoChatEnd?: string;
}

/** Edits the automatic reply of the guest chat, and the hours in which it is sent. Only "Save" returns a result. */
@Component({
  selector: 'app-auto-chat-popup',
  imports: [formParts],
  template: `
    <app-dialog heading="Auto Response Message" locked>
      <div class="field-row">
        <app-text-field
          class="wide"
          label="Message"
          fromLines="2"
          lines="6"
          [control]="form.controls.autoChatMessage"
        />
        <app-text-field
          class="short"
          type="time"
          label="Start Time"
          [control]="form.controls.autoChatStart"
          (keydown.enter)="save()"
        />
        <app-text-field
          class="short"
          type="time"
          label="End Time"
          [control]="form.controls.autoChatEnd"
          (keydown.enter)="save()"
        />
      </div>
      <button dialogActions matButton="filled" (click)="save()">Save</button>
    </app-dialog>
  `,
})
export class AutoChatPopupComponent {
  readonly dialog = injectDialog<string, AutoChatResult>();
  readonly form = new FormGroup({
    autoChatMessage: preset(this.dialog.data),
    autoChatStart: optional(),
    autoChatEnd: optional(),
  });

  save(): void {
    const { autoChatMessage, autoChatStart, autoChatEnd } = this.form.getRawValue();
    const [start, end] = [autoChatStart ?? undefined, autoChatEnd ?? undefined];
    this.dialog.close({ autoChatMessage, autoChatStart: start, autoChatEnd: end });
  }
}
