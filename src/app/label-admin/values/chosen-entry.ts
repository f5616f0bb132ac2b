import { signal } from '@angular/core';

import { injectDialogs } from '../../shared/dialogs/dialogs';

/** What stands in the form beside a list. Another entry takes its place only after a question, if input would be lost. */
export class ChosenEntry<T> {
  readonly #dialogs = injectDialogs();
  readonly #isChanged: () => boolean | undefined;

  /** None or one, so that a `@for` over it gives every entry a fresh form. */
  readonly entries = signal<T[]>([]);

  constructor(isChanged: () => boolean | undefined) {
    this.#isChanged = isChanged;
  }

  async choose(entry: T): Promise<void> {
    if (this.entries()[0] === entry || (this.#isChanged() && !(await this.#dialogs.confirm(question)))) return;
    this.entries.set([entry]);
  }

  clear(): void {
    this.entries.set([]);
  }
}

const question = {
  title: 'Go on without saving?',
  message: 'What you have entered here is not saved yet.',
  buttons: [
    { label: 'Keep editing', value: false },
    { label: 'Discard', value: true },
  ],
};

/** A list with a saved entry in place of its former self, or at the end. */
export const withSaved = <T>(list: readonly T[], saved: T, id: keyof T): T[] =>
  list.some((one) => one[id] === saved[id])
    ? list.map((one) => (one[id] === saved[id] ? saved : one))
    : [...list, saved];
