/*
 * Guards the rule that the setup page stores what was confirmed, not what is currently selected.
 * The page runs against a stubbed `LoginService`, first requesting a code by phone and then
 * switching to e-mail before confirming.
 */
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { LoginService } from '../core/session/login.service';
import type { LoginReply, TwoFactorOptions } from '../core/session/session.model';
import { LoginSetupComponent } from './login-setup.page';

const phone = '+1 212 555 0188';

test('stores the address at which the confirmed code arrived, even if the user has chosen another one since', async () => {
  // Echoes the phone number as the destination, as `confirm` later takes the address from this
  // reply.
  const testTfaOptions = vi.fn((options: TwoFactorOptions) => of({ status: 'pending', to: options.tfaPhone }));
  // A subject that never emits keeps the sign-in from being finished, so no navigation follows.
  const enterTfaCode = vi.fn(() => new Subject<LoginReply>());
  TestBed.configureTestingModule({
    providers: [{ provide: LoginService, useValue: { tempUser: { userId: 5 }, testTfaOptions, enterTfaCode } }],
  });
  const fixture = TestBed.createComponent(LoginSetupComponent);
  const page = fixture.componentInstance;
  page.tfaOptions.setValue({ tfaPreference: 1, tfaPhone: phone });
  page.submit();
  await fixture.whenStable();
  // Only the selection changes here; no second code is requested. The expected call therefore
  // still has preference 1, the phone number and no e-mail address.
  page.tfaOptions.setValue({ tfaPreference: 2, tfaPhone: phone });
  page.confirm('123456');
  expect(enterTfaCode).toHaveBeenCalledWith({
    userId: 5,
    tfaPreference: 1,
    tfaPhone: phone,
    tfaEmail: null,
    code: '123456',
    update: true,
  });
});
