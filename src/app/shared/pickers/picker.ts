import {
  booleanAttribute,
  computed,
  DestroyRef,
  Directive,
  effect,
  inject,
  input,
  linkedSignal,
  model,
  output,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type AbstractControl, FormControl, NgControl, type ValidationErrors } from '@angular/forms';
import { debounceTime, Subject } from 'rxjs';

import type { ListSource } from '../../core/requests/loaded-list';
import { revalidate, typedInto } from '../fields/field';
import { holdForm } from '../forms/mistakes';
import { candidates, type Choice, matching } from './choice';

/** The field that a picker edits, as far as the picker uses it. It is a label, or an object of the parent component. */
export interface PickerTag {
  tagName?: string;
  tagId?: number | string;
  readonly?: unknown;
  required?: unknown;
  importantField?: unknown;
  syncstatus?: number;
  multi?: boolean;
}

export type PickerValue = number | number[] | null | undefined;

/**
 * The base class of form controls that choose from a long list. The user types a part of the name. The value is the id of the
 * chosen row, or with `multi` a list of ids. When the user leaves the field and only one row matches the text, that row is
 * chosen. Otherwise the text stays with an error, and the form can't be saved.
 *
 * A new picker extends this class, defines `list` and `choiceOf`, and shows `<app-picker [picker]="this" label="…" />` in its
 * template. It can also define `offers` to offer only some rows, `picked` to react to a choice, and `search` to search on the
 * server.
 */
@Directive({ host: { class: 'field', '[class.important-field]': 'isImportant()' } })
export abstract class Picker<Row, Tag extends PickerTag = PickerTag> {
  /** All rows, also those that aren't offered: they are still shown if they are the value. */
  abstract readonly list: ListSource<Row>;
  protected abstract choiceOf(row: Row): Choice;
  /** Whether the row can be chosen. By default, every row can. */
  protected offers?(row: Row): boolean;
  /** The reason why a row can't be chosen. It is shown to a user who types the name of this row. */
  protected whyNot?(row: Row): string;
  /** Called when the user has chosen this row, or has emptied the field. */
  protected picked?(row: Row | null): void;
  /** Called when the user has removed this row from a `multi` picker. */
  protected removed?(row: Row): void;
  /**
   * Loads the rows that match the text from the server into `list`. Such a list may lack the row of the current value, so pass
   * that row to `remember`.
   */
  protected search?(text: string): void;
  /** The value when nothing is chosen. */
  protected readonly nothing: 0 | null = null;

  readonly value = model<PickerValue>();
  readonly tag = input<Tag>();
  readonly multi = input(false, { transform: booleanAttribute });
  readonly readonly = input(false, { transform: booleanAttribute });
  /** The user wants the value to be copied from the other account again. */
  readonly syncRefresh = output<Tag>();

  // Angular's form directives bind to these members by their names.
  readonly required = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly touched = input(false);
  readonly dirty = input(false);
  readonly errors = input<readonly { kind: string; context?: unknown }[]>([]);
  readonly touch = output();

  readonly isMulti = computed(() => this.multi() || Boolean(this.tag()?.multi));
  readonly isReadonly = computed(() => this.readonly() || Number(this.tag()?.readonly) === 1);
  readonly isRequired = computed(() => this.required() || Boolean(Number(this.tag()?.required)));
  protected readonly isImportant = computed(() => Number(this.tag()?.importantField) === 1);
  readonly changedByUser = signal(false);

  /** Rows that may be missing in the list, because they were just created or found by an earlier search. */
  readonly #remembered = signal<Row[]>([]);
  readonly #ids = computed(() => [this.value() ?? []].flat().map(Number).filter(Boolean));
  readonly #choices = computed(() =>
    this.list
      .rows()
      .filter((row) => this.offers?.(row) ?? true)
      .map((row) => ({ ...this.choiceOf(row), row })),
  );
  readonly chosen = computed(() =>
    this.#ids().flatMap((id) => {
      const isIt = (row: Row) => Number(this.choiceOf(row).id) === id;
      const row = this.list.rows().find(isIt) ?? this.#remembered().find(isIt);
      return row ? [{ ...this.choiceOf(row), row }] : [];
    }),
  );
  /** The chosen row. Undefined with `multi`. */
  readonly row = computed(() => (this.isMulti() ? undefined : this.chosen()[0]?.row));

  /** The text that the user has typed and that isn't a choice yet. */
  readonly typed = linkedSignal<PickerValue, string>({ source: this.value, computation: () => '' });
  readonly #typing = new Subject<string>();
  /** The typed text after a short pause. The list is searched for it. */
  readonly #searched = signal('');
  readonly text = computed(() => this.typed() || (this.isMulti() ? '' : (this.chosen()[0]?.text ?? '')));

  /** The choices that the typed text can mean. Empty while the list is loading. */
  readonly #candidates = computed(() => {
    const typed = this.typed().trim();
    const isStale = this.search && (this.#searched() !== typed || this.list.loading() || this.list.failure());
    if (!typed || isStale) return [];
    const offered = candidates(this.#choices(), typed);
    return offered.length ? offered : candidates(this.#retired(), typed);
  });
  /** The choices before the user changed the field. */
  readonly #original = signal<(Choice & { row: Row })[]>([]);
  /** Original choices that are no longer offered. The user can type their names to get them back. */
  readonly #retired = computed(() => this.#original().filter(({ row }) => this.whyNot?.(row)));
  /** The error text if the typed text doesn't lead to a choice. */
  readonly doubt = computed(() => {
    const [typed, { length }] = [this.typed().trim(), this.#candidates()];
    if (!typed || length === 1) return '';
    if (length) return 'Several entries fit. Choose one from the list.';
    if (this.list.failure()) return "The list couldn't be loaded";
    return this.list.loading() || (this.search && !this.isSettled())
      ? 'The list is still loading'
      : this.refusals().length === 1
        ? this.refusals()[0]!
        : `Nothing found for "${typed}"`;
  });
  /** The reasons why the rows that match the typed text can't be chosen. */
  readonly refusals = computed(() => {
    if (!this.whyNot) return [];
    const all = this.list.rows().map((row) => ({ ...this.choiceOf(row), row }));
    return candidates(all, this.typed()).flatMap(({ row }) => this.whyNot!(row) || []);
  });

  readonly #binding = inject(NgControl, { self: true, optional: true });
  /** Used if the picker isn't bound to a form control. */
  readonly #own = new FormControl(null);

  constructor() {
    if (!this.#binding) holdForm(this.#own);
    this.#typing.pipe(debounceTime(300), takeUntilDestroyed()).subscribe((text) => {
      this.#searched.set(text);
      if (text) this.search?.(text);
    });
    effect(() => {
      this.#error();
      untracked(() => this.#validate());
    });
    effect(() => {
      if (!this.typed()) untracked(() => this.#registerTyping(false));
    });
    // If nothing is found, a colleague may have just added the entry. So the list is loaded again, but only once while the user
    // goes on typing the same name.
    let missed = '';
    effect(() => {
      const text = this.#searched();
      if (!text) missed = '';
      if (!text || this.search || this.list.failure() || !this.isSettled() || this.offered(true).choices.length) return;
      if (missed && text.startsWith(missed)) return;
      missed = text;
      untracked(() => this.list.retry());
    });
    effect(() => {
      if (!this.dirty()) this.#original.set(this.chosen());
    });
    // The form has been saved or reset.
    effect(() => {
      if (this.dirty()) return;
      this.typed.set('');
      this.changedByUser.set(false);
    });
    inject(DestroyRef).onDestroy(() => {
      this.#registerTyping(false);
      const control = this.#control;
      if (!control?.hasValidator(this.#validator)) return;
      control.removeValidators(this.#validator);
      // Fields are destroyed during change detection, when the form must not change. So wait for the end.
      if (control.hasError('unpicked')) queueMicrotask(() => revalidate(control));
    });
  }

  /** The choices that the open list shows. Without `all`, the list is empty until the user types. */
  offered(all: boolean) {
    const text = this.typed() ? this.#searched() : all ? '' : this.text();
    if (!text && !all) return { choices: [], more: 0 };
    return matching(this.#choices(), this.search ? '' : text);
  }

  /** Whether the list shows the result for the typed text, and not for an earlier one. */
  readonly isSettled = computed(() => this.#searched() === this.typed().trim() && !this.list.loading());

  /** Whether this row matches the typed text. The list may still show the result for an earlier text. */
  mayMean(row: Row): boolean {
    return !this.typed() || this.isSettled() || this.#candidates().some((candidate) => candidate.row === row);
  }

  type(text: string): void {
    if (!text.trim() && !this.isMulti() && this.#ids().length) this.choose(null);
    this.typed.set(text);
    this.#registerTyping(text !== '');
    this.#typing.next(text.trim());
    this.#control?.markAsDirty();
    this.#validate();
  }

  /** Chooses the row that the typed text means, if there is only one. */
  takeTyped(): void {
    if (this.doubt()) return;
    const [meant] = this.#candidates();
    if (meant) this.choose(meant.row);
    else this.typed.set('');
  }

  choose(row: Row | null): void {
    const ids = row ? [Number(this.choiceOf(row).id)] : [];
    if (row) this.remember(row);
    this.#set(this.isMulti() ? [...this.#ids(), ...ids] : ids);
    this.picked?.(row);
  }

  remove(row: Row): void {
    this.#set(this.#ids().toSpliced(this.#ids().indexOf(Number(this.choiceOf(row).id)), 1));
    this.removed?.(row);
  }

  protected remember(row: Row): void {
    this.#remembered.update((rows) => [row, ...rows]);
  }

  /** For a picker that can also get its value from another input. */
  protected follow(given: () => PickerValue): void {
    const id = computed(given);
    effect(() => {
      if (id() !== undefined) this.value.set(id());
    });
  }

  #set(ids: number[]): void {
    this.typed.set('');
    this.#searched.set('');
    this.#typing.next('');
    this.changedByUser.set(true);
    this.value.set(this.isMulti() ? ids : (ids[0] ?? this.nothing));
    this.#validate();
  }

  /** Registers in `typedInto` whether the field contains typed text, so that no newer value replaces it. */
  #registerTyping(isTyped: boolean): void {
    const control = this.#control;
    if (!control || typedInto().has(control) === isTyped) return;
    typedInto.update(
      (others) => new Set(isTyped ? [...others, control] : [...others].filter((other) => other !== control)),
    );
  }

  get #control(): AbstractControl | null {
    return this.#binding ? this.#binding.control : this.#own;
  }

  /** Angular's `required` accepts 0, which means "none" for some pickers. So it is checked here. */
  readonly #error = computed((): ValidationErrors | null => {
    if (this.doubt()) return { unpicked: this.doubt() };
    return this.required() && this.value() === 0 ? { required: true } : null;
  });
  readonly #validator = ({ value }: AbstractControl) => {
    const error = untracked(this.#error);
    // After a change by code, the control has the new value before the picker does.
    return error?.['required'] && value !== 0 ? null : error;
  };

  #validate(): void {
    const control = this.#control;
    if (!control || (!this.#error() && !control.hasValidator(this.#validator))) return;
    control.addValidators(this.#validator);
    revalidate(control);
  }
}
