/*
 * Lets the user write a message with an optional file, and hands it to the chat service. Text
 * lives in that service as one draft for each group, while the chosen file and the upload state
 * live here. A message without a file is finished at once; one with a file is finished when the
 * upload answers, by which time another group may be open or the component destroyed.
 */
import { Component, computed, DestroyRef, inject, input, linkedSignal, output, signal, viewChild } from '@angular/core';
import { finalize } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { UploadService } from '../core/requests/upload.service';
import { keepUnsaved } from '../shared/dialogs/may-leave';
import { MessageBoxComponent } from '../shared/forms/message-box.component';
import type { ChatMessageDraft } from './internal-chat.model';
import { InternalChatService } from './internal-chat.service';

const staff = 2;

/** The field for a new message. Unsent text is kept for each group. */
@Component({
  selector: 'app-chat-composer',
  imports: [MessageBoxComponent],
  template: `<app-message-box
    [text]="text()"
    [uploading]="uploading()"
    [(file)]="file"
    (textChange)="write($event)"
    (send)="send()"
  />`,
  styles: `
    :host {
      display: block;
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
    app-message-box {
      max-width: 60rem;
      margin: 0 auto;
      padding: 0.5rem;
    }
  `,
})
export class ChatComposerComponent {
  readonly #chat = inject(InternalChatService);
  readonly #destroy = inject(DestroyRef);
  readonly #notices = inject(NoticeService);
  readonly #upload = inject(UploadService);

  private readonly box = viewChild.required(MessageBoxComponent);
  readonly topicId = input.required<number>();
  readonly sent = output();

  readonly text = computed(() => this.#chat.drafts()[this.topicId()] ?? '');
  /**
   * Opening another group clears the file, so it can't be sent to the wrong group. The message box
   * can still set it through its two-way binding.
   */
  readonly file = linkedSignal<number, File | undefined>({ source: this.topicId, computation: () => undefined });
  readonly uploading = signal(false);

  constructor() {
    // Leaving the page asks only about an unsent file, because text is stored on the device.
    keepUnsaved(() => Boolean(this.file()), this.uploading);
  }

  focus(): void {
    this.box().focus();
  }

  write(text: string): void {
    this.#chat.keepDraft(this.topicId(), text);
  }

  /**
   * An undefined file is ignored, so the file that was chosen before stays.
   */
  choose(file: File | undefined): void {
    if (file) this.file.set(file);
  }

  send(): void {
    const file = this.file();
    const message = this.text().trim();
    if (this.uploading() || (!message && !file)) return;
    // The group and the text are fixed before the upload starts, because both may have changed
    // when it ends.
    const draft = { message, senderActorId: staff, communicationtopicId: this.topicId() };
    if (!file) {
      this.#finish(draft);
      return;
    }
    this.uploading.set(true);
    // The subscription isn't tied to the life of the component, so the message is still sent after
    // the user has left. On failure, the text and the file stay for another try.
    this.#upload
      .uploadImage(file, true)
      .pipe(finalize(() => this.uploading.set(false)))
      .subscribe({
        next: ({ fileName }) => this.#finish({ ...draft, attachment: fileName }),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  #finish(message: ChatMessageDraft & { communicationtopicId: number }): void {
    const { communicationtopicId: topicId } = message;
    this.#chat.sendTopicChat(message);
    // Only the sent part of the text is removed. Text that was typed during the upload is kept, also if another group was
    // opened.
    const typed = (this.#chat.drafts()[topicId] ?? '').trimStart();
    // With "The plan" sent and "The plan One more thing" in the draft, "One more thing" remains.
    // If the start was edited meanwhile, the whole draft is kept. An empty message, sent with a
    // file only, removes nothing but spaces at the start.
    const rest = typed.startsWith(message.message) ? typed.slice(message.message.length).trimStart() : typed;
    this.#chat.keepDraft(topicId, rest);
    // The file now belongs to another group, or the component is gone, and Angular throws when a
    // destroyed output emits. The draft is updated before this check, because it outlives both
    // cases.
    if (this.#destroy.destroyed || topicId !== this.topicId()) return;
    this.file.set(undefined);
    this.sent.emit();
  }
}
