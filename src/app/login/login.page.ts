import { HttpErrorResponse } from '@angular/common/http';
import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';

import { LoginService } from '../core/login.service';
import { isUserName, type LoginReply } from '../core/session.model';
import { failureText } from '../core/notices/failure-text';
import { FocusedDirective } from './focused.directive';
import { SignInCardComponent } from './sign-in-card.component';

/**
 * The console's entry: sign in with a password, or ask for a new one.
 * It uses the browser's own controls: with the kit's, the page would take a third longer to arrive.
 */
@Component({
  selector: 'app-login',
  imports: [FocusedDirective, SignInCardComponent],
  templateUrl: './login.page.html',
  styleUrls: ['./sign-in-form.scss', './plain-controls.scss'],
  host: { '(input)': 'preloadNext()' },
})
export class LoginComponent {
  readonly #login = inject(LoginService);
  readonly #router = inject(Router);

  readonly creds = signal({ username: '', password: '' });
  readonly pReset = signal({ username: '' });
  readonly canSignIn = computed(() => isUserName(this.creds().username) && Boolean(this.creds().password));
  readonly canReset = computed(() => isUserName(this.pReset().username));
  readonly reset = signal(false);
  /** Greys the buttons without disabling them, which would take the focus away. */
  readonly busy = signal(false);
  readonly errorText = signal(inject(ActivatedRoute).snapshot.queryParamMap.get('error') ?? '');
  readonly confirmText = signal('');

  /** While somebody types their password, the page for the code is fetched. Should it fail, the way there deals with that. */
  protected preloadNext(): void {
    import('./login-authorize.page').catch(() => undefined);
  }

  signIn(event: Event): void {
    event.preventDefault();
    if (!this.canSignIn() || this.busy()) return;
    const { username, password } = this.creds();
    this.#start();
    this.#login.login(username.trim(), password.trim()).subscribe({
      next: (reply) => this.#askForCode(reply),
      error: (failure: unknown) => this.#failed(failure),
    });
  }

  requestReset(event: Event): void {
    event.preventDefault();
    if (!this.canReset() || this.busy()) return;
    this.#start();
    this.#login.resetPassword(this.pReset().username.trim()).subscribe({
      next: () => {
        this.busy.set(false);
        this.confirmText.set('Password reset. Please check your email for your temporary password');
      },
      error: (failure: unknown) => this.#failed(failure),
    });
  }

  dropBlanks(field: HTMLInputElement): void {
    const { value } = field;
    // The browser shows a value anew only when it differs from the one before.
    field.value = '';
    field.value = value.trim();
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
