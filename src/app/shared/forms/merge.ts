import type { Texts } from './draft';

interface State {
  /** The values of the record when it was last loaded or saved. */
  stored: Texts;
  /** The values of the save that is running. Undefined if none is. */
  sent: Texts | undefined;
  /** The fields that a colleague has saved while this user was changing them. */
  clashes: readonly string[];
}

/**
 * What a form knows of a record that colleagues change too: a three-way merge of the stored values, this user's changes and a
 * newer version. `entered` are always the values on the screen. A `Merge` never changes: each step returns the next one.
 */
export class Merge implements State {
  readonly #isCheckBox: (name: string) => boolean;
  readonly stored: Texts;
  readonly sent: Texts | undefined;
  readonly clashes: readonly string[];

  /** In a check box, "0" and an empty value are equal. */
  constructor(isCheckBox: (name: string) => boolean, { stored = {}, sent, clashes = [] }: Partial<State> = {}) {
    this.#isCheckBox = isCheckBox;
    this.stored = stored;
    this.sent = sent;
    this.clashes = clashes;
  }

  /** The fields with unsaved changes. `unread` are fields with text that isn't a value yet. They count as changed. */
  unsaved(entered: Texts, unread: readonly string[] = []): string[] {
    // A field that is changed back during a save differs from what is being stored, so it is unsaved too.
    const known = this.sent ? [this.stored, this.sent] : [this.stored];
    return Object.keys(entered).filter(
      (name) => unread.includes(name) || known.some((texts) => this.#differ(name, entered, texts)),
    );
  }

  /** The fields that the user has changed since the running save was sent. */
  changedSince(entered: Texts): string[] {
    return Object.keys(entered).filter((name) => this.#differ(name, entered, this.sent ?? entered));
  }

  /** A save begins. */
  send(entered: Texts): Merge {
    return this.#with({ sent: entered });
  }

  /** The save has ended, with or without success. */
  end(): Merge {
    return this.#with({ sent: undefined });
  }

  /** These values are stored now: those of a record that was opened, or by default those that were sent. */
  settle(stored: Texts = { ...this.stored, ...this.sent }): Merge {
    return this.#with({ stored, clashes: [] });
  }

  /** A newer version was loaded, and is on the screen already, except in the fields `own` that the user has changed. */
  take(newer: Texts, entered: Texts, own: readonly string[]): Merge {
    // Not a colleague's change: a value that the server has trimmed, or this user's own save that arrives by an event first.
    const isKnown = (name: string) =>
      [this.stored, this.sent].some(
        (texts) => texts && this.#text(name, texts).trim() === this.#text(name, newer).trim(),
      );
    const isClash = (name: string) =>
      this.#differ(name, entered, newer) && (this.clashes.includes(name) || !isKnown(name));
    // During a save, values of a colleague must not count as the user's newer input.
    const others = Object.fromEntries(Object.entries(entered).filter(([name]) => !own.includes(name)));
    return this.#with({ stored: newer, sent: this.sent && { ...this.sent, ...others }, clashes: own.filter(isClash) });
  }

  /** The user has discarded the changes in these fields. */
  discard(names: readonly string[]): Merge {
    return this.#with({ clashes: this.clashes.filter((name) => !names.includes(name)) });
  }

  #with(change: Partial<State>): Merge {
    const { stored, sent, clashes } = this;
    return new Merge(this.#isCheckBox, { stored, sent, clashes, ...change });
  }

  #differ(name: string, before: Texts, after: Texts): boolean {
    return this.#text(name, before) !== this.#text(name, after);
  }

  #text(name: string, texts: Texts): string {
    const text = texts[name] ?? '';
    return text === '0' && this.#isCheckBox(name) ? '' : text;
  }
}
