import type { ValidationErrors } from '@angular/forms';

interface Limits {
  min?: number;
  max?: number;
  requiredLength?: number;
}

/** The error texts, by priority. An unreadable date or amount also has the error "required", so its own error comes first. */
const standard: Record<string, (label: string, limits: Limits) => string> = {
  matDatepickerParse: () => 'Type a date like 3/5 or 3/5/2026',
  unreadAmount: () => 'Type a number like 1.50',
  matDatepickerMin: () => 'This day is too early',
  matDatepickerMax: () => 'This day is too late',
  required: (label) => `${label} is required`,
  email: () => 'This is not an e-mail address',
  min: (_label, { min }) => `At least ${min}`,
  max: (_label, { max }) => `At most ${max}`,
  minlength: (_label, { requiredLength }) => `At least ${requiredLength} characters`,
  maxlength: (_label, { requiredLength }) => `At most ${requiredLength} characters`,
};

/** The error text of a field. Your own validators can return the text itself: `{ taken: 'This name is taken' }`. */
export function fieldError(errors: ValidationErrors | null, label: string, own: Record<string, string> = {}): string {
  if (!errors) return '';
  const name = [...Object.keys(standard), ...Object.keys(errors)].find((known) => known in errors)!;
  const error: unknown = errors[name];
  if (own[name]) return own[name];
  if (typeof error === 'string') return error;
  return standard[name]?.(label, error as Limits) ?? `${label} is not valid`;
}
