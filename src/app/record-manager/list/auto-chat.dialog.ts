import { CdkTextareaAutosize } from '@angular/cdk/text-field';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';

import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';

/** A time that was never filled in is absent. */
interface AutoChatResult {
  autoChatMessage: string;
  autoChatStart?: string;
  autoChatEnd?: string;
}

/** Asks what the guest chat answers by itself, and between which times. It only closes through "Save". */
@Component({
  selector: 'app-auto-chat-popup',
  imports: [CdkTextareaAutosize, DialogComponent, MatButton, MatFormFieldModule, MatInput, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-dialog heading="Auto Response Message" locked>
      <form class="form" [formGroup]="form">
        <mat-form-field class="wide">
          <mat-label>Message</mat-label>
          <textarea
            matInput
            cdkTextareaAutosize
            cdkAutosizeMinRows="2"
            cdkAutosizeMaxRows="6"
            formControlName="autoChatMessage"
          ></textarea>
        </mat-form-field>
        <mat-form-field>
          <mat-label>Start Time</mat-label>
          <input matInput type="time" formControlName="autoChatStart" />
        </mat-form-field>
        <mat-form-field>
          <mat-label>End Time</mat-label>
          <input matInput type="time" formControlName="autoChatEnd" />
        </mat-form-field>
      </form>
      <button dialogActions matButton="filled" (click)="dialog.close(form.getRawValue())">Save</button>
    </app-dialog>
  `,
})
export class AutoChatPopupComponent {
  readonly dialog = injectDialog<string, AutoChatResult>();
  readonly form = new FormGroup({
    autoChatMessage: new FormControl(this.dialog.data, { nonNullable: true }),
    autoChatStart: new FormControl<string | undefined>(undefined, { nonNullable: true }),
    autoChatEnd: new FormControl<string | undefined>(undefined, { nonNullable: true }),
  });
}
