import type { Provider } from '@angular/core';
import { ErrorStateMatcher } from '@angular/material/core';
import { MAT_FORM_FIELD_DEFAULT_OPTIONS } from '@angular/material/form-field';

/** Walking through an empty field is no mistake yet. */
export const afterTyping: ErrorStateMatcher = {
  isErrorState: (control, form) => Boolean(control?.invalid && (form?.submitted || (control.touched && control.dirty))),
};

/** How every field of a form looks, and when it turns red. */
export const formFieldDefaults: Provider = [
  { provide: MAT_FORM_FIELD_DEFAULT_OPTIONS, useValue: { appearance: 'outline', subscriptSizing: 'dynamic' } },
  { provide: ErrorStateMatcher, useValue: afterTyping },
];
