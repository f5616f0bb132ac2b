import { inject, type Signal, signal } from '@angular/core';

import { keyOfInput, readStored, store } from '../stored-input/preferences';
import { LoginService } from './login.service';

/**
 * Drafts that the signed-in user has typed but not sent, by the id of the record that they belong to. They are stored on the
 * device, so they survive a reload, a phone that closes the console, and an expired session.
 */
export class StoredDrafts<T> {
  readonly #login = inject(LoginService);
  readonly #name: string;
  readonly #all = signal<Record<number, T | undefined>>({});
  readonly all: Signal<Record<number, T | undefined>> = this.#all.asReadonly();

  readonly #isWritten: (value: T) => unknown;
  #writing = Promise.resolve();

  /** Values for which `isWritten` is false aren't stored on the device. They are only kept while the console is open. */
  constructor(name: string, isWritten: (value: T) => unknown = Boolean) {
    this.#name = name;
    this.#isWritten = isWritten;
    this.#login.sessionEnded.subscribe(() => this.#all.set({}));
    this.#login.sessionStarted.subscribe(() => this.#restore());
    void this.#restore();
  }

  set(id: number, value: T | undefined): void {
    this.#all.update((all) => ({ ...all, [id]: value }));
    const key = keyOfInput(this.#name);
    // Another window may have stored drafts of its own, so only this one is changed.
    const written = value !== undefined && this.#isWritten(value) ? value : undefined;
    const write = async () => store(key, { ...(await readStored<object>(key)), [id]: written });
    this.#writing = this.#writing.then(write, write);
  }

  async #restore(): Promise<void> {
    const { userId } = this.#login.user;
    const kept = userId && (await readStored<Record<number, T>>(keyOfInput(this.#name)));
    if (kept && userId === this.#login.user.userId) this.#all.update((typed) => ({ ...kept, ...typed }));
  }
}
