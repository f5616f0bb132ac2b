import { CdkTextareaAutosize } from '@angular/cdk/text-field';
import { ChangeDetectionStrategy, Component, effect, inject, input, linkedSignal, output, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatProgressBar } from '@angular/material/progress-bar';
import { finalize } from 'rxjs';

import { UploadService } from '../core/upload.service';
import { NoticeService } from '../shared/notice.service';
import { UploadProgress } from '../shared/upload-progress';
import { InternalChatService } from './internal-chat.service';

const staff = 2;

/** Where a message is written. What was typed for a group waits there until it is sent. */
@Component({
  selector: 'app-chat-composer',
  imports: [CdkTextareaAutosize, MatIcon, MatIconButton, MatMenuModule, MatProgressBar],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './chat-composer.component.html',
  styleUrl: './chat-composer.component.scss',
})
export class ChatComposerComponent {
  readonly #chat = inject(InternalChatService);
  readonly #notices = inject(NoticeService);
  readonly #upload = inject(UploadService);

  readonly topicId = input.required<number>();
  readonly sent = output();

  readonly text = linkedSignal(() => this.#chat.drafts.get(this.topicId()) ?? '');
  readonly file = linkedSignal<number, File | undefined>({ source: this.topicId, computation: () => undefined });
  readonly preview = signal('');
  readonly uploading = signal(false);
  readonly progress = inject(UploadProgress);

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
    const file = event.clipboardData?.files[0];
    if (!file) return;
    event.preventDefault();
    this.choose(file);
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

  #finish(message: Parameters<InternalChatService['sendTopicChat']>[0]): void {
    this.#chat.sendTopicChat(message);
    this.write('');
    this.file.set(undefined);
    this.sent.emit();
  }
}
