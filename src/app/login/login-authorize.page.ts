/*
 * Handles the second step of a sign-in for a user who already has two-factor options. It takes the
 * pending user from `LoginService`, adds the address to display, and sends the entered code with
 * that data. A confirmed code goes to the shared finishing function, which leaves the page. A
 * failure of either request ends in `#failed`, which unlocks the page and shows the text below the
 * code field.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { Router } from '@angular/router';

import { LoginService } from '../core/session/login.service';
import { formFieldDefaults } from '../shared/fields/form-fields';
import { buttonParts } from '../shared/page/button-parts';
import { IconsService } from '../shared/page/icons.service';
import { injectCodeFailure } from './code-failure';
import { CodeFormComponent } from './code-form.component';
import { injectFinishSignIn } from './finish-sign-in';
import { SignInCardComponent } from './sign-in-card.component';

/** Asks for the code that the server sent after the password. */
@Component({
  selector: 'app-login-authorize',
  imports: [buttonParts, CodeFormComponent, SignInCardComponent],
  providers: [formFieldDefaults],
  template: `
    <app-sign-in-card heading="Enter your code">
      <app-code-form
        [to]="userInfo?.to"
        [busy]="busy()"
        [rejection]="rejection()"
        (changed)="rejection.set('')"
        (confirmed)="confirm($event)"
      />
      <div class="resend">
        @if (codeResent()) {
          <p role="status">We have sent you a new code. The old code no longer works.</p>
        } @else {
          <p>If you didn't receive a code, click the button below to try again</p>
          <div>
            <button matButton="tonal" disabledInteractive [disabled]="busy()" (click)="resend()">Resend</button>
            <button
              matIconButton
              aria-label="Why do I need a code?"
              [attr.aria-expanded]="toggleExplain()"
              (click)="toggleExplain.set(!toggleExplain())"
            >
              <mat-icon svgIcon="help" />
            </button>
          </div>
        }
        @if (toggleExplain()) {
          <p>
            Somebody could guess or steal your password. The code shows that you are the person who signs in. It can
            take a minute until the code arrives. Please look in your spam folder too. If your phone number or e-mail
            address has changed, ask your administrator.
          </p>
        }
      </div>
    </app-sign-in-card>
  `,
  styles: `
    .resend {
      margin-top: 1rem;
      padding: 0.75rem 1rem;
      border-radius: 0.5rem;
      background: var(--mat-sys-surface-container);
    }
    p {
      margin: 0 0 0.5rem;
    }
    div div {
      display: flex;
      align-items: center;
      gap: 0.25rem;
      margin-bottom: 0.25rem;
    }
  `,
})
export class LoginAuthorizeComponent {
  readonly #login = inject(LoginService);
  readonly #failure = injectCodeFailure();
  readonly #finish = injectFinishSignIn();

  protected readonly codeForm = viewChild.required(CodeFormComponent);
  /**
   * Read once when the page is created, so a later change of `tempUser` has no effect here.
   */
  readonly userInfo = withDestination(this.#login);
  readonly busy = signal(false);
  readonly rejection = signal('');
  readonly codeResent = signal(false);
  readonly toggleExplain = signal(false);

  constructor() {
    // The instance isn't kept; injecting the service is enough to create it.
    inject(IconsService);
    // Without a pending user there is nothing to confirm. Navigation is asynchronous, so the
    // template may still render once, which is why it reads `userInfo?.to`.
    if (!this.userInfo) void inject(Router).navigateByUrl('/login');
  }

  confirm(code: string): void {
    // Stays true after a success, because the page is about to be left; only a failure unlocks the
    // form again.
    this.busy.set(true);
    this.#login.enterTfaCode({ ...this.userInfo!, code }).subscribe({
      next: (reply) => this.#finish(reply),
      error: (failure: unknown) => this.#failed(failure),
    });
  }

  /**
   * Sends the stored options again, so the new code goes to the same address as before.
   */
  resend(): void {
    // The guard is needed because a button with `disabledInteractive` still receives clicks.
    if (this.busy()) return;
    this.busy.set(true);
    this.#login.testTfaOptions(this.userInfo!).subscribe({
      next: () => {
        this.busy.set(false);
        // Emptying the field also emits `changed`, so the rejection of the previous code
        // disappears with it.
        this.codeForm().clear();
        // Replaces the Resend button with the status message. The button returns only after a
        // failed request.
        this.codeResent.set(true);
      },
      error: (failure: unknown) => this.#failed(failure),
    });
  }

  #failed(failure: unknown): void {
    this.busy.set(false);
    // Brings the Resend button back, so that the user can ask for another code after a refusal.
    this.codeResent.set(false);
    // The injected function may also navigate to the password page if the sign-in has expired.
    this.rejection.set(this.#failure(failure));
  }
}

/**
 * Preference 1 selects the phone number and any other value the e-mail address. A missing
 * `tempUser` is passed through, and the constructor relies on that.
 */
function withDestination({ tempUser }: LoginService) {
  return tempUser && { ...tempUser, to: tempUser.tfaPreference === 1 ? tempUser.tfaPhone : tempUser.tfaEmail };
}
