/*
 * Collects the current and the new password and sends digests of both to the server. The policy is
 * loaded when the dialog opens and adds a pattern and a hint to the new password; until it
 * arrives, or if loading fails, the fields are merely required. Saving runs through the editor,
 * whose `prepare` calls `submit`. The dialog closes only from the callback of `changePassword`, so
 * after a wrong current password it stays open for another try.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, Validators } from '@angular/forms';

import { digest } from '../core/session/digest';
import { UsersService } from '../core/users.service';
import { NoticeService } from '../core/notices/notice.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { passwordRule } from './password-policy';

/** Lets a signed-in user change the password. */
@Component({
  selector: 'reset-password-form',
  imports: [formParts],
  template: `
    <app-dialog heading="Reset Password" size="small">
      @let c = form.controls;
      <form [formGroup]="form" [appForm]="editor">
        <app-text-field
          type="password"
          autocomplete="current-password"
          label="Your current password"
          [control]="c.currentPassword"
        />
        <app-text-field
          type="password"
          autocomplete="new-password"
          label="Your new password"
          [control]="c.newPassword"
          [hint]="c.newPassword.hasError('pattern') ? hint() : ''"
          [errors]="{ pattern: hint() }"
        />
        <app-text-field
          type="password"
          autocomplete="new-password"
          label="Confirm your new password"
          [control]="c.confirmPassword"
          [hint]="differs() ? 'New and confirm Password should be same.' : ''"
        />
      </form>
      <app-save-bar label="Submit" [editor]="editor" />
    </app-dialog>
  `,
})
export class ResetPasswordFormComponent {
  readonly #users = inject(UsersService);
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog();

  readonly form = inject(NonNullableFormBuilder).group({
    currentPassword: ['', Validators.required],
    newPassword: ['', Validators.required],
    confirmPassword: ['', Validators.required],
  });
  /** The editor never saves by itself: `submit` does, and closes the dialog after the server's reply. */
  readonly editor = new Editor({ form: this.form, prepare: () => this.submit().then(() => false) });
  /**
   * Turns the form's values into a signal, because a `computed` doesn't notice changes of a plain
   * form.
   */
  readonly #value = toSignal(this.form.valueChanges, { initialValue: this.form.value });
  /**
   * Stays false while the confirmation is empty, so the hint doesn't appear before the user has
   * begun to repeat the password.
   */
  readonly differs = computed(
    () => Boolean(this.#value().confirmPassword) && this.#value().confirmPassword !== this.#value().newPassword,
  );
  readonly hint = signal('');

  constructor() {
    this.#users
      .getPasswordPolicy()
      .pipe(takeUntilDestroyed())
      .subscribe({
        next: (policy) => this.#apply(passwordRule(policy)),
        error: (failure: unknown) => console.error(failure),
      });
  }

  /**
   * The promise resolves once the request has been handed over, not when the server answers. The
   * outcome is handled in the callback.
   */
  async submit(): Promise<void> {
    const { currentPassword, newPassword, confirmPassword } = this.form.getRawValue();
    // A difference isn't a validation error of the form, only a hint, so it has to be stopped
    // here.
    if (newPassword !== confirmPassword) {
      void this.#notices.show('New and confirm password should be same !!!');
      return;
    }
    // Spaces around the password are removed, as at sign-in.
    const body = {
      currentPassword: await digest(currentPassword.trim()),
      newPassword: await digest(newPassword.trim()),
    };
    this.#users.changePassword(body, (answer) => {
      if (answer === 'notFound') {
        // Leaves the form as it is, so the user can correct the current password and submit again.
        void this.#notices.show('Current Password Not Matched !!!');
        return;
      }
      void this.#notices.show('Password Updated !!!');
      this.dialog.close();
    });
  }

  #apply({ newPassPattern, passwordStrengthHint }: ReturnType<typeof passwordRule>): void {
    const { newPassword } = this.form.controls;
    // Added to the `required` validator, not in place of it: `Validators.pattern` accepts an empty
    // value.
    if (newPassPattern) newPassword.addValidators(Validators.pattern(newPassPattern));
    // New validators don't check the existing value by themselves. Without this call, a password
    // typed before the policy arrived would keep its old status.
    newPassword.updateValueAndValidity();
    // The template uses this text both as the hint and as the message for the `pattern` error.
    this.hint.set(passwordStrengthHint);
  }
}
