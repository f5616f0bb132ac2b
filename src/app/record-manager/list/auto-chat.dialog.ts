import { Component } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatButton } from '@angular/material/button';

import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { optional, preset } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';

/** A time that was never filled in is absent. */
interface AutoChatResult {
  autoChatMessage: string;
  autoChatStart?: string;
  autoChatEnd?: string;
}

/** Asks what the guest chat answers by itself, and between which times. It only closes through "Save". */
@Component({
  selector: 'app-auto-chat-popup',
  imports: [DialogComponent, formParts, MatButton],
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
