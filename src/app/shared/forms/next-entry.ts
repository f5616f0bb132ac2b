import type { AbstractControl, FormGroup } from '@angular/forms';

/** Of a field that was typed into while its entry was on its way: where somebody has typed on, what follows the sent text. */
export const nextOf = (value: unknown, sent: unknown): unknown =>
  typeof value === 'string' && typeof sent === 'string' && value.startsWith(sent) ? value.slice(sent.length) : value;

/**
 * For a field whose entry is about to be added. What this gives is called once it is: it empties the field, but for what has
 * been typed since, which belongs to the next entry.
 */
export function emptyOnceAdded<T>(field: AbstractControl<T>, empty?: T): () => void {
  const sent = field.value;
  return () => {
    const next = nextOf(field.value, sent) as T;
    if (field.value === sent) field.reset(empty);
    else if (next !== field.value) field.setValue(next);
  };
}

/** The same for all fields of a form; `start` holds what the next entry begins with. */
export function emptyAllOnceAdded(form: FormGroup, start: Record<string, unknown> = {}): () => void {
  const fields = Object.entries(form.controls).map(([name, field]) => emptyOnceAdded<unknown>(field, start[name]));
  return () => {
    for (const empty of fields) empty();
  };
}
