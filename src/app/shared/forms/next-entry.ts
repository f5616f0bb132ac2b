import type { AbstractControl, FormGroup } from '@angular/forms';

/**
 * For a field whose entry is about to be added. What this gives is called once it is: it empties the field, but for what has
 * been typed since, which belongs to the next entry.
 */
export function emptyOnceAdded<T>(field: AbstractControl<T>, empty?: T): () => void {
  const sent = field.value;
  return () => {
    const { value } = field;
    if (value === sent) field.reset(empty);
    else if (typeof value === 'string' && typeof sent === 'string' && value.startsWith(sent))
      field.setValue(value.slice(sent.length) as T);
  };
}

/** The same for all fields of a form; `start` holds what the next entry begins with. */
export function emptyAllOnceAdded(form: FormGroup, start: Record<string, unknown> = {}): () => void {
  const fields = Object.entries(form.controls).map(([name, field]) => emptyOnceAdded<unknown>(field, start[name]));
  return () => {
    for (const empty of fields) empty();
  };
}
