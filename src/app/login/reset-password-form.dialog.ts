import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';

import { digest } from '../core/digest';
import { UsersService } from '../core/users.service';
import { NoticeService } from '../core/notices/notice.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import { passwordRule } from './password-policy';

/** A signed-in user chooses a new password. */
@Component({
  selector: 'reset-password-form',
  imports: [DialogComponent, MatButton, MatFormFieldModule, MatInput, ReactiveFormsModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-dialog heading="Reset Password" size="small">
      <form id="password" class="form" [formGroup]="form" (ngSubmit)="submit()">
        <mat-form-field class="wide">
          <mat-label>Your current password</mat-label>
          <input matInput type="password" formControlName="currentPassword" autocomplete="current-password" />
        </mat-form-field>
        <mat-form-field class="wide">
          <mat-label>Your new password</mat-label>
          <input matInput type="password" formControlName="newPassword" autocomplete="new-password" />
          @if (form.controls.newPassword.hasError('pattern')) {
            <mat-hint>{{ hint() }}</mat-hint>
          }
        </mat-form-field>
        <mat-form-field class="wide">
          <mat-label>Confirm your new password</mat-label>
          <input matInput type="password" formControlName="confirmPassword" autocomplete="new-password" />
          @if (value().confirmPassword && value().confirmPassword !== value().newPassword) {
            <mat-hint>New and confirm Password should be same.</mat-hint>
          }
        </mat-form-field>
      </form>
      <button dialogActions matButton="filled" form="password" [disabled]="form.invalid">Submit</button>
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
  readonly value = toSignal(this.form.valueChanges, { initialValue: this.form.value });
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

  async submit(): Promise<void> {
    if (this.form.invalid) return;
    const { currentPassword, newPassword, confirmPassword } = this.form.getRawValue();
    if (newPassword !== confirmPassword) {
      void this.#notices.show('New and confirm password should be same !!!');
      return;
    }
    // Signing in drops the spaces around a password too.
    const body = {
      currentPassword: await digest(currentPassword.trim()),
      newPassword: await digest(newPassword.trim()),
    };
    this.#users.changePassword(body, (answer) => {
      if (answer === 'notFound') {
        void this.#notices.show('Current Password Not Matched !!!');
        return;
      }
      void this.#notices.show('Password Updated !!!');
      this.dialog.close();
    });
  }

  #apply({ newPassPattern, passwordStrengthHint }: ReturnType<typeof passwordRule>): void {
    const { newPassword } = this.form.controls;
    if (newPassPattern) newPassword.addValidators(Validators.pattern(newPassPattern));
    newPassword.updateValueAndValidity();
    this.hint.set(passwordStrengthHint);
  }
}
