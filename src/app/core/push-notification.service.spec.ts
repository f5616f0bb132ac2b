/*
 * Checks that asking for a push token twice, while the browser refuses the subscription, tries to
 * subscribe twice but starts listening for messages once. The browser's parts are replaced before
 * the service is injected and called.
 */
import { provideHttpClient } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { environment } from '../../environments/environment';
import { PushNotificationService } from './push-notification.service';

test('messages are heard once, however often somebody has signed in and the registration has failed', async () => {
  const listen = vi.fn();
  // Rejects on every call, so no token is ever obtained and the second request has to try anew.
  const subscribe = vi.fn().mockRejectedValue(new Error('No push service'));
  const serviceWorker = {
    addEventListener: listen,
    register: vi.fn(),
    ready: Promise.resolve({ pushManager: { subscribe } }),
  };
  vi.stubGlobal('navigator', { userAgent: '', serviceWorker });
  vi.stubGlobal('Notification', { requestPermission: () => Promise.resolve('granted') });
  vi.spyOn(console, 'warn').mockReturnValue();
  Object.assign(environment.push, { apiKey: 'key', publicKey: 'key' });
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });

  const push = TestBed.inject(PushNotificationService);
  await push.getToken();
  await push.getToken();
  expect(subscribe).toHaveBeenCalledTimes(2);
  expect(listen).toHaveBeenCalledTimes(1);
  // `environment` is a shared object that outlives the test, so the test keys are taken out again.
  Object.assign(environment.push, { apiKey: '', publicKey: '' });
});
