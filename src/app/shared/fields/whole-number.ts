/*
 * Accepts null, so an empty field passes; 2.5 and the text "2" fail.
 */
import type { AbstractControl } from '@angular/forms';

export const wholeNumber = ({ value }: AbstractControl) =>
  value === null || Number.isInteger(value) ? null : { whole: 'A whole number' };
