/*
 * Registers a browser for push messages and then delivers one to it, with the Firebase services
 * imitated by routes. The init script, the routes and the listener for the service worker must all
 * be in place before the sign-in, because the registration follows from it. What happens inside
 * the page is written to data attributes of the html element, where the test can read it.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import { pushDevices } from '../server/areas/push/push.service.ts';
import { withSettings } from './built-settings.ts';
import { expect, test } from './console.ts';

const project = {
  apiKey: 'web-key',
  publicKey: 'BDOU99-h67HcA6JeFXHbSNMu7e2yNNu3RzoMj8TM4W88jITfq7ZmPvIM1Iv-4_l2LxQcYwhqby2xGpWwzjfAnG4',
  projectId: 'harbour',
  messagingSenderId: '42',
  appId: '1:42:web:1',
};

/** Imitates the browser's push service, which tests can't reach. */
function subscribeHere() {
  // A browser without windows always answers "denied".
  Object.defineProperty(Notification, 'permission', { get: () => 'granted' });
  const subscription = {
    endpoint: 'https://push.example/1',
    // Returns the bytes of the key's own name, so "auth" gives four bytes. The imitated service
    // accepts anything.
    getKey: (name: string) => new TextEncoder().encode(name).buffer,
  };
  // Without an existing subscription, the library has to call subscribe, which is what the test
  // observes.
  PushManager.prototype.getSubscription = () => Promise.resolve(null);
  PushManager.prototype.subscribe = (options) => {
    document.documentElement.dataset['boundTo'] = String((options!.applicationServerKey as Uint8Array).length);
    return Promise.resolve(subscription as unknown as PushSubscription);
  };
}

test("a browser is registered under the push project's token, and shows what is pushed", async ({
  page,
  context,
  server,
  signedInAs,
}) => {
  const asked: unknown[] = [];
  await context.grantPermissions(['notifications']);
  await page.addInitScript(subscribeHere);
  // The settings are part of the built script, so the file from dist is served with this project's
  // values put in. The test therefore needs a finished build.
  await page.route(/\/main-[\w-]+\.js$/, (route) => {
    const script = readFileSync(
      join(import.meta.dirname, '..', 'dist', new URL(route.request().url()).pathname),
      'utf8',
    );
    return route.fulfill({ contentType: 'text/javascript', body: withSettings(script, project) });
  });
  await page.route('https://firebaseinstallations.googleapis.com/**', (route) =>
    route.fulfill({
      json: { fid: 'cccccccccccccccccccccc', refreshToken: 'r', authToken: { token: 'a.b.c', expiresIn: '604800s' } },
    }),
  );
  await page.route('https://fcmregistrations.googleapis.com/**', (route) => {
    asked.push([new URL(route.request().url()).pathname, route.request().postDataJSON()]);
    return route.fulfill({ json: { token: 'project-token' } });
  });

  const browser = await context.newCDPSession(page);
  // The listener is attached before ServiceWorker.enable, so no registration event is missed.
  // Later events don't matter, because a promise keeps its first value.
  const worker = new Promise<string>((resolve) =>
    browser.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
      const own = registrations.find(({ scopeURL }) => scopeURL.startsWith(server.address));
      if (own) resolve(own.registrationId);
    }),
  );
  await browser.send('ServiceWorker.enable');
  await signedInAs('frontdesk@demo.test');
  await expect.poll(() => [...pushDevices(server.local.store).all()]).toMatchObject([{ token: 'project-token' }]);
  // The array must match in length too, so exactly one registration was requested.
  expect(asked).toMatchObject([
    ['/v1/projects/harbour/registrations', { web: { endpoint: 'https://push.example/1' } }],
  ]);
  await expect(page.locator('html')).toHaveAttribute('data-bound-to', '65');

  // The wait begins before the event is dispatched, otherwise the repeated request could slip
  // past.
  const again = page.waitForRequest('**/setUserDevice/');
  await page.evaluate(() =>
    navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data: 'tokenChanged' })),
  );
  expect((await again).postDataJSON()).toMatchObject({ uuid: null, fbcmId: 'project-token', newgm: 1 });

  // The replacement needs its own permission, because the earlier override belongs to the class it
  // replaces.
  await page.evaluate(() => {
    window.Notification = class {
      static permission = 'granted';
      constructor(title: string, { body }: NotificationOptions) {
        document.documentElement.dataset['notified'] = `${title}: ${body}`;
      }
    } as unknown as typeof Notification;
  });
  // The sender "42" is the project's messagingSenderId.
  const data = JSON.stringify({ notification: { title: 'Ann Lee', body: 'Where is my bag?' }, from: '42' });
  await browser.send('ServiceWorker.deliverPushMessage', {
    origin: server.address,
    registrationId: await worker,
    data,
  });
  await expect(page.locator('html')).toHaveAttribute('data-notified', 'Ann Lee: Where is my bag?');
});
