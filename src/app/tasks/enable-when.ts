import type { FormGroup } from '@angular/forms';

/** Enables each named control only while its rule holds. Disabled controls aren't validated, and keep their values. */
export function enableWhen<F extends FormGroup>(
  form: F,
  rules: (values: ReturnType<F['getRawValue']>) => Partial<Record<keyof F['controls'], unknown>>,
): void {
  const apply = () => {
    for (const [name, isAsked] of Object.entries(rules(form.getRawValue() as ReturnType<F['getRawValue']>))) {
      const control = form.controls[name]!;
      if (control.enabled !== Boolean(isAsked)) control[isAsked ? 'enable' : 'disable']({ emitEvent: false });
    }
  };
  apply();
  form.valueChanges.subscribe(apply);
}
