import { randomBytes } from 'node:crypto';

import type { Store, Stored } from './store.ts';
import { Refusal } from './refusal.ts';

export interface Letter extends Stored {
  sentAt: string;
  channel: 'SMS' | 'E-mail' | 'Push' | 'Fax';
  to: string;
  from?: string;
  subject?: string;
  text: string;
  attachments?: { messageAttachmentId: number; fileName: string }[];
  /** Set when the recipient can answer. `kind` chooses the handler (`takeAnswers`), which reads the other members. */
  answer?: { kind: string; [detail: string]: unknown };
}

/** Every message that this server "sends" is stored here. Nothing leaves the machine. */
export class Outbox {
  /** The key in the outbox's address for other machines. It is new at every start. */
  readonly key = randomBytes(16).toString('base64url');
  readonly #letters;
  readonly #takers = new Map<string, (letter: Letter, text: string) => void>();

  constructor(store: Store) {
    this.#letters = store.collection<Letter>('outbox');
  }

  send(letter: Omit<Letter, 'id' | 'sentAt'>): Letter {
    return this.#letters.insert({ ...letter, sentAt: new Date().toISOString() });
  }

  find(id: number): Letter | undefined {
    return this.#letters.get(id);
  }

  newestFirst(count = 200): Letter[] {
    return this.#letters.all().toArray().slice(-count).reverse();
  }

  /** Registers the handler for answers of this kind. */
  takeAnswers(kind: string, taker: (letter: Letter, text: string) => void): void {
    this.#takers.set(kind, taker);
  }

  answer(id: number, text: string): void {
    const letter = this.#letters.get(id);
    const taker = letter?.answer && this.#takers.get(letter.answer.kind);
    if (!letter || !taker) throw new Refusal(404, "You can't answer this message");
    if (!text.trim()) throw new Refusal(400, 'Write an answer first');
    taker(letter, text.trim());
  }
}
