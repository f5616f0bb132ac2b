import { signal } from '@angular/core';
import type { Observable } from 'rxjs';

import type { ChatMessage, ChatMessageDraft } from './internal-chat.model';

export interface OutgoingMessage extends ChatMessageDraft {
  communicationtopicId: number;
  userId: number;
  /** The group's newest message when this one was sent. */
  after: number;
  /** Sends it; once more, it is looked for first. */
  sending: Observable<unknown>;
  /** Why it did not get there. */
  failure?: string;
}

/** Messages between the send button and the server's answer, so that none gets lost without a word. */
export class OutgoingMessages {
  readonly #all = signal<OutgoingMessage[]>([]);

  in(topicId: number | undefined): OutgoingMessage[] {
    return this.#all().filter(({ communicationtopicId }) => communicationtopicId === topicId);
  }

  add(entry: OutgoingMessage): void {
    this.#all.update((all) => [...all, entry]);
  }

  remove(entry: OutgoingMessage): void {
    this.#all.update((all) => all.filter((other) => other !== entry));
  }

  fail(entry: OutgoingMessage, failure: string): void {
    this.#all.update((all) => all.map((other) => (other === entry ? { ...entry, failure } : other)));
  }

  /** What a group's messages hold has got there after all. */
  settle(messages: ChatMessage[]): void {
    const isThere = (sent: OutgoingMessage) => messages.some((message) => isArrived(sent, message));
    this.#all.update((all) => all.filter((sent) => !isThere(sent)));
  }

  clear(): void {
    this.#all.set([]);
  }
}

export const isArrived = (sent: Omit<OutgoingMessage, 'sending'>, message: ChatMessage): boolean =>
  sent.communicationtopicId === Number(message.communicationtopicId) &&
  message.communicationId > sent.after &&
  Number(message.userId) === sent.userId &&
  sent.message.trim() === message.message &&
  (sent.attachment ?? null) === (message.attachment ?? null);
