/*
 * Checks that two failed requests for a push token add one message listener between them, with a
 * fixed signed-in user and a service worker that can only be listened to.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';

import { environment } from '../../../environments/environment';
import { LoginService } from '../login.service';
import { PushNotificationService } from './push-notification.service';

test('messages are heard once, however often the registration has failed', async () => {
  const listen = vi.fn();
  vi.stubGlobal('navigator', { userAgent: '', serviceWorker: { addEventListener: listen } });
  vi.stubGlobal('Notification', { requestPermission: () => Promise.resolve('granted') });
  // Besides keeping the output quiet, this counts the failures: two warnings show that the second
  // call did try again.
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  Object.assign(environment.push, { apiKey: 'key', publicKey: 'key' });
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), { provide: LoginService, useValue: { user: { userId: 4 } } }],
  });

  const push = TestBed.inject(PushNotificationService);
  await push.getToken();
  await push.getToken();
  expect(warn).toHaveBeenCalledTimes(2);
  expect(listen).toHaveBeenCalledTimes(1);
  // The test keys would otherwise stay in the shared `environment`.
  Object.assign(environment.push, { apiKey: '', publicKey: '' });
});
