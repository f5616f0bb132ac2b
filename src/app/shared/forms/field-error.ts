import type { ValidationErrors } from '@angular/forms';

interface Limits {
  min?: number;
  max?: number;
  requiredLength?: number;
}

/** The first that applies is shown: a date or an amount that can't be read is also a missing one. */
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

/**
 * What is wrong with a field, in words. A validator of your own gives its sentence as the error: `{ taken: 'This name is taken'
 * }`.
 */
export function fieldError(errors: ValidationErrors | null, label: string, own: Record<string, string> = {}): string {
  if (!errors) return '';
  const name = [...Object.keys(standard), ...Object.keys(errors)].find((known) => known in errors)!;
  const error: unknown = errors[name];
  if (own[name]) return own[name];
  if (typeof error === 'string') return error;
  return standard[name]?.(label, error as Limits) ?? `${label} is not valid`;
}
