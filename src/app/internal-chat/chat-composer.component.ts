import { CdkTextareaAutosize } from '@angular/cdk/text-field';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { finalize } from 'rxjs';

import { UploadService } from '../core/upload.service';
import { NoticeService } from '../core/notices/notice.service';
import { UploadProgress } from '../core/notices/upload-progress';
import { ProgressComponent } from '../shared/page/progress.component';
import type { ChatMessageDraft } from './internal-chat.model';
import { InternalChatService } from './internal-chat.service';

const staff = 2;
const sendKeys = /Mac|iP/.test(navigator.platform) ? '⌘ Enter' : 'Ctrl + Enter';

/** Where a message is written. What was typed for a group waits there until it is sent. */
@Component({
  selector: 'app-chat-composer',
  imports: [CdkTextareaAutosize, MatIcon, MatIconButton, MatMenuModule, ProgressComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './chat-composer.component.html',
  styleUrl: './chat-composer.component.scss',
})
export class ChatComposerComponent {
  readonly #chat = inject(InternalChatService);
  readonly #destroy = inject(DestroyRef);
  readonly #notices = inject(NoticeService);
  readonly #upload = inject(UploadService);

  readonly topicId = input.required<number>();
  readonly sent = output();

  readonly text = linkedSignal(() => this.#chat.drafts.get(this.topicId()) ?? '');
  readonly file = linkedSignal<number, File | undefined>({ source: this.topicId, computation: () => undefined });
  readonly preview = signal('');
  readonly uploading = signal(false);
  readonly progress = inject(UploadProgress);
  readonly sendKeys = sendKeys;

  constructor() {
    effect((onCleanup) => {
      const file = this.file();
      if (!file?.type.startsWith('image/')) return;
      const address = URL.createObjectURL(file);
      this.preview.set(address);
      onCleanup(() => {
        URL.revokeObjectURL(address);
        this.preview.set('');
      });
    });
  }

  write(text: string): void {
    this.text.set(text);
    this.#chat.drafts.set(this.topicId(), text);
  }

  choose(file: File | undefined): void {
    if (file) this.file.set(file);
  }

  /** Takes the file and empties the chooser, so that the same one can be chosen again. */
  chooseFrom(chooser: HTMLInputElement): void {
    this.choose(chooser.files?.[0]);
    chooser.value = '';
  }

  paste(event: ClipboardEvent): void {
    const { files, types } = event.clipboardData!;
    // Cells and paragraphs bring a picture of themselves along with their text.
    const isText = types.includes('text/plain') && types.includes('text/html');
    if (isText || !files.length) return;
    event.preventDefault();
    this.choose(files[0]);
  }

  send(): void {
    const file = this.file();
    const message = this.text().trim();
    if (this.uploading() || (!message && !file)) return;
    const draft = { message, senderActorId: staff, communicationtopicId: this.topicId() };
    if (!file) {
      this.#finish(draft);
      return;
    }
    this.uploading.set(true);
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
    const { drafts } = this.#chat;
    this.#chat.sendTopicChat(message);
    // What was typed while the file went up stays, and so does another group that was opened meanwhile.
    if (drafts.get(topicId)?.trim() === message.message) drafts.delete(topicId);
    if (this.#destroy.destroyed || topicId !== this.topicId()) return;
    this.text.set(drafts.get(topicId) ?? '');
    this.file.set(undefined);
    this.sent.emit();
  }
}
