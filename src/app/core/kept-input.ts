import { inject, type Signal, signal } from '@angular/core';

import { LoginService } from './login.service';
import { keyOfInput, readStored, store } from './preferences';

/**
 * What the signed-in user has written and not sent, by the id of what it is for. The device keeps it, as a phone closes the
 * console when it likes, and they find it again after a sign-in that ran out.
 */
export class KeptInput<T> {
  readonly #login = inject(LoginService);
  readonly #name: string;
  readonly #all = signal<Record<number, T | undefined>>({});
  readonly all: Signal<Record<number, T | undefined>> = this.#all.asReadonly();

  readonly #isWritten: (value: T) => unknown;
  #writing = Promise.resolve();

  /** What `isWritten` says no to is kept as long as the console is open: the device, and who signs out, care for input only. */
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
    // Another window keeps its own there too.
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
