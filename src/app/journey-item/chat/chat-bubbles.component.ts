/*
 * Shows the latest part of a chat and lets the user reveal earlier messages, times and
 * translations. The messages come from the `items` input, but the unread state is taken from the
 * open record's journey, so the two don't depend on each other. What the user has expanded or
 * translated is kept in signals of this component, keyed by message id, and is lost when the
 * component is destroyed.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { isPictureName, shownFileName } from '../../core/requests/upload.service';
import { LoginService } from '../../core/session/login.service';
import { injectDownloadFile } from '../../documents/document-files';
import type { JourneyChatItem } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import type { DateFormat } from '../../shared/dates/shown-date.model';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { SecureImageComponent } from '../../shared/files/secure-image.component';
import { MarkupDirective } from '../../shared/html/markup.directive';
import { injectTranslate } from '../translate';
import { InSightDirective } from './in-sight.directive';

const atOnce = 30;

/** The chat messages of the open stay. The chat is marked as read when the guest's newest message becomes visible. */
@Component({
  selector: 'app-chat-bubbles',
  imports: [InSightDirective, MarkupDirective, MatIcon, SecureImageComponent, ShownDatePipe],
  templateUrl: './chat-bubbles.component.html',
  styleUrl: './chat-bubbles.component.scss',
})
export class ChatBubblesComponent {
  readonly #translate = injectTranslate();
  readonly #openRecord = inject(OpenRecordService);
  protected readonly login = inject(LoginService);
  protected readonly downloadFile = injectDownloadFile();
  protected readonly isPicture = isPictureName;
  protected readonly shownFileName = shownFileName;

  readonly items = input.required<JourneyChatItem[]>();
  readonly timeFormat = input<DateFormat>('shortMoment');

  readonly #count = signal(atOnce);
  /**
   * Counts from the end, so the newest messages stay in view. With 65 messages, 30 are shown, then
   * 60, then 65, because `slice` accepts a count above the length.
   */
  protected readonly shown = computed(() => this.items().slice(-this.#count()));
  protected readonly showTime = signal<Record<number, boolean>>({});
  protected readonly translated = signal<Record<number, string | undefined>>({});

  /** If there are unread messages: the guest's newest message, and the newest message of all. */
  protected readonly unread = computed(() => {
    const { data, journey = [] } = this.#openRecord.activeRecord;
    if (!data.chatAlert) return undefined;
    // Journey entries without a `group` carry no chat and are dropped.
    const chats = journey.flatMap(({ group }) => (group ? [group] : []));
    // Takes the guest's last message from the first chat that has one. Messages within a chat run
    // from old to new.
    const ofGuest = chats.map((chat) => chat.findLast(({ senderType }) => senderType === 'guest')).find(Boolean);
    // For a single chat with guest message 7 and a later reply 8, this gives `shownBy` 7 and
    // `upTo` 8: seeing the guest's message marks the reply as read too.
    return ofGuest && { shownBy: ofGuest.id, upTo: chats[0]!.at(-1)!.id };
  });

  protected markRead(): void {
    const [stayId, unread] = [this.#openRecord.record()?.stayId, this.unread()];
    // A record without a stay has no chat to mark, and without unread messages there is nothing to
    // send.
    if (stayId && unread) this.#openRecord.markChatRead(stayId, unread.upTo);
  }

  protected showEarlier(): void {
    this.#count.update((count) => count + atOnce);
  }

  protected toggleTime({ id }: JourneyChatItem): void {
    // A new object is needed, because a signal doesn't notify when it gets the same reference. A
    // message not yet in the map counts as hidden, so the first click shows its time.
    this.showTime.update((shown) => ({ ...shown, [id]: !shown[id] }));
  }

  protected async translateChat({ id, message, languageCode }: JourneyChatItem): Promise<void> {
    const text = await this.#translate(message, languageCode);
    // The map is read after the wait, so translations that finish in between are kept. Without a
    // result, the message stays untranslated.
    if (text) this.translated.update((known) => ({ ...known, [id]: text }));
  }
}
