import { type AbstractControl, FormControl, type ValidatorFn, Validators } from '@angular/forms';

/** A field that starts empty: `optional<number>()`, `optional(Validators.email)`. */
export const optional = <T = string>(...rules: ValidatorFn[]) => new FormControl<T | null>(null, rules);

/** A required field. */
export const required = <T = string>(...rules: ValidatorFn[]) => optional<T>(Validators.required, notBlank, ...rules);

/** A field with an initial value. It is never null. */
export const preset = <T>(value: T, ...rules: ValidatorFn[]) =>
  new FormControl<T>(value, { nonNullable: true, validators: rules });

/**
 * For a form whose values become an object of this type: `new FormGroup({ … } satisfies ControlsOf<Filter>)`. If a member of the
 * type is renamed, the compiler then finds the control that would have no effect any more.
 */
export type ControlsOf<T> = Partial<Record<keyof T, AbstractControl>>;

/** A validator for required fields: a text of spaces counts as empty. */
export const notBlank = ({ value }: AbstractControl) =>
  typeof value === 'string' && value && !value.trim() ? { required: true } : null;

/**
 * Enables or disables fields that other fields show and hide. A disabled field keeps its value and can't make the form invalid.
 */
export function applyIf(applies: unknown, ...controls: AbstractControl[]): void {
  for (const control of controls) {
    if (applies && control.disabled) control.enable();
    else if (!applies && control.enabled) control.disable();
  }
}
