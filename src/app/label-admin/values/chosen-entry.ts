import { signal } from '@angular/core';

import { injectDialogs } from '../../shared/dialogs/dialogs';

/** The entry of a list whose form is open beside it. Before another entry is opened, the user is asked about unsaved input. */
export class ChosenEntry<T> {
  readonly #dialogs = injectDialogs();
  readonly #isChanged: () => boolean | undefined;

  /** The open entry, as a list with at most one element. With `@for`, each entry gets a new form. */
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

/** Replaces an entry by its saved version, or adds it at the end. */
export const withSaved = <T>(list: readonly T[], saved: T, id: keyof T): T[] =>
  list.some((candidate) => candidate[id] === saved[id])
    ? list.map((current) => (current[id] === saved[id] ? saved : current))
    : [...list, saved];
