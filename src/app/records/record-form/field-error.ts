import type { AbstractControl } from '@angular/forms';

/** What is wrong with a field, in words for the place beside it. */
export function fieldError({ errors }: AbstractControl, label: string): string {
  if (errors?.['matDatepickerParse']) return 'Type a date like 3/5 or 3/5/2026';
  if (errors?.['matDatepickerMin']) return 'Before the arrival';
  if (errors?.['required']) return `${label} is required`;
  if (errors?.['pattern']) return 'This is not an e-mail address';
  return '';
}
