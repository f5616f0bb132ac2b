import { toSignal } from '@angular/core/rxjs-interop';
import type { FormGroup } from '@angular/forms';

import { applyIf } from './controls';

/**
 * For a form in which some fields are needed only for certain choices. After each change, `asked` says which fields are needed,
 * and the others are disabled. The template shows each of them in `@if (control.enabled)`.
 */
export function askedWhile<F extends FormGroup>(
  form: F,
  asked: (values: ReturnType<F['getRawValue']>) => { [Name in keyof F['controls']]?: unknown },
): void {
  const follow = () => {
    for (const [name, isAsked] of Object.entries(asked(form.getRawValue() as ReturnType<F['getRawValue']>))) {
      applyIf(isAsked, form.controls[name]!);
    }
  };
  form.valueChanges.subscribe(follow);
  follow();
}

/** The controls of a form for a template that reads their state. The template is updated whenever the form changes. */
export function followedControls<F extends FormGroup>(form: F): () => F['controls'] {
  const events = toSignal(form.events);
  return () => (events(), form.controls);
}
