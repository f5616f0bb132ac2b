/*
 * Runs the guards with the actual `LoginService` and stored preferences, while the notices and the
 * HTTP backend are replaced. A test stores a user or leaves the storage empty, and `ask` turns the
 * guard's answer into true or an address. The storage is also a result, because a forced sign-out
 * must empty it.
 */
import { provideHttpClient } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { type ActivatedRouteSnapshot, type RouterStateSnapshot } from '@angular/router';
import { Preferences } from '@capacitor/preferences';

import { NoticeService } from '../notices/notice.service';
import { store } from '../stored-input/preferences';
import { LoginGuard, UserSecurityGuard } from './guards';

describe('guards', () => {
  const show = vi.fn();

  beforeEach(async () => {
    // A user stored by one test would otherwise still be signed in during the next.
    await Preferences.clear();
    show.mockReset();
    // The fake notices have only `show`. A case that refuses a single record, like
    // '/main/records/contact/7' without either right, also needs `showUntilSeen`.
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting(), { provide: NoticeService, useValue: { show } }],
    });
  });

  const ask = async (guard: typeof LoginGuard, url: string, userSec?: string) => {
    const route = { data: { userSec } } as unknown as ActivatedRouteSnapshot;
    const answer = await TestBed.runInInjectionContext(() => guard(route, { url } as RouterStateSnapshot));
    // Text makes a `UrlTree` comparable, and a plain false would appear as 'false'.
    return answer === true || String(answer);
  };

  it('sends who is not signed in to the login page, with the address they wanted', async () => {
    expect(await ask(LoginGuard, '/main/task')).toBe('/login?returnUrl=%2Fmain%2Ftask');
    await store('userInfo', { authToken: 'a', userId: 1 });
    expect(await ask(LoginGuard, '/main/task')).toBe(true);
  });

  it('sends a tab to the login page, without blame, when another has signed out', async () => {
    expect(await ask(UserSecurityGuard, '/main/task', 'taskManager')).toBe('/login?returnUrl=%2Fmain%2Ftask');
    expect(show).not.toHaveBeenCalled();
  });

  // The address can replace the route's flag: '/main/records/contacts?a=1' is checked for
  // `contactManager`, though the route names `recordManager`. The patterns start at the path, so
  // `?x=contacts` changes nothing and `admin` is still required. As `posts` isn't a strict flag, a
  // user with `recordManager` is sent to the records instead of being signed out.
  it.each([
    ['the flag of the route', { taskManager: 1 }, '/main/task', 'taskManager', true],
    ['a flag as text', { taskManager: '1' }, '/main/task', 'taskManager', true],
    ['the contact list with its own flag', { contactManager: 1 }, '/main/records/contacts?a=1', 'recordManager', true],
    ['a contact with the flag of contacts', { contactManager: 1 }, '/main/records/contact/7', 'recordManager', true],
    ['a contact with the flag of records', { recordManager: 1 }, '/main/records/contact/7', 'recordManager', true],
    [
      'no list of stays with the flag of contacts',
      { contactManager: 1 },
      '/main/records/list',
      'recordManager',
      '/login',
    ],
    ['the own start page at the entrance', { chat: 1 }, '/main/records', 'recordManager', '/main/internal-chat'],
    [
      'a right that only the query speaks of',
      { contactManager: 1 },
      '/main/administration?x=contacts',
      'admin',
      '/login',
    ],
    ['the records in place of the feed', { recordManager: 1 }, '/main/posts', 'posts', '/main/records'],
    ['nothing without any right', {}, '/main/posts', 'posts', '/login'],
  ])('opens %s', async (_what, security, url, flag, answer) => {
    await store('userInfo', { authToken: 'a', userId: 1, security });
    expect(await ask(UserSecurityGuard, url, flag)).toBe(answer);
    expect(show).toHaveBeenCalledTimes(answer === '/login' ? 1 : 0);
    // Only `userInfo` was stored, so one key means that the session was kept.
    expect((await Preferences.keys()).keys).toHaveLength(answer === '/login' ? 0 : 1);
  });
});
