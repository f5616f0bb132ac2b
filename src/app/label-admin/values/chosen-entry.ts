import { inject, signal } from '@angular/core';

import { RunningSaves } from '../../core/requests/running-saves';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import type { AnyEditor } from '../../shared/forms/editor';

/** The entry of a list whose form is open beside it. Before another entry is opened, the user is asked about unsaved input. */
export class ChosenEntry<T> {
  readonly #dialogs = injectDialogs();
  readonly #runningSaves = inject(RunningSaves);
  readonly #form: () => AnyEditor | undefined;

  /** The open entry, as a list with at most one element. With `@for`, each entry gets a new form. */
  readonly entries = signal<T[]>([]);

  constructor(form: () => AnyEditor | undefined) {
    this.#form = form;
  }

  async choose(entry: T): Promise<void> {
    if (this.entries()[0] === entry) return;
    const form = this.#form();
    if (form?.changed() && !(await this.#runningSaves.settled(form.isSent()))) return;
    if (!form?.changed() || (await this.#dialogs.confirm(question))) this.entries.set([entry]);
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
