import type { AbstractControl, FormControl, FormGroup } from '@angular/forms';

import { captions, typedInto } from '../fields/field';

/** Values by name, as texts that can be compared. An empty value is an empty text or missing. */
export type Texts = Record<string, string | undefined>;

/** One part of an `Editor`'s input: the form's own controls, the fields that the customer has added, or a list of ticks. */
export interface Draft<T> {
  /** The present values on the screen. */
  entered(): Texts;
  /** The values of a stored record, for comparison with `entered`. */
  stored(record: T): Texts;
  /** The names of fields with text that isn't a valid value yet, such as half a name in a picker. They count as changed. */
  unread?(): string[];
  /** Resets the fields to this record, or empties them for a new one. */
  open(record: T | undefined): void;
  /** Takes over the values of a newer version of the record, except for the fields in `kept`. */
  take(record: T, kept: ReadonlySet<string>): void;
  /** The caption of a field on the screen. Undefined if the field belongs to another draft. */
  caption(name: string): string | undefined;
  /** Called after a failed save. The lists of choices may be outdated and can be loaded again here. */
  refused?(): void;
}

export interface FieldsOptions<T> {
  form: FormGroup;
  /** Converts a record to the form's values, if they differ: for example days, or lists that the server sends as text. */
  values?: (record: T) => object;
  /** Fields that are computed from others. They never count as changed. */
  derived?: string[];
  /** The captions of fields that don't register their own, such as pickers. */
  captions?: () => Record<string, string>;
}

/** The draft of the form's own controls. Each control has the name of the record's field. */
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

/** Several drafts as one. */
export function joinedDraft<T>(drafts: Draft<T>[]): Required<Draft<T>> {
  const texts = (read: (draft: Draft<T>) => Texts) => Object.assign({}, ...drafts.map(read)) as Texts;
  return {
    entered: () => texts((draft) => draft.entered()),
    stored: (record) => texts((draft) => draft.stored(record)),
    unread: () => drafts.flatMap((draft) => draft.unread?.() ?? []),
    open: (record) => drafts.forEach((draft) => draft.open(record)),
    take: (record, kept) => drafts.forEach((draft) => draft.take(record, kept)),
    caption: (name) => drafts.map((draft) => draft.caption(name)?.trim()).find(Boolean),
    refused: () => drafts.forEach((draft) => draft.refused?.()),
  };
}

/** Whether a field, or a field of the group, contains text that isn't a valid value. The error "required" doesn't count. */
export function isUnread(control: AbstractControl): boolean {
  const { controls } = control as Partial<FormGroup>;
  if (controls) return Object.values(controls).some(isUnread);
  const errors = Object.keys(control.errors ?? {});
  return typedInto().has(control) || (control.dirty && errors.some((error) => error !== 'required'));
}

/** A value as text for comparison. `true` equals 1, as servers send it. Null, an empty text and an empty list are equal. */
export function asText(value: unknown): string {
  if (value === null || value === undefined || (Array.isArray(value) && !value.length)) return '';
  if (typeof value === 'boolean') return value ? '1' : '0';
  // In objects, a missing field, null and an empty text are equal too.
  return typeof value === 'string'
    ? value
    : JSON.stringify(value, (_name, held: unknown) => (held === '' ? undefined : (held ?? undefined)));
}
