import { HttpErrorResponse } from '@angular/common/http';
import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';

import { LoginService } from '../core/session/login.service';
import { isUserName, type LoginReply } from '../core/session/session.model';
import { failureText } from '../core/notices/failure-text';
import { FocusedDirective } from './focused.directive';
import { SignInCardComponent } from './sign-in-card.component';

/**
 * The sign-in page, where users can also request a new password. It uses plain HTML controls, because with Material controls it
 * would take a third longer to load.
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
  /** Makes the buttons look disabled. They aren't really disabled, because they would lose the focus. */
  readonly busy = signal(false);
  readonly errorText = signal(inject(ActivatedRoute).snapshot.queryParamMap.get('error') ?? '');
  readonly confirmText = signal('');

  /**
   * Loads the code of the next page while the user types the password. A failure doesn't matter: navigation will load it again.
   */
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
    // Browsers only redraw a field if its value has changed, so it is cleared first.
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
