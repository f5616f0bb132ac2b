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
import { typedInto } from '../forms/field';
import { holdForm, revalidate } from '../forms/mistakes';
import { candidates, type Choice, matching } from './choice';

/** What a picker reads of the field that it edits: a label, or a small object of the host's own. */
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
 * A form control that chooses from a long list by a part of the name. Its value is the id of the chosen row, or with
 * `multi` a list of ids. Text that is typed and left takes the one row that it can mean; else it holds the form.
 *
 * A new picker extends this, names its `list` and its `choiceOf`, and shows `<app-picker [picker]="this" label="…" />`.
 * Where needed it has `offers` to narrow the list, `picked` to tell its host more, and `search` to let the server look.
 */
@Directive({ host: { class: 'field', '[class.important-field]': 'isImportant()' } })
export abstract class Picker<Row, Tag extends PickerTag = PickerTag> {
  /** All rows, also those that are only shown when they are the value. */
  abstract readonly list: ListSource<Row>;
  protected abstract choiceOf(row: Row): Choice;
  /** Whether the row can be chosen. */
  protected offers?(row: Row): boolean;
  /** Why a row that isn't offered can't be chosen, where whoever types its name should know. */
  protected whyNot?(row: Row): string;
  /** The user has chosen this row, or none. */
  protected picked?(row: Row | null): void;
  /** The user has taken away this row's chip. */
  protected removed?(row: Row): void;
  /** Loads `list` with what the server finds for the text. Give the row of a written value to `remember`. */
  protected search?(text: string): void;
  /** The value of an emptied field. */
  protected readonly nothing: 0 | null = null;

  readonly value = model<PickerValue>();
  readonly tag = input<Tag>();
  readonly multi = input(false, { transform: booleanAttribute });
  readonly readonly = input(false, { transform: booleanAttribute });
  /** The mark of a synced value has been clicked. */
  readonly syncRefresh = output<Tag>();

  // A form binding sets and hears these by their names.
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

  /** Rows that the list may lack: just created, or found by an earlier search. */
  readonly #remembered = signal<Row[]>([]);
  readonly #ids = computed(() => [this.value() ?? []].flat().map(Number).filter(Boolean));
  /** A form may hold many pickers: each works its choices out when somebody turns to it. */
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
  /** The chosen row, where only one can be chosen. */
  readonly row = computed(() => (this.isMulti() ? undefined : this.chosen()[0]?.row));

  /** What the user has typed in place of the choice that stands. */
  readonly typed = linkedSignal<PickerValue, string>({ source: this.value, computation: () => '' });
  readonly #typing = new Subject<string>();
  /** The same, once the user has paused. */
  readonly #sought = signal('');
  readonly text = computed(() => this.typed() || (this.isMulti() ? '' : (this.chosen()[0]?.text ?? '')));

  /** What the typed text can mean; nothing while that isn't known. */
  readonly #candidates = computed(() => {
    const typed = this.typed().trim();
    const isStale = this.search && (this.#sought() !== typed || this.list.loading() || this.list.failure());
    if (!typed || isStale) return [];
    const offered = candidates(this.#choices(), typed);
    return offered.length ? offered : candidates(this.#refused(), typed);
  });
  /** What stood here before the user changed it. */
  readonly #held = signal<(Choice & { row: Row })[]>([]);
  /** Of that, what nobody could choose anew: whoever types it again gets it back. */
  readonly #refused = computed(() => this.#held().filter(({ row }) => this.whyNot?.(row)));
  /** Why the typed text is no choice. */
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
  /** Why the rows that the typed text can mean aren't offered, as far as that is known. */
  readonly refusals = computed(() => {
    if (!this.whyNot) return [];
    const all = this.list.rows().map((row) => ({ ...this.choiceOf(row), row }));
    return candidates(all, this.typed()).flatMap(({ row }) => this.whyNot!(row) || []);
  });

  readonly #binding = inject(NgControl, { self: true, optional: true });
  /** Stands in where the picker isn't bound to a control. */
  readonly #own = new FormControl(null);

  constructor() {
    if (!this.#binding) holdForm(this.#own);
    this.#typing.pipe(debounceTime(300), takeUntilDestroyed()).subscribe((text) => {
      this.#sought.set(text);
      if (text) this.search?.(text);
    });
    effect(() => {
      this.#mistake();
      untracked(() => this.#validate());
    });
    effect(() => {
      if (!this.typed()) untracked(() => this.#tell(false));
    });
    // Whoever isn't found may have been entered since the list came. What begins like a text that was looked for isn't there
    // either.
    let missed = '';
    effect(() => {
      const text = this.#sought();
      if (!text) missed = '';
      if (!text || this.search || this.list.failure() || !this.isSettled() || this.offered(true).choices.length) return;
      if (missed && text.startsWith(missed)) return;
      missed = text;
      untracked(() => this.list.retry());
    });
    effect(() => {
      if (!this.dirty()) this.#held.set(this.chosen());
    });
    // The form has been saved or reset.
    effect(() => {
      if (this.dirty()) return;
      this.typed.set('');
      this.changedByUser.set(false);
    });
    inject(DestroyRef).onDestroy(() => {
      this.#tell(false);
      const control = this.#control;
      if (!control?.hasValidator(this.#validator)) return;
      control.removeValidators(this.#validator);
      // A field goes while the page is being drawn, which is no time to change its form.
      if (control.hasError('unpicked')) queueMicrotask(() => revalidate(control));
    });
  }

  /** What the list shows; without `all`, nothing until there is a text. */
  offered(all: boolean) {
    const text = this.typed() ? this.#sought() : all ? '' : this.text();
    if (!text && !all) return { choices: [], more: 0 };
    return matching(this.#choices(), this.search ? '' : text);
  }

  /** Whether the list has caught up with the typing. */
  readonly isSettled = computed(() => this.#sought() === this.typed().trim() && !this.list.loading());

  /** Whether the typed text can mean this row: the list may still show what fitted the letters before. */
  mayMean(row: Row): boolean {
    return !this.typed() || this.isSettled() || this.#candidates().some((candidate) => candidate.row === row);
  }

  type(text: string): void {
    if (!text.trim() && !this.isMulti() && this.#ids().length) this.choose(null);
    this.typed.set(text);
    this.#tell(text !== '');
    this.#typing.next(text.trim());
    this.#control?.markAsDirty();
    this.#validate();
  }

  /** Takes what the typed text leaves no doubt about. */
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

  /** For a picker that can also be given its value by another input. */
  protected follow(given: () => PickerValue): void {
    const id = computed(given);
    effect(() => {
      if (id() !== undefined) this.value.set(id());
    });
  }

  #set(ids: number[]): void {
    this.typed.set('');
    this.#sought.set('');
    this.#typing.next('');
    this.changedByUser.set(true);
    this.value.set(this.isMulti() ? ids : (ids[0] ?? this.nothing));
    this.#validate();
  }

  /** Who writes the value must know that it would replace the typed text. */
  #tell(isTyped: boolean): void {
    const control = this.#control;
    if (!control || typedInto().has(control) === isTyped) return;
    typedInto.update(
      (others) => new Set(isTyped ? [...others, control] : [...others].filter((one) => one !== control)),
    );
  }

  get #control(): AbstractControl | null {
    return this.#binding ? this.#binding.control : this.#own;
  }

  /** The form's own rule takes 0 for a value. */
  readonly #mistake = computed((): ValidationErrors | null => {
    if (this.doubt()) return { unpicked: this.doubt() };
    return this.required() && this.value() === 0 ? { required: true } : null;
  });
  readonly #validator = ({ value }: AbstractControl) => {
    const mistake = untracked(this.#mistake);
    // A written value reaches the control before it reaches the picker.
    return mistake?.['required'] && value !== 0 ? null : mistake;
  };

  #validate(): void {
    const control = this.#control;
    if (!control || (!this.#mistake() && !control.hasValidator(this.#validator))) return;
    control.addValidators(this.#validator);
    revalidate(control);
  }
}
