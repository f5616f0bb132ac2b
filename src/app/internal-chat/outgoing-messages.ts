import { signal } from '@angular/core';

import type { ChatMessage, ChatMessageDraft } from './internal-chat.model';

export interface OutgoingMessage extends ChatMessageDraft {
  communicationtopicId: number;
  /** The group's newest message when this one was sent. */
  after: number;
  /** Why it did not get there. */
  failure?: string;
}

/** Messages between the send button and the server's answer, so that none gets lost without a word. */
export class OutgoingMessages {
  readonly #all = signal<OutgoingMessage[]>([]);
  /** Those that went out before the group's messages were last asked for. */
  #due: OutgoingMessage[] = [];

  in(topicId: number | undefined): OutgoingMessage[] {
    return this.#all().filter(({ communicationtopicId }) => communicationtopicId === topicId);
  }

  /** Gives what takes the server's answer to this message. */
  add(entry: OutgoingMessage): (answer: unknown) => void {
    this.#all.update((all) => [...all, entry]);
    return (answer) => {
      const { error } = Object(answer) as { error?: string };
      if (error) this.#fail(entry, error);
      else this.remove(entry);
    };
  }

  remove(entry: OutgoingMessage): void {
    this.#all.update((all) => all.filter((other) => other !== entry));
  }

  arrived(message: ChatMessage): void {
    const entry = this.#all().find((sent) => isSame(sent, message));
    if (entry) this.remove(entry);
  }

  expectSettled(topicId: number | undefined): void {
    this.#due = this.in(topicId);
  }

  /** The server answers in order: what it neither confirmed nor lists now never reached it. */
  settle(messages: ChatMessage[]): void {
    const due = this.#due;
    this.#due = [];
    for (const entry of this.#all().filter((sent) => due.includes(sent))) {
      if (messages.some((message) => isSame(entry, message) && message.communicationId > entry.after))
        this.remove(entry);
      else this.#fail(entry, 'The connection was interrupted');
    }
  }

  clear(): void {
    this.#all.set([]);
  }

  #fail(entry: OutgoingMessage, failure: string): void {
    this.#all.update((all) => all.map((other) => (other === entry ? { ...entry, failure } : other)));
  }
}

const isSame = (sent: OutgoingMessage, message: ChatMessage): boolean =>
  sent.communicationtopicId === Number(message.communicationtopicId) &&
  sent.message.trim() === message.message &&
  (sent.attachment ?? null) === (message.attachment ?? null);
