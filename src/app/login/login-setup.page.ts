/*
 * Lets a user without two-factor options choose a destination, and stores that choice once a code
 * sent there is confirmed. `submit` requests the code and records its destination in `testResult`,
 * which makes the code form appear. `confirm` builds the options from that record rather than from
 * the selection, then hands the reply to the shared finishing function. Both requests share
 * `busy`, so one blocks the other, but their failures appear in different places.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatDivider } from '@angular/material/divider';
import { Router } from '@angular/router';

import { LoginService } from '../core/session/login.service';
import type { CodeTest, TwoFactorOptions } from '../core/session/session.model';
import { formFieldDefaults } from '../shared/fields/form-fields';
import { injectCodeFailure } from './code-failure';
import { CodeFormComponent } from './code-form.component';
import { confirmedOptions } from './confirmed-options';
import { injectFinishSignIn } from './finish-sign-in';
import { SignInCardComponent } from './sign-in-card.component';
import { TwoFactorOptionsComponent } from './two-factor-options.component';

/** Sets up two-factor authentication at the first sign-in. The user must confirm a first code. */
@Component({
  selector: 'app-login-setup',
  imports: [
    CodeFormComponent,
    MatButton,
    MatDivider,
    ReactiveFormsModule,
    SignInCardComponent,
    TwoFactorOptionsComponent,
  ],
  providers: [formFieldDefaults],
  styleUrl: './sign-in-form.scss',
  template: `
    <app-sign-in-card heading="2-factor Authorization is now required to access Tolvi">
      @if (errorText()) {
        <p class="error" role="alert">{{ errorText() }}</p>
      }
      <form [formGroup]="form" (ngSubmit)="submit()">
        <app-two-factor-options formControlName="tfaOptions" />
        <button [matButton]="testResult() ? 'tonal' : 'filled'" disabledInteractive [disabled]="busy()">Submit</button>
      </form>
      @if (testResult(); as result) {
        <mat-divider />
        <br />
        <app-code-form
          [to]="result.to"
          [busy]="busy()"
          [rejection]="rejection()"
          (changed)="rejection.set('')"
          (confirmed)="confirm($event)"
        >
          <p><small>If you don't receive a code, please double check the information above and try again</small></p>
        </app-code-form>
      }
    </app-sign-in-card>
  `,
})
export class LoginSetupComponent {
  readonly #login = inject(LoginService);
  readonly #failure = injectCodeFailure();
  readonly #finish = injectFinishSignIn();

  /**
   * Undefined until the first code has been sent, because the template renders the code form only
   * with a `testResult`.
   */
  protected readonly codeForm = viewChild(CodeFormComponent);
  readonly tfaOptions = new FormControl<TwoFactorOptions>({ tfaPreference: 1 }, { nonNullable: true });
  readonly form = new FormGroup({ tfaOptions: this.tfaOptions });
  /** Where the last code was sent. The user may have changed the choice above since then. */
  readonly testResult = signal<(CodeTest & { preference: number }) | undefined>(undefined);
  readonly busy = signal(false);
  readonly errorText = signal('');
  readonly rejection = signal('');

  constructor() {
    // Both requests need the pending user, so without one the user has to start with the password.
    if (!this.#login.tempUser) void inject(Router).navigateByUrl('/login');
  }

  submit(): void {
    // A button with `disabledInteractive` can still submit the form, so a second request has to be
    // stopped here.
    if (this.busy()) return;
    if (this.tfaOptions.invalid) {
      this.errorText.set('Please enter a phone number or an e-mail address for your codes');
      return;
    }
    this.errorText.set('');
    this.busy.set(true);
    // Kept in a constant because the user can change the selection before the reply arrives. The
    // preference stored below must belong to this request.
    const options = this.tfaOptions.value;
    // The options come last, so they replace any two-factor values that the pending user already
    // has.
    this.#login.testTfaOptions({ ...this.#login.tempUser!, ...options }).subscribe({
      next: (result) => {
        this.busy.set(false);
        // Only a pending test leads to the code form; with another status, `testResult` keeps its
        // previous value.
        if (result.status !== 'pending') return;
        this.testResult.set({ ...result, preference: options.tfaPreference });
        // Does nothing after the first request, as the code form isn't rendered yet and focuses
        // its field itself when it appears. After a later request it removes the old code.
        this.codeForm()?.clear();
      },
      error: (failure: unknown) => {
        this.busy.set(false);
        // Shown above the options, since this request failed before a code could be entered. A
        // refused code appears below its own field instead.
        this.errorText.set(this.#failure(failure));
      },
    });
  }

  confirm(code: string): void {
    this.busy.set(true);
    // The assertion holds because the code form, which triggers this method, exists only once
    // `testResult` is set.
    const { preference, to } = this.testResult()!;
    // With preference 1 and a phone number in `to`, this gives that number as `tfaPhone` and null
    // as `tfaEmail`.
    const options = confirmedOptions(preference, to);
    // `update: true` accompanies the options here, unlike on the page that only asks for a code.
    this.#login.enterTfaCode({ ...this.#login.tempUser!, ...options, code, update: true }).subscribe({
      next: (reply) => this.#finish(reply),
      error: (failure: unknown) => {
        this.busy.set(false);
        this.rejection.set(this.#failure(failure));
      },
    });
  }
}
