import { computed, signal } from '@angular/core';

import type { Draft, Texts } from '../shared/forms/draft';
import type { Label, LabelValue, ValuedLabel } from './label.model';
import { heldText, holding } from './label-values';

export const entryName = (tagId: number): string => `label ${tagId}`;

/** The customer's own fields in a form: give it to the `Editor` among its `drafts`, and to `app-additional-fields`. */
export class LabelDraft<T> implements Draft<T> {
  readonly #valuesOf: (record: T) => LabelValue[] | undefined;

  /** What the value editor starts from. */
  readonly given = signal<LabelValue[]>([]);
  /** What it has handed on since: the offered labels that hold a value. */
  readonly handedOn = signal<ValuedLabel[] | undefined>(undefined);
  /** One of them without a value has been emptied. */
  readonly offered = signal<Label[]>([]);
  /** How many saves have come to nothing: a colleague may have removed one of the offered labels. */
  readonly refusals = signal(0);
  /** The labels whose text can't be read. */
  readonly mistakes = signal<ReadonlySet<number>>(new Set());

  readonly offeredIds = computed(() => this.offered().map(({ tagId }) => tagId));
  /** The values of the offered labels; until the value editor has spoken, the stored ones. */
  readonly values = computed<LabelValue[]>(() => this.handedOn() ?? this.given());
  /** The same with their labels, for a request that replaces the offered ones; nothing while it isn't known which these are. */
  readonly offeredValues = computed(() => {
    const values = new Map(this.values().map((value) => [value.tagId, value]));
    return this.offered().length ? holding(this.offered(), values) : undefined;
  });
  /** With those that the form doesn't offer, for a request that replaces them all. */
  readonly allValues = computed(() => {
    const handedOn = this.handedOn();
    return handedOn
      ? [...handedOn, ...this.given().filter(({ tagId }) => !this.offeredIds().includes(tagId))]
      : this.given();
  });

  constructor(valuesOf: (record: T) => LabelValue[] | undefined) {
    this.#valuesOf = valuesOf;
  }

  entered(): Texts {
    const held = texts(this.values());
    return Object.fromEntries(this.offeredIds().map((id) => [entryName(id), held[entryName(id)]]));
  }

  stored(record: T): Texts {
    return texts(this.#valuesOf(record) ?? []);
  }

  unread(): string[] {
    return [...this.mistakes()].map(entryName);
  }

  open(record: T | undefined): void {
    this.#show((record && this.#valuesOf(record)) ?? []);
  }

  take(record: T, kept: ReadonlySet<string>): void {
    const isKept = ({ tagId }: LabelValue) => kept.has(entryName(tagId));
    this.#show([...this.values().filter(isKept), ...(this.#valuesOf(record) ?? []).filter((value) => !isKept(value))]);
  }

  caption(name: string): string | undefined {
    return this.offered().find(({ tagId }) => entryName(tagId) === name)?.tagName;
  }

  refused(): void {
    this.refusals.update((count) => count + 1);
  }

  #show(values: LabelValue[]): void {
    this.given.set([...values]);
    this.handedOn.set(undefined);
  }
}

const texts = (values: LabelValue[]): Texts =>
  Object.fromEntries(values.map((value) => [entryName(value.tagId), heldText(value)]));
