/*
 * Changes the code address in two steps within one dialog. submit() sends the chosen preference
 * and addresses to the server, and a pending answer goes into testResult, which makes the template
 * swap the options form for the code form. confirm() then sends the code and, on success, passes
 * the reply to the login service and closes the dialog. It depends on testResult, so it can only
 * follow a successful submit().
 */
import { Component, inject, signal } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import type { CodeTest, LoginReply, TwoFactorOptions } from '../core/session/session.model';
import { NoticeService } from '../core/notices/notice.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import { CodeFormComponent } from './code-form.component';
import { codeFailure } from './code-failure';
import { confirmedOptions } from './confirmed-options';
import { TwoFactorOptionsComponent } from './two-factor-options.component';

/** Changes where one-time codes are sent. The user must confirm a code at the new address. */
@Component({
  selector: 'app-two-factor-auth-update',
  imports: [CodeFormComponent, DialogComponent, MatButton, ReactiveFormsModule, TwoFactorOptionsComponent],
  template: `
    <app-dialog heading="Update 2-factor Authorization Preferance">
      @if (testResult(); as result) {
        <app-code-form
          [to]="result.to"
          [rejection]="rejection()"
          (changed)="rejection.set('')"
          (confirmed)="confirm($event)"
        >
          <p><small>If you don't receive a code, please double check the information above and try again</small></p>
        </app-code-form>
      } @else {
        <form id="tfa" class="field-row" [formGroup]="form" (ngSubmit)="submit()">
          <app-two-factor-options class="wide" formControlName="tfaOptions" />
          <small class="wide">
            *2-Factor Preferance will only be updated once auth code is verified on next screen.
          </small>
        </form>
      }
      @if (!testResult()) {
        <button dialogActions matButton="filled" form="tfa" [disabled]="tfaOptions.invalid">Submit</button>
      }
    </app-dialog>
  `,
})
export class TwoFactorAuthUpdateComponent {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog();

  /**
   * Starts with the user's present settings. The validator of the options component also applies
   * to this control, so an empty address for the chosen channel disables the Submit button.
   */
  readonly tfaOptions = new FormControl<TwoFactorOptions>(
    {
      tfaPreference: this.#login.user.tfaActive,
      tfaPhone: this.#login.user.tfaPhone,
      tfaEmail: this.#login.user.tfaEmail,
    },
    { nonNullable: true },
  );
  readonly form = new FormGroup({ tfaOptions: this.tfaOptions });
  /**
   * Decides the step: undefined shows the options form, a value shows the code form.
   */
  readonly testResult = signal<CodeTest | undefined>(undefined);
  readonly rejection = signal('');

  submit(): void {
    this.#appServer.update<CodeTest>('/user/testTfaOptions', this.tfaOptions.value, undefined).subscribe({
      next: (result) => {
        // Only a pending answer opens the code step. With another status the options form stays.
        if (result.status === 'pending') this.testResult.set(result);
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  confirm(code: string): void {
    // The address comes from the server's answer and not from the form. The assertion holds
    // because the code form, which triggers this method, is rendered only while testResult is set.
    const options = confirmedOptions(this.tfaOptions.value.tfaPreference, this.testResult()!.to);
    this.#appServer.update<LoginReply>('/user/tfaCode/', { ...options, code, update: true }, undefined).subscribe({
      next: (reply) => {
        this.#login.setupUser(reply);
        this.dialog.close();
      },
      // A failure here keeps the dialog open and shows its text in the code form, so the user can
      // enter another code. Failures of submit() go to the notices instead.
      error: (failure: unknown) => this.rejection.set(codeFailure(failure)),
    });
  }
}
