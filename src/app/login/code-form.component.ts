/*
 * Shows a one-field form for a six-character code and leaves the request to its host. The host
 * passes in `busy` and `rejection`, and gets `confirmed` with the trimmed code and `changed` at
 * each change of the field. A rejection becomes an error on the control, and the next change
 * removes it on both sides: the control validates itself again, and the host resets its text.
 */
import { Component, effect, type ElementRef, inject, input, output, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';

import { FocusedDirective } from './focused.directive';

/** Asks for the code that was sent to `to`. */
@Component({
  selector: 'app-code-form',
  imports: [FocusedDirective, MatButton, MatFormFieldModule, MatInput, ReactiveFormsModule],
  styleUrl: './sign-in-form.scss',
  template: `
    <p>
      Your code has been sent to <b>{{ to() }}</b>. Please check your device or account, and enter the code below.
    </p>
    <ng-content />
    <form [formGroup]="form" (ngSubmit)="submit()">
      <mat-form-field>
        <mat-label>Enter Code</mat-label>
        <input #field matInput appFocused formControlName="code" inputmode="numeric" autocomplete="one-time-code" />
        <mat-error>{{ rejection() }}</mat-error>
      </mat-form-field>
      <button
        matButton="filled"
        disabledInteractive
        [disabled]="form.controls.code.value.trim().length !== 6 || busy()"
      >
        Confirm
      </button>
    </form>
  `,
})
export class CodeFormComponent {
  readonly to = input.required<string | null | undefined>();
  readonly busy = input(false);
  /** Why the last code was refused. The host clears it when the user changes the code. */
  readonly rejection = input('');
  readonly confirmed = output<string>();
  readonly changed = output();

  protected readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  readonly form = inject(NonNullableFormBuilder).group({ code: '' });

  constructor() {
    const { code } = this.form.controls;
    code.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.changed.emit());
    // Material shows `mat-error` only while the control is invalid and, by default, touched or
    // submitted, so the text alone wouldn't appear. `setErrors` doesn't emit `valueChanges`, so
    // the rejection isn't cleared at once by `changed`.
    effect(() => {
      if (!this.rejection()) return;
      code.setErrors({ rejected: true });
      code.markAsTouched();
    });
  }

  /** Clears the field for another code. */
  clear(): void {
    // The control is non-nullable, so this restores '' rather than null. It also emits `changed`,
    // which lets the host drop an old rejection.
    this.form.reset();
    this.field().nativeElement.focus();
  }

  submit(): void {
    const code = this.form.getRawValue().code.trim();
    // Repeats the button's condition, because a button with `disabledInteractive` can still submit
    // the form.
    if (code.length === 6 && !this.busy()) this.confirmed.emit(code);
  }
}
