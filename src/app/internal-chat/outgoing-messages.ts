import { computed, inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { unconfirmed } from '../core/requests/lost-answers';
import { LoginService } from '../core/session/login.service';
import { StoredDrafts } from '../core/session/stored-drafts';
import type { ChatMessage, ChatMessageDraft } from './internal-chat.model';

export interface SentMessage extends ChatMessageDraft {
  communicationtopicId: number;
  userId: number;
  /** The id of the group's newest message at the time of sending. The sent message has a higher id. */
  after: number;
}

export interface OutgoingMessage extends SentMessage {
  id: number;
  /** The error text if sending has failed. */
  failure?: string;
  /**
   * Sends the message when it is subscribed to. For a second attempt, it first checks whether the message has arrived.
   * Undefined if another tab or an earlier session has sent it.
   */
  sending?: Observable<unknown>;
}

/**
 * The messages that were sent but not confirmed by the server yet. They are stored on the device, so that none is lost
 * unnoticed.
 */
export class OutgoingMessages {
  readonly #kept = new StoredDrafts<SentMessage & { failure?: string }>('chatUnsent');
  readonly #login = inject(LoginService);
  readonly #sendings = new Map<number, Observable<unknown>>();
  readonly #all = computed(() =>
    Object.entries(this.#kept.all()).flatMap(([key, sent]): OutgoingMessage[] => {
      const [id, sending] = [Number(key), this.#sendings.get(Number(key))];
      return sent?.userId === this.#login.user.userId
        ? [{ ...sent, id, sending, failure: sent.failure ?? (sending ? undefined : unconfirmed) }]
        : [];
    }),
  );

  in(topicId: number | undefined): OutgoingMessage[] {
    return this.#all().filter(({ communicationtopicId }) => communicationtopicId === topicId);
  }

  hasFailed(topicId: number): boolean {
    return this.in(topicId).some(({ failure }) => failure);
  }

  add(sent: SentMessage, sending: Observable<unknown>): number {
    // The random part avoids equal ids, because other tabs add messages too.
    const id = Date.now() * 1000 + Math.floor(Math.random() * 1000);
    this.#sendings.set(id, sending);
    this.#kept.set(id, sent);
    return id;
  }

  remove(id: number): void {
    this.#kept.set(id, undefined);
  }

  fail(id: number, failure: string): void {
    const sent = this.#kept.all()[id];
    if (sent) this.#kept.set(id, { ...sent, failure });
  }

  /** Removes those messages that have arrived in the conversation after all. */
  settle(messages: ChatMessage[]): void {
    for (const sent of this.#all()) if (messages.some((message) => isArrived(sent, message))) this.remove(sent.id);
  }

  /** Called when the session ends. When the user signs in again, pending messages are shown as unconfirmed. */
  clear(): void {
    this.#sendings.clear();
  }
}

export const isArrived = (sent: SentMessage, message: ChatMessage): boolean =>
  sent.communicationtopicId === Number(message.communicationtopicId) &&
  message.communicationId > sent.after &&
  Number(message.userId) === sent.userId &&
  sent.message.trim() === message.message &&
  (sent.attachment ?? null) === (message.attachment ?? null);
