import { computed, inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { KeptInput } from '../core/kept-input';
import { LoginService } from '../core/login.service';
import { unconfirmed } from '../core/unanswered';
import type { ChatMessage, ChatMessageDraft } from './internal-chat.model';

export interface SentMessage extends ChatMessageDraft {
  communicationtopicId: number;
  userId: number;
  /** The group's newest message when this one was sent. */
  after: number;
}

export interface OutgoingMessage extends SentMessage {
  id: number;
  /** Why it did not get there. */
  failure?: string;
  /** Sends it; once more, it is looked for first. Nothing for one that another window or an earlier start has sent. */
  sending?: Observable<unknown>;
}

/** Messages between the send button and the server's answer. The device keeps them, so that none gets lost without a word. */
export class OutgoingMessages {
  readonly #kept = new KeptInput<SentMessage & { failure?: string }>('chatUnsent');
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
    // Another window makes its own.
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

  /** What a group's messages hold has got there after all. */
  settle(messages: ChatMessage[]): void {
    for (const sent of this.#all()) if (messages.some((message) => isArrived(sent, message))) this.remove(sent.id);
  }

  /** What the signed-in user has sent from here is unconfirmed when they sign in again. */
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
