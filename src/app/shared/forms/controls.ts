import { type AbstractControl, FormControl, type ValidatorFn, Validators } from '@angular/forms';

/** A field that starts empty: `optional<number>()`, `optional(Validators.email)`. */
export const optional = <T = string>(...rules: ValidatorFn[]) => new FormControl<T | null>(null, rules);

/** A field that has to be filled in. */
export const required = <T = string>(...rules: ValidatorFn[]) => optional<T>(Validators.required, notBlank, ...rules);

/** A field that starts from this value. */
export const preset = <T>(value: T, ...rules: ValidatorFn[]) =>
  new FormControl<T>(value, { nonNullable: true, validators: rules });

/** Spaces alone fill no field. */
export const notBlank = ({ value }: AbstractControl) =>
  typeof value === 'string' && value && !value.trim() ? { required: true } : null;

/** For a field that other fields show and hide: hidden, it keeps its value and holds nothing up. */
export function applyIf(applies: unknown, ...controls: AbstractControl[]): void {
  for (const control of controls) {
    if (applies && control.disabled) control.enable();
    else if (!applies && control.enabled) control.disable();
  }
}
