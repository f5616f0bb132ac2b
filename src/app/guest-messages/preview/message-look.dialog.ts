/*
 * Displays a stored message read-only, with its recipients and a section for each channel whose
 * flag is set. Everything is worked out once from the dialog's data when the component is created,
 * and the template reads it directly. No form or signal is needed because nothing changes while
 * the dialog is open.
 */
import { Component, inject } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { TranslationService } from '../../core/translation.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { ForeignHtmlComponent } from '../../shared/html/foreign-html.component';
import type { MessagePreview } from '../message.model';
import { previewLines } from '../recipients/recipient-lines';
import { RecipientListComponent } from '../recipients/recipient-list.component';

/** Shows a stored message as a stay would get it. It can't be changed or sent here. */
@Component({
  selector: 'guest-message-look',
  imports: [DialogComponent, ForeignHtmlComponent, MatIcon, RecipientListComponent],
  template: `
    <app-dialog heading="Message Preview" size="large" cancel="Close">
      <div class="stack">
        <h2 tabindex="-1" cdkFocusInitial><mat-icon svgIcon="group" />Sending to</h2>
        @if (lines.length) {
          <app-recipient-list readonly [recipients]="lines" />
        } @else {
          <p class="none">This message has no recipient</p>
        }
        @if (data.sendTextMessage) {
          <h2><mat-icon svgIcon="sms" />Text Message</h2>
          <blockquote class="plain" [textContent]="data.messageText || noText"></blockquote>
        }
        @if (data.sendEmailMessage || data.sendFaxMessage) {
          <h2>
            <mat-icon [svgIcon]="data.sendEmailMessage ? 'mail' : 'fax'" />{{ data.sendEmailMessage ? 'Email' : 'Fax' }}
          </h2>
          <blockquote>
            <strong>{{ data.emailSubject }}</strong>
            <app-foreign-html [html]="data.emailText || noText" />
            @for (entry of data.attachmentList; track $index) {
              <p><mat-icon svgIcon="attach_file" />{{ entry.fileName }}</p>
            }
          </blockquote>
        }
        @if (data.sendConciergeMessage) {
          <h2><mat-icon svgIcon="notifications" />Push</h2>
          <blockquote class="plain" [textContent]="data.conciergeText || noText"></blockquote>
        }
      </div>
    </app-dialog>
  `,
  styles: `
    @use '../dialogs';

    h2 {
      outline: 0;
    }
    .plain {
      white-space: pre-wrap;
    }
    .none {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class MessageLookComponent {
  readonly #guestWord = inject(TranslationService).guestWord;
  readonly dialog = injectDialog<MessagePreview>();
  /**
   * The recipient lines below read this field while the class is being initialised, so it must
   * stay above them, and `dialog` above it.
   */
  readonly data = this.dialog.data;

  /**
   * Stands in for a missing or empty text, so that a channel in use doesn't show an empty quote.
   * An empty subject gets no such substitute.
   */
  readonly noText = '(no text)';
  /**
   * Missing recipients count as an empty list, which makes the template say that there is no
   * recipient. The lines come from the same function as in the sending dialog, so both describe a
   * stored recipient alike.
   */
  readonly lines = (this.data.setRecipients ?? []).map((recipient) =>
    previewLines(recipient, this.data, this.#guestWord),
  );
}
