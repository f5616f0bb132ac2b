/*
 * Sends chat messages to the guest of one stay and keeps a message from getting lost when sending
 * fails. `sendChat` uploads a chosen file first, then `#emitChat` sends the draft and clears the
 * box. A failure leads to `#failed`, which puts the message back into the box, or parks it in
 * `GuestChatService` if the component is gone; the next component for the same stay picks it up.
 * Whenever the chat changes, `#forgetArrived` removes a returned message that reached the server
 * after all.
 */
import {
  afterNextRender,
  booleanAttribute,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { finalize } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { NoticeService } from '../../core/notices/notice.service';
import { NotifyService } from '../../core/notices/notify.service';
import { afterInterruption } from '../../core/requests/keep-current';
import { UploadService } from '../../core/requests/upload.service';
import { TranslationService } from '../../core/translation.service';
import { injectMessageDialogs } from '../../guest-messages/message-dialogs';
import { GuestChatService, sentMessage, type UnsentMessage } from '../../records/guest-chat.service';
import { type GuestChatDraft, type GuestChatMessage, RecordDataType } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { chatItem } from '../../records/record-parts';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { MessageBoxComponent } from '../../shared/forms/message-box.component';
import { ChatBubblesComponent } from './chat-bubbles.component';

/** The chat with the guest of the open stay. A sent message appears when the server has sent it back. */
@Component({
  selector: 'app-record-chat',
  imports: [ChatBubblesComponent, MessageBoxComponent],
  templateUrl: './record-chat.component.html',
  styleUrl: './record-chat.component.scss',
})
export class RecordChatComponent {
  readonly #chat = inject(GuestChatService);
  readonly #config = inject(ConfigService);
  readonly #destroyed = inject(DestroyRef);
  readonly #dialogs = injectDialogs();
  readonly #messages = injectMessageDialogs();
  readonly #notices = inject(NoticeService);
  readonly #notify = inject(NotifyService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #translate = inject(TranslationService);
  readonly #upload = inject(UploadService);
  /**
   * Fixed at creation, so a late reply or failure still belongs to this stay when another record
   * has been opened. The component needs an open record with a stay.
   */
  readonly #stayId = this.#openRecord.record()!.stayId!;
  private readonly box = viewChild.required(MessageBoxComponent);

  /** Whether the messages are hidden, because the parent shows them itself. */
  readonly hideMessages = input(false, { transform: booleanAttribute });
  /** Emits whether there is an unsent text or file. */
  readonly unsent = output<boolean>();

  readonly chatMessage = signal('');
  readonly attachment = signal<File | undefined>(undefined);
  readonly uploadingFile = signal(false);
  readonly online = computed(() => this.#openRecord.activeRecord.online);
  readonly items = computed(() => this.#openRecord.activeRecord.chat?.map(chatItem) ?? []);
  /**
   * The failed message whose text and file were put back into the box. It is remembered so that an
   * unchanged repeat can be recognized.
   */
  readonly #returned = signal<UnsentMessage | undefined>(undefined);
  /**
   * Spaces alone don't count as text, but a file alone is enough. During an upload this is false,
   * which prevents a second send.
   */
  readonly canSend = computed(() => Boolean(this.chatMessage().trim() || this.attachment()) && !this.uploadingFile());

  constructor() {
    const unsent = this.#chat.unsent.get(this.#stayId);
    // Removed as soon as it is taken over, so that another component for this stay doesn't restore
    // the message a second time.
    this.#chat.unsent.delete(this.#stayId);
    if (unsent) this.#giveBack(unsent);
    // `#forgetArrived` also reads `#returned`, so this runs again when a message is given back.
    // That covers a message that was already in the chat when its failure was reported.
    effect(() => this.#forgetArrived(this.#openRecord.activeRecord.chat ?? []));
    this.#openRecord.getRecordData(RecordDataType.chat);
    this.#chat.getGuestStatus(this.#stayId);
    afterInterruption(() => this.#chat.getGuestStatus(this.#stayId));
    keepUnsaved(this.canSend);
    // The upload is added because `canSend` is false while it runs, although the message is still
    // unsent.
    effect(() => this.unsent.emit(this.canSend() || this.uploadingFile()));
    afterNextRender(() => this.box().focus());
  }

  sendChat(): void {
    const file = this.attachment();
    if (!file) return this.#emitChat();
    this.uploadingFile.set(true);
    // If the upload fails, nothing has been cleared, so text and file stay in place for another
    // try. `finalize` ends the uploading state after success and failure alike.
    this.#upload
      .uploadImage(file, true)
      .pipe(finalize(() => this.uploadingFile.set(false)))
      .subscribe({
        next: ({ fileName }) => this.#emitChat(fileName),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  readMessages(): void {
    const { data, chat } = this.#openRecord.activeRecord;
    // Without an alert there is nothing to mark. The last message is the newest, so its id covers
    // the ones before it.
    if (data.chatAlert && chat?.length) this.#chat.setReadMessage(this.#stayId, chat.at(-1)!.communicationId);
  }

  /** Sends the message with its present text, including what was typed during the upload. */
  #emitChat(attachment?: string): void {
    // Taken before `clear` empties the box, since the rest of the method still needs the values.
    const [message, file, returned] = [this.chatMessage(), this.attachment(), this.#returned()];
    this.#returned.set(undefined);
    // An unchanged repeat uses the earlier draft and its `sending` again instead of building a new
    // message. Files are compared by reference, so choosing the same file anew makes a new draft.
    const isAgain = returned?.draft.message === message && returned.file === file;
    const sent = isAgain ? returned : this.#draft(message, file, attachment);
    // The subscription isn't tied to the component's life, so a failure is still handled after the
    // user has left.
    sent.sending.subscribe({ error: (failure: unknown) => this.#failed(failure, sent) });
    this.box().clear();
    if (!this.online() && this.#config.isOn('SETTINGS_CHAT_OFFLINEMESSAGE')) void this.#offerMessage(message);
  }

  #draft(message: string, file?: File, attachment?: string): UnsentMessage {
    const draft: GuestChatDraft = {
      customerguestinstanceId: this.#stayId,
      message,
      ...(attachment && { attachment }),
      senderActorId: 2,
    };
    // The last message known before sending. `#forgetArrived` passes it on with the draft when it
    // looks for the message in the reloaded chat.
    const newest = this.#openRecord.activeRecord.chat?.at(-1)?.communicationId;
    return { draft, file, newest, sending: this.#chat.sendChat(draft, newest) };
  }

  #failed(failure: unknown, unsent: UnsentMessage): void {
    // While the component lives, the user gets the message back in the box. Afterwards there is no
    // box, so it is stored under the stay and a notification leads back to the record.
    if (!this.#destroyed.destroyed) {
      this.#notices.failed(failure);
      return this.#giveBack(unsent);
    }
    this.#chat.unsent.set(this.#stayId, unsent);
    this.#notify.add({
      icon: 'error',
      title: "The server hasn't confirmed your chat message",
      body: unsent.draft.message || unsent.file!.name,
      action: ['/main/records', 'guest', this.#stayId],
    });
  }

  #giveBack(unsent: UnsentMessage): void {
    this.#returned.set(unsent);
    // Text typed since then is kept below the returned one: `Hi` and `there` become two lines. If
    // either is empty, no blank line is added.
    this.chatMessage.update((typed) => [unsent.draft.message, typed].filter(Boolean).join('\n'));
    // A file chosen in the meantime wins over the returned one.
    this.attachment.update((chosen) => chosen ?? unsent.file);
  }

  /** Discards an unsent message if the reloaded chat shows that it has arrived. */
  #forgetArrived(chat: GuestChatMessage[]): void {
    const returned = this.#returned();
    if (!returned || !sentMessage(chat, returned.draft, returned.newest)) return;
    this.#returned.set(undefined);
    const { message } = returned.draft;
    // Removes just the returned part: `Hi` followed by `there` on the next line leaves `there`. If
    // the user has changed the beginning, the text stays as it is.
    this.chatMessage.update((text) => (text.startsWith(message) ? text.slice(message.length).trimStart() : text));
    this.attachment.update((file) => (file === returned.file ? undefined : file));
  }

  async #offerMessage(message: string): Promise<void> {
    const [word, guest] = [this.#translate.guestWord, this.#openRecord.activeRecord.data];
    const question = {
      title: `Inactive ${word}`,
      message: `This ${word} is not currently using chat. Would you also like to send via SMS or Email?`,
    };
    if (await this.#dialogs.confirm(question)) await this.#messages.write({ guest, message });
  }
}
