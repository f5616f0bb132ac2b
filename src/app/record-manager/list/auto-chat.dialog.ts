import { CdkTextareaAutosize } from '@angular/cdk/text-field';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';

/** A time that was never filled in is absent. */
export interface AutoChatResult {
  autoChatMessage: string;
  autoChatStart?: string;
  autoChatEnd?: string;
}

/** Asks what the guest chat answers by itself, and between which times. It only closes through "Save". */
@Component({
  selector: 'app-auto-chat-popup',
  imports: [CdkTextareaAutosize, MatButton, MatDialogModule, MatFormFieldModule, MatInput, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h2 mat-dialog-title>Auto Response Message</h2>
    <mat-dialog-content>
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
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton="filled" [mat-dialog-close]="form.getRawValue()">Save</button>
    </mat-dialog-actions>
  `,
})
export class AutoChatPopupComponent {
  readonly form = new FormGroup({
    autoChatMessage: new FormControl(inject<string>(MAT_DIALOG_DATA), { nonNullable: true }),
    autoChatStart: new FormControl<string | undefined>(undefined, { nonNullable: true }),
    autoChatEnd: new FormControl<string | undefined>(undefined, { nonNullable: true }),
  });
}
