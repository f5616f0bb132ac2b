/*
 * Tests the browser side of the push registration with stubs for the worker and the permission.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';

import { environment } from '../../../environments/environment';
import { LoginService } from '../../core/session/login.service';
import { PushNotificationService } from './push-notification.service';

test('asks for permission only after a click, and handles each message once, also after a failed registration', async () => {
  const listen = vi.fn();
  vi.stubGlobal('navigator', { userAgent: '', serviceWorker: { addEventListener: listen } });
  const requestPermission = vi.fn(() => Promise.resolve('granted'));
  vi.stubGlobal('Notification', { permission: 'default', requestPermission });
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  Object.assign(environment.push, { apiKey: 'key', publicKey: 'key' });
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), { provide: LoginService, useValue: { user: { userId: 4 } } }],
  });

  const push = TestBed.inject(PushNotificationService);
  const first = push.getToken();
  expect(requestPermission).not.toHaveBeenCalled();
  // The click listener is already there, because getToken runs up to the permission request
  // without a pause.
  document.body.click();
  await first;
  // Needs no second click, because the finished setup is reused. The stubbed permission stays at
  // default, so a new setup would wait forever.
  await push.getToken();
  // One warning for each call: both fail after the setup, when they ask for the token.
  expect(warn).toHaveBeenCalledTimes(2);
  expect(listen).toHaveBeenCalledTimes(1);
  Object.assign(environment.push, { apiKey: '', publicKey: '' });
});
