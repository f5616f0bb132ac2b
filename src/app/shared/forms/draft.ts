import type { AbstractControl, FormControl, FormGroup } from '@angular/forms';

import { captions, typedInto } from './field';

/** Values as texts that can be compared, by name. No value is the empty text, or left out. */
export type Texts = Record<string, string | undefined>;

/** A part of what a form edits: its fields, the customer's own fields, rows that are added and removed. */
export interface Draft<T> {
  /** What the user can change, as it stands on the screen. */
  entered(): Texts;
  /** The same of a stored record. */
  stored(record: T): Texts;
  /** The entries that hold text which is no value yet, like half a name in a picker: they are the user's own too. */
  unread?(): string[];
  /** Starts afresh, from this record or from none. */
  open(record: T | undefined): void;
  /** Shows the record's values, but for the entries that are kept. */
  take(record: T, kept: ReadonlySet<string>): void;
  /** What the user calls an entry; nothing for one of another draft. */
  caption(name: string): string | undefined;
  /** A save has come to nothing: what is offered for choice may no longer be there. */
  refused?(): void;
}

export interface FieldsOptions<T> {
  form: FormGroup;
  /** The record as the form holds it, where the two differ: days, lists that come as text. */
  values?: (record: T) => object;
  /** Fields that follow from others and are nobody's entry. */
  derived?: string[];
  /** Of fields that don't tell their own, like the pickers. */
  captions?: () => Record<string, string>;
}

/** The controls of a form, each under the name that it has in the record. */
export function fieldsDraft<T>({
  form,
  values = (record) => record as object,
  ...options
}: FieldsOptions<T>): Draft<T> {
  const names = () => Object.keys(form.controls).filter((name) => !options.derived?.includes(name));
  const each = <V>(list: string[], value: (name: string) => V) =>
    Object.fromEntries(list.map((name) => [name, value(name)]));
  const held = (record: T) => {
    const given = values(record) as Record<string, unknown>;
    return each(names(), (name) => given[name] ?? (form.controls[name] as FormControl<unknown>).defaultValue ?? null);
  };
  const texts = (of: Record<string, unknown>) => each(names(), (name) => asText(of[name]));
  const entered = () => texts(form.getRawValue() as Record<string, unknown>);
  return {
    entered,
    stored: (record) => texts(held(record)),
    unread: () => names().filter((name) => isUnread(form.controls[name]!)),
    open: (record) => form.reset(record && held(record)),
    take(record, kept) {
      const [newer, shown] = [held(record), entered()];
      const changed = names().filter((name) => !kept.has(name) && asText(newer[name]) !== shown[name]);
      form.patchValue(each(changed, (name) => newer[name]));
    },
    caption: (name) => form.controls[name] && (options.captions?.()[name] ?? captions.get(form.controls[name])?.()),
  };
}

/**
 * Whether text that is no value stands in the field, or in one of the group. That a value is missing says nothing of a text.
 */
export function isUnread(control: AbstractControl): boolean {
  const { controls } = control as Partial<FormGroup>;
  if (controls) return Object.values(controls).some(isUnread);
  const errors = Object.keys(control.errors ?? {});
  return typedInto().has(control) || (control.dirty && errors.some((error) => error !== 'required'));
}

/** Servers say 1 where a switch says true; an emptied text or list is no value. */
export function asText(value: unknown): string {
  if (value === null || value === undefined || (Array.isArray(value) && !value.length)) return '';
  if (typeof value === 'boolean') return value ? '1' : '0';
  // A member that is missing is as empty as one that is null or an emptied text.
  return typeof value === 'string'
    ? value
    : JSON.stringify(value, (_name, held: unknown) => (held === '' ? undefined : (held ?? undefined)));
}
