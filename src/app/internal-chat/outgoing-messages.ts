import { signal } from '@angular/core';
import type { Observable } from 'rxjs';

import { keyOfInput, readStored, store } from '../core/preferences';
import type { ChatMessage, ChatMessageDraft } from './internal-chat.model';

export interface SentMessage extends ChatMessageDraft {
  communicationtopicId: number;
  userId: number;
  /** The group's newest message when this one was sent. */
  after: number;
}

export interface OutgoingMessage extends SentMessage {
  /** Sends it; once more, it is looked for first. */
  sending: Observable<unknown>;
  /** Why it did not get there. */
  failure?: string;
}

const key = () => keyOfInput('chatUnsent');

/** Messages between the send button and the server's answer. The device keeps them, so that none gets lost without a word. */
export class OutgoingMessages {
  readonly #all = signal<OutgoingMessage[]>([]);

  /** What was on its way or couldn't be sent when the console was closed or the sign-in ran out. */
  async kept(): Promise<(SentMessage & { failure?: string })[]> {
    const kept = (await readStored<OutgoingMessage[]>(key())) ?? [];
    // Who has signed in anew in another window has them all here still.
    return this.#all().length ? [] : kept;
  }

  in(topicId: number | undefined): OutgoingMessage[] {
    return this.#all().filter(({ communicationtopicId }) => communicationtopicId === topicId);
  }

  hasFailed(topicId: number): boolean {
    return this.in(topicId).some(({ failure }) => failure);
  }

  add(entry: OutgoingMessage): void {
    this.#change((all) => [...all, entry]);
  }

  remove(entry: OutgoingMessage): void {
    this.#change((all) => all.filter((other) => other !== entry));
  }

  fail(entry: OutgoingMessage, failure: string): void {
    this.#change((all) => all.map((other) => (other === entry ? { ...entry, failure } : other)));
  }

  /** What a group's messages hold has got there after all. */
  settle(messages: ChatMessage[]): void {
    const isThere = (sent: OutgoingMessage) => messages.some((message) => isArrived(sent, message));
    if (this.#all().some(isThere)) this.#change((all) => all.filter((sent) => !isThere(sent)));
  }

  /** Of the signed-in user's. What the device keeps is theirs when they sign in again. */
  clear(): void {
    this.#all.set([]);
  }

  #change(change: (all: OutgoingMessage[]) => OutgoingMessage[]): void {
    this.#all.update(change);
    void store(
      key(),
      this.#all().map((entry) => ({ ...entry, sending: undefined })),
    );
  }
}

export const isArrived = (sent: SentMessage, message: ChatMessage): boolean =>
  sent.communicationtopicId === Number(message.communicationtopicId) &&
  message.communicationId > sent.after &&
  Number(message.userId) === sent.userId &&
  sent.message.trim() === message.message &&
  (sent.attachment ?? null) === (message.attachment ?? null);
