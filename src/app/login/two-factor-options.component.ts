/*
 * Lets a surrounding form treat a preference and its two addresses as one value. The outer form
 * fills the inner group through writeValue(), and each edit travels back through valueChanges and
 * #value to the registered callback. The same instance is also the validator, so the outer control
 * becomes invalid when the address of the chosen channel is.
 */
import { Component, forwardRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  type ControlValueAccessor,
  FormBuilder,
  NG_VALIDATORS,
  NG_VALUE_ACCESSOR,
  ReactiveFormsModule,
  type ValidationErrors,
  type Validator,
  Validators,
} from '@angular/forms';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';

import type { TwoFactorOptions } from '../core/session/session.model';
import { selectParts } from '../shared/fields/select-parts';

/** Chooses where one-time codes are sent. */
@Component({
  selector: 'app-two-factor-options',
  imports: [MatFormFieldModule, MatInput, ReactiveFormsModule, selectParts],
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => TwoFactorOptionsComponent), multi: true },
    { provide: NG_VALIDATORS, useExisting: forwardRef(() => TwoFactorOptionsComponent), multi: true },
  ],
  template: `
    <div [formGroup]="options" (focusout)="touched()">
      <mat-form-field>
        <mat-label>Preference</mat-label>
        <mat-select formControlName="tfaPreference">
          <mat-option [value]="1">SMS/Text</mat-option>
          <mat-option [value]="2">Email</mat-option>
        </mat-select>
      </mat-form-field>
      @if (options.value.tfaPreference === 2) {
        <mat-form-field>
          <mat-label>Email</mat-label>
          <input matInput type="email" formControlName="tfaEmail" required autocomplete="email" />
        </mat-form-field>
      } @else {
        <mat-form-field>
          <mat-label>Phone</mat-label>
          <input matInput type="tel" formControlName="tfaPhone" required autocomplete="tel" />
        </mat-form-field>
      }
    </div>
  `,
  styles: `
    div {
      display: grid;
      gap: 0.875rem;
    }
  `,
})
export class TwoFactorOptionsComponent implements ControlValueAccessor, Validator {
  /**
   * Both addresses stay in the group whichever field is visible, so switching the preference back
   * brings back what was typed.
   */
  readonly options = inject(FormBuilder).group({
    tfaPreference: [1],
    tfaPhone: ['' as string | null],
    tfaEmail: ['' as string | null, Validators.email],
  });
  touched = () => {};

  /**
   * Does nothing until the outer form registers its own callback.
   */
  #changed: (value: TwoFactorOptions) => void = () => {};

  constructor() {
    this.options.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.#changed(this.#value));
  }

  get #value(): TwoFactorOptions {
    const { tfaPreference, tfaPhone, tfaEmail } = this.options.getRawValue();
    // An empty or null address is left out altogether: preference 1, phone '555' and an empty
    // email give { tfaPreference: 1, tfaPhone: '555' }. A filled address of the other channel is
    // still included.
    return { tfaPreference: tfaPreference ?? 1, ...(tfaPhone && { tfaPhone }), ...(tfaEmail && { tfaEmail }) };
  }

  writeValue(value: TwoFactorOptions | null): void {
    // The defaults are needed because setValue() throws on an undefined entry. A null value, for
    // example after a reset, becomes preference 1 with two empty addresses.
    const { tfaPreference, tfaPhone = '', tfaEmail = '' } = value ?? { tfaPreference: 1 };
    // Without emitEvent: false, a value written by the outer form would be reported back to it as
    // an edit by the user.
    this.options.setValue({ tfaPreference, tfaPhone, tfaEmail }, { emitEvent: false });
  }

  registerOnChange(changed: (value: TwoFactorOptions) => void): void {
    this.#changed = changed;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  /** Validates only the visible field. */
  validate(): ValidationErrors | null {
    const { tfaPreference, tfaPhone, tfaEmail } = this.options.controls;
    // A malformed email doesn't block the form while the phone is chosen.
    const address = tfaPreference.value === 2 ? tfaEmail : tfaPhone;
    // Trimming rejects an address of spaces only, which the required validator accepts. A
    // malformed email is reported under the same key, `required`.
    return address.value?.trim() && address.valid ? null : { required: true };
  }
}
