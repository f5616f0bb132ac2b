import { computed, signal } from '@angular/core';

import type { Draft, Texts } from '../shared/forms/draft';
import type { Label, LabelValue, ValuedLabel } from './label.model';
import { heldText, holding } from './label-values';

export const entryName = (tagId: number): string => `label ${tagId}`;

/**
 * The state of the customer's own fields (labels) in a form. Pass it to the `Editor` in its `drafts`, and to
 * `app-additional-fields`.
 */
export class LabelDraft<T> implements Draft<T> {
  readonly #valuesOf: (record: T) => LabelValue[] | undefined;

  /** The stored values, with which the fields are filled. */
  readonly given = signal<LabelValue[]>([]);
  /** The present values of the offered labels, without empty ones. Undefined until the fields have reported them. */
  readonly handedOn = signal<ValuedLabel[] | undefined>(undefined);
  /** The labels that the form offers. If one of them has no value, the user has cleared it. */
  readonly offered = signal<Label[]>([]);
  /** The number of failed saves. After each, the labels are reloaded, because a colleague may have removed one of them. */
  readonly refusals = signal(0);
  /** The ids of the labels with invalid text. */
  readonly mistakes = signal<ReadonlySet<number>>(new Set());

  readonly offeredIds = computed(() => this.offered().map(({ tagId }) => tagId));
  /** The values of the offered labels. Until the fields have reported them, these are the stored values. */
  readonly values = computed<LabelValue[]>(() => this.handedOn() ?? this.given());
  /**
   * The same values with their labels, for a request that replaces all offered labels. Undefined until it is known which labels
   * are offered.
   */
  readonly offeredValues = computed(() => {
    const values = new Map(this.values().map((value) => [value.tagId, value]));
    return this.offered().length ? holding(this.offered(), values) : undefined;
  });
  /** The values including those that the form doesn't offer, for a request that replaces all values of the record. */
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
