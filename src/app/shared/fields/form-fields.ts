import type { Provider } from '@angular/core';
import { ErrorStateMatcher } from '@angular/material/core';
import { MAT_FORM_FIELD_DEFAULT_OPTIONS } from '@angular/material/form-field';

/** Shows an error only after the user has typed. Passing an empty required field with the Tab key isn't an error yet. */
export const afterTyping: ErrorStateMatcher = {
  isErrorState: (control, form) => Boolean(control?.invalid && (form?.submitted || (control.touched && control.dirty))),
};

/** The defaults of all form fields: their look, and when they show an error. */
export const formFieldDefaults: Provider = [
  { provide: MAT_FORM_FIELD_DEFAULT_OPTIONS, useValue: { appearance: 'outline', subscriptSizing: 'dynamic' } },
  { provide: ErrorStateMatcher, useValue: afterTyping },
];
