/*
 * Shows one chat message with its sender, time, text and attachment. What is drawn derives from
 * the `message` input; the only state kept here is whether the exact time is visible. A click
 * anywhere bubbles up to the host and toggles that time, and the button with the short time relies
 * on this, as it has no handler of its own. The picture and file buttons stop their clicks, so
 * opening or saving doesn't toggle it too.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { UploadService } from '../core/requests/upload.service';
import { SecureImageComponent } from '../shared/files/secure-image.component';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { attachmentType, clockTime, fullTime } from './conversation';
import type { ChatMessage } from './internal-chat.model';

/**
 * The import is inside a function, so the code of the dialog isn't loaded together with the
 * messages.
 */
const chatPictureDialog = lazyDialog(() => import('./chat-picture.dialog'));

/** A message of the conversation. A click on it shows the exact time. */
@Component({
  selector: 'app-chat-message',
  imports: [MatIcon, SecureImageComponent],
  template: `
    @let sent = message();
    @if (attachmentType() === 'image') {
      <button type="button" tabindex="-1" class="picture" (click)="$event.stopPropagation(); openPicture()">
        <app-secure-image [fileName]="sent.attachment!" [alt]="fileName()" />
      </button>
    }
    <div class="text">
      @if (first()) {
        <b>{{ sent.userName }}</b>
      }
      <button type="button" tabindex="-1" class="time" [attr.aria-expanded]="showTime()">{{ time() }}</button>
      @if (sent.message) {
        <p>{{ sent.message }}</p>
      }
    </div>
    @if (attachmentType() === 'file') {
      <button type="button" tabindex="-1" class="file" (click)="$event.stopPropagation(); save()">
        <mat-icon svgIcon="download" aria-hidden="true" />
        <span>{{ fileName() }}</span>
      </button>
    }
    @if (showTime()) {
      <i>{{ fullTime() }}</i>
    }
  `,
  styleUrl: './chat-message.component.scss',
  host: { '[class.own]': 'own()', '[class.first]': 'first()', '(click)': 'toggleTime()' },
})
export class ChatMessageComponent {
  readonly #dialogs = injectDialogs();
  readonly #upload = inject(UploadService);

  readonly message = input.required<ChatMessage>();
  /** Whether the user has sent this message. */
  readonly own = input(false);
  /** Whether this is the first of several consecutive messages from the same person. */
  readonly first = input(true);

  readonly showTime = signal(false);
  readonly time = computed(() => clockTime(this.message().createdDate));
  /**
   * A message sent six minutes after midnight on March 5, 2026 reads "03/05/2026 - 12:06am".
   */
  readonly fullTime = computed(() => fullTime(this.message().createdDate));
  /**
   * Without an attachment this is the missing or empty name itself, which matches neither "image"
   * nor "file", so the template draws no attachment.
   */
  readonly attachmentType = computed(() => this.message().attachment && attachmentType(this.message().attachment!));
  /**
   * An empty `attachmentName` also falls back to the stored name, hence `||` and not `??`.
   */
  readonly fileName = computed(() => this.message().attachmentName || this.message().attachment || '');

  /**
   * Dragging over text to select it ends with a click as well. That click is ignored while a range
   * is selected, so copying text doesn't make the time appear or vanish.
   */
  toggleTime(): void {
    const selecting = getSelection()?.type === 'Range';
    if (!selecting) this.showTime.update((shown) => !shown);
  }

  openPicture(): void {
    // The stored name finds the file, and the other is the name that people see. The attachment is
    // present here, because the button is drawn only for pictures.
    const data = { fileName: this.message().attachment!, savedAs: this.fileName() };
    void this.#dialogs.open(chatPictureDialog, data);
  }

  save(): void {
    this.#upload.downloadSecureFile(this.message().attachment!, this.fileName());
  }
}
