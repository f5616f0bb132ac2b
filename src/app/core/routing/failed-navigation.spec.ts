/*
 * Runs a failed navigation through `noteLeaving` and `afterFailedNavigation` with a fake location,
 * router and server, and compares what the user would experience. `fail` first fires
 * `beforeunload`, so that the module remembers a navigation id, then reports that navigation 2 has
 * failed and collects the redirect, reload, notice and button. The rows of the table name only
 * what differs from nothing happening.
 */
import { DOCUMENT } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type NavigationError, Router } from '@angular/router';

import { NoticeService } from '../notices/notice.service';
import { afterFailedNavigation, noteLeaving } from './failed-navigation';

const missing = new TypeError('Failed to fetch dynamically imported module: chat.js');

/**
 * The failed navigation has id 2. With `leavesDuring` 1, the remembered id differs and the failure
 * is handled. With 2 they match, and nothing may happen.
 */
async function fail(error: Error, navigated: boolean, serverAnswers = true, leavesDuring = 1, url = '/main/chat') {
  const location = { origin: 'https://console.test', assign: vi.fn(), reload: vi.fn() };
  const page = document.implementation.createHTMLDocument();
  const notices = { failed: vi.fn() };
  const defaultView = new EventTarget();
  const currentNavigation = () => ({ id: leavesDuring });
  vi.stubGlobal('fetch', () => (serverAnswers ? Promise.resolve() : Promise.reject(new TypeError('Failed to fetch'))));
  TestBed.configureTestingModule({
    providers: [
      { provide: DOCUMENT, useValue: { location, body: page.body, defaultView } },
      { provide: NoticeService, useValue: notices },
      { provide: Router, useValue: { navigated, currentNavigation, parseUrl: (url: string) => url } },
    ],
  });
  TestBed.runInInjectionContext(noteLeaving);
  defaultView.dispatchEvent(new Event('beforeunload'));
  const redirect = TestBed.runInInjectionContext(() =>
    afterFailedNavigation({ error, id: 2, url } as unknown as NavigationError),
  );
  // The code under test doesn't hand out the promise of its HEAD request, so one timer turn lets
  // the callbacks run before the mocks are read.
  await new Promise((done) => setTimeout(done));
  // Only the error on the empty page has a button. The click proves that it reloads.
  page.querySelector('button')?.click();
  return {
    redirect: redirect?.redirectTo,
    reloaded: location.assign.mock.calls.flat(),
    told: notices.failed.mock.calls.length,
    offersReload: location.reload.mock.calls.length > 0,
  };
}

test.each([
  ['an unknown address on a page', new Error('No match'), true, true, {}],
  ['an unknown address at the start', new Error('No match'), false, true, { redirect: '/' }],
  ['code of a former version', missing, true, true, { reloaded: ['/main/chat'] }],
  ['code of a server that is gone', missing, true, false, { told: 1 }],
  ['no code at the start, which would only fail again', missing, false, true, { offersReload: true }],
  ['code that the browser has dropped, as the user leaves', missing, true, true, {}, 2],
  [
    'code of a former version, after the password',
    missing,
    true,
    true,
    { reloaded: [expect.stringMatching(/^\/login\?error=\w/)] },
    1,
    '/login/authorize',
  ],
])('%s', async (_what, error, navigated, serverAnswers, expected, leavesDuring = 1, url = undefined) => {
  // A row without `url` passes undefined, so `fail` falls back to '/main/chat'.
  expect(await fail(error, navigated, serverAnswers, leavesDuring, url)).toEqual({
    redirect: undefined,
    reloaded: [],
    told: 0,
    offersReload: false,
    ...expected,
  });
});
