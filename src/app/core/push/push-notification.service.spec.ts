import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { environment } from '../../../environments/environment';
import { LoginService } from '../login.service';
import { PushNotificationService } from './push-notification.service';

test('messages are heard once, however often the registration has failed, and a new token is registered', async () => {
  const listen = vi.fn();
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
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: LoginService, useValue: { user: { userId: 4 } } },
    ],
  });

  const push = TestBed.inject(PushNotificationService);
  await push.getToken();
  await push.getToken();
  expect(subscribe).toHaveBeenCalledTimes(2);
  expect(listen).toHaveBeenCalledTimes(1);

  subscribe.mockResolvedValue('second');
  (listen.mock.calls[0]![1] as (event: object) => void)({ data: 'tokenChanged' });
  const http = TestBed.inject(HttpTestingController);
  const { request } = await vi.waitFor(() => http.expectOne(({ url }) => url.endsWith('/concierge/setUserDevice/')));
  expect(request.body).toEqual({ uuid: null, fbcmId: '"second"', userId: 4, newgm: 1 });
  Object.assign(environment.push, { apiKey: '', publicKey: '' });
});
