import type { AbstractControl, FormGroup } from '@angular/forms';

import { asText } from './draft';

/** The part of a text that was typed after the first part was sent. Other values are returned unchanged. */
export const nextOf = (value: unknown, sent: unknown): unknown =>
  typeof value === 'string' && typeof sent === 'string' && value.startsWith(sent) ? value.slice(sent.length) : value;

/** What was typed into the fields of a form since their values were sent, without those that haven't changed. */
export function typedSince(form: FormGroup, sent: object): Record<string, unknown> {
  const before = sent as Record<string, unknown>;
  const changed = Object.entries(form.getRawValue() as object).filter(
    ([name, value]) => asText(value) !== asText(before[name]),
  );
  return Object.fromEntries(changed.map(([name, value]) => [name, nextOf(value, before[name])]));
}

/**
 * Call it before the value of a field is sent, and call the returned function after the answer. That function empties the
 * field, but keeps text that was typed meanwhile, because it belongs to the next entry.
 */
export function emptyOnceAdded<T>(field: AbstractControl<T>, empty?: T): () => void {
  const sent = field.value;
  return () => {
    const next = nextOf(field.value, sent) as T;
    if (field.value === sent) field.reset(empty);
    else if (next !== field.value) field.setValue(next);
  };
}

/** The same for all fields of a form. `start` has the initial values of the next entry. */
export function emptyAllOnceAdded(form: FormGroup, start: Record<string, unknown> = {}): () => void {
  const fields = Object.entries(form.controls).map(([name, field]) => emptyOnceAdded<unknown>(field, start[name]));
  return () => {
    for (const empty of fields) empty();
  };
}
