/*
 * Sends a typed comment to the guests service, together with the order id that the opener passed
 * in as dialog data. The dialog is closed in the success callback, followed by a notice. A failure
 * is reported and doesn't close the dialog, so the typed text is still there for another try.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { NoticeService } from '../core/notices/notice.service';
import { GuestsService } from '../records/guests.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import { TextFieldComponent } from '../shared/fields/text-field.component';
import { required } from '../shared/forms/controls';

/** Asks for a closing comment on a request. The dialog can't be cancelled, so an empty comment is allowed. */
@Component({
  selector: 'app-request-comment',
  imports: [DialogComponent, MatButton, TextFieldComponent],
  template: `
    <app-dialog heading="Request Comment" locked>
      <app-text-field label="Comment" lines="8" [control]="comment" />
      <button dialogActions matButton="filled" (click)="submitRequestComment()">Submit</button>
    </app-dialog>
  `,
})
export class RequestCommentComponent {
  readonly #guests = inject(GuestsService);
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog<{ orderId: number }>();
  readonly comment = required();

  submitRequestComment(): void {
    // The control's value can be null, and then an empty string is sent. Its validity isn't
    // checked here, so an untouched field can be submitted too.
    this.#guests
      .submitRequestComment({ orderId: this.dialog.data.orderId, comment: this.comment.value ?? '' })
      .subscribe({
        next: () => {
          this.dialog.close();
          void this.#notices.show('Comment Added to Request');
        },
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }
}
