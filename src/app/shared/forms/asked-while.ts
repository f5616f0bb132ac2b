import { toSignal } from '@angular/core/rxjs-interop';
import type { FormGroup } from '@angular/forms';

import { applyIf } from './controls';

/**
 * `applyIf` for all fields of a form that only some choices ask for, again after each change.
 * The template shows each in `@if (control.enabled)`.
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

/** For a template that reads the state of these controls: it is drawn again whenever the form changes. */
export function followedControls<F extends FormGroup>(form: F): () => F['controls'] {
  const events = toSignal(form.events);
  return () => (events(), form.controls);
}
