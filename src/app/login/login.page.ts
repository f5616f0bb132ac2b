import { HttpErrorResponse } from '@angular/common/http';
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { ActivatedRoute, Router } from '@angular/router';

import { LoginService } from '../core/login.service';
import type { LoginReply } from '../core/session.model';
import { failureText } from '../shared/failure-text';
import { SignInCardComponent } from './sign-in-card.component';

const emailForm = Validators.pattern(/^\s*[^\s@]+@[^\s@]+\.[^\s@]+\s*$/);

/** The console's entry: sign in with a password, or ask for a new one. Its buttons are plain ones, to be there sooner. */
@Component({
  selector: 'app-login',
  imports: [MatFormFieldModule, MatInput, ReactiveFormsModule, SignInCardComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './login.page.html',
  styleUrl: './sign-in-form.scss',
})
export class LoginComponent {
  readonly #login = inject(LoginService);
  readonly #router = inject(Router);
  readonly #forms = inject(NonNullableFormBuilder);

  readonly creds = this.#forms.group({
    username: ['', [Validators.required, emailForm]],
    password: ['', Validators.required],
  });
  readonly pReset = this.#forms.group({ username: ['', [Validators.required, emailForm]] });
  readonly reset = signal(false);
  readonly busy = signal(false);
  readonly errorText = signal(inject(ActivatedRoute).snapshot.queryParamMap.get('error') ?? '');
  readonly confirmText = signal('');

  trim(): void {
    const { username } = this.creds.controls;
    username.setValue(username.value.trim());
  }

  signIn(): void {
    if (this.creds.invalid || this.busy()) return;
    const { username, password } = this.creds.getRawValue();
    this.#start();
    this.#login.login(username.trim(), password.trim()).subscribe({
      next: (reply) => this.#askForCode(reply),
      error: (failure: unknown) => this.#failed(failure),
    });
  }

  requestReset(): void {
    if (this.pReset.invalid || this.busy()) return;
    this.#start();
    this.#login.resetPassword(this.pReset.getRawValue().username.trim()).subscribe({
      next: () => {
        this.busy.set(false);
        this.confirmText.set('Password reset. Please check your email for your temporary password');
      },
      error: (failure: unknown) => this.#failed(failure),
    });
  }

  show(reset: boolean): void {
    this.errorText.set('');
    this.confirmText.set('');
    this.reset.set(reset);
  }

  #start(): void {
    this.errorText.set('');
    this.confirmText.set('');
    this.busy.set(true);
  }

  #askForCode(reply: LoginReply): void {
    this.busy.set(false);
    this.#login.tempUser = reply;
    if (!reply.userAuthenticationToken) return;
    if (Number(reply.tfaActive) === 1) void this.#router.navigateByUrl('/login/authorize');
    else if (!Number(reply.tfaActive)) void this.#router.navigateByUrl('/login/setup');
  }

  #failed(failure: unknown): void {
    console.error(failure);
    this.busy.set(false);
    const wrong = failure instanceof HttpErrorResponse && failure.error?.error === 'Invalid username/password';
    this.errorText.set(wrong ? 'Incorrect username or password. Please try again!' : failureText(failure));
  }
}
