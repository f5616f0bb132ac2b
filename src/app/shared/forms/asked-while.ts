import { toSignal } from '@angular/core/rxjs-interop';
import type { FormGroup } from '@angular/forms';

/**
 * Fields that only some choices ask for. The others are disabled: they keep their values and hold no form.
 * The template shows each in `@if (control.enabled)`.
 */
export function askedWhile<F extends FormGroup>(
  form: F,
  asked: (values: ReturnType<F['getRawValue']>) => { [Name in keyof F['controls']]?: unknown },
): void {
  const follow = () => {
    for (const [name, isAsked] of Object.entries(asked(form.getRawValue() as ReturnType<F['getRawValue']>))) {
      const control = form.controls[name]!;
      if (control.enabled !== Boolean(isAsked)) control[isAsked ? 'enable' : 'disable']({ emitEvent: false });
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
