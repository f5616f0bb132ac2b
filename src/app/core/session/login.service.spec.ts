/*
 * Checks how a user's data fares through sign-in, reload, other tabs and sign-out, mostly by what
 * is left in the device's store. Most tests hand a reply straight to `setupUser`; only those that
 * call `login` need the HTTP testing controller. `logout` and `restore` can be awaited, but
 * `setupUser` and `updateUserProperty` write in the background, so tests of what these store have
 * to poll or wait.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Preferences } from '@capacitor/preferences';
import { firstValueFrom } from 'rxjs';

import { DataShareService } from '../data-share.service';
import { keepsInput, keyOfInput, readStored, store } from '../stored-input/preferences';
import { LoginService } from './login.service';
import type { LoginReply } from './session.model';

/**
 * The cast allows a reply with only the members that the tests need. The second staff record must
 * be ignored, and the options of 'Broken' can't be parsed, which must not stop the sign-in.
 */
const reply = {
  userAuthenticationToken: 'token',
  useraccesslogId: 3,
  userId: 5,
  customerId: 7,
  employeeDetails: [
    {
      userId: 5,
      customerId: 7,
      config: [
        { userConfigName: 'Columns', userConfigType: 'json', userConfigValue: 'a', userConfigOptions: '["a","b"]' },
        { userConfigName: 'Broken', userConfigType: 'json', userConfigValue: '', userConfigOptions: '{' },
      ],
    },
    { userId: 6, customerId: 8 },
  ],
} as LoginReply;

describe('LoginService', () => {
  let login: LoginService;

  // Preferences outlive a single test, so they are emptied before the service is created.
  beforeEach(async () => {
    await Preferences.clear();
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
    login = TestBed.inject(LoginService);
  });

  it('builds the user from the first staff record and keeps it over a reload', async () => {
    login.setupUser(reply);
    expect(login.user).toMatchObject({ userId: 5, customerId: 7, authToken: 'token' });
    expect(login.getFullConfig('Columns')?.userConfigOptions).toEqual(['a', 'b']);
    expect(login.getConfig('Broken')).toBe('');
    expect(login.getConfig('No such setting')).toBeUndefined();
    await expect(login.restore()).resolves.toMatchObject({ userId: 5 });
  });

  // `restore` is what notices the other tab, by comparing the stored user with the one in memory.
  it('tells the shared services when another tab has signed somebody in or out', async () => {
    const told: string[] = [];
    login.sessionStarted.subscribe(() => told.push('started'));
    login.sessionEnded.subscribe(() => told.push('ended'));
    // The second record differs only in its language, so it tells nothing. Going from 6 straight
    // to 7 tells both, the end first.
    for (const userInfo of [{ userId: 5 }, { userId: 5, languageCode: 'de' }, {}, { userId: 6 }, { userId: 7 }]) {
      await Preferences.set({ key: 'userInfo', value: JSON.stringify(userInfo) });
      await login.restore();
    }
    expect(told).toEqual(['started', 'ended', 'started', 'ended', 'started']);
  });

  // Text that is valid JSON but no object counts as no user, just like text that can't be parsed.
  it('takes a broken stored user for none', async () => {
    for (const value of ['{"userId":', '"text"', 'null', '']) {
      await Preferences.set({ key: 'userInfo', value });
      await expect(login.restore()).resolves.toEqual({});
    }
  });

  // `lastChatId` is not among the kept keys and goes. `lastUser` was written by `setupUser`. The
  // sign-in itself ends nothing, as nobody was there before, hence one call.
  it('signs out, keeps what was arranged on the device, and says that the period has ended', async () => {
    const ended = vi.fn();
    login.sessionEnded.subscribe(ended);
    login.setupUser(reply);
    await Preferences.set({ key: 'quickFilter', value: '{"orderBy":"arrival"}' });
    await Preferences.set({ key: 'lastChatId', value: '4' });

    await login.logout();
    expect((await Preferences.keys()).keys.sort()).toEqual(['lastUser', 'quickFilter']);
    expect([login.user, ended.mock.calls.length]).toEqual([{}, 1]);
  });

  it.each([false, true])('keeps only the order of a search after the sign-out (expired: %s)', async (isExpired) => {
    const order = { orderBy: 'arrival', orderType: 'DESC' };
    const searches = {
      quickFilter: { ...order, nameSearch: 'Ada', confirmationNum: '', allStatuses: true },
      quickContactFilter: { ...order, contactName: 'Ada' },
    };
    const kept = () => Promise.all(Object.keys(searches).map((key) => readStored(key)));
    login.setupUser(reply);
    await login.logout(isExpired);
    // Without a stored search, the sign-out must not create an empty one.
    expect(await kept()).toEqual([undefined, undefined]);

    login.setupUser(reply);
    for (const [key, search] of Object.entries(searches)) await store(key, search);
    await login.logout(isExpired);
    expect(await kept()).toEqual([order, order]);
  });

  it('keeps what was typed when a sign-in ran out: for its user alone, until they sign out', async () => {
    const signIn = (userId: number) =>
      login.setupUser({ ...reply, employeeDetails: [{ userId, customerId: 7 }] } as LoginReply);
    // A function, because the key depends on who is signed in when it is asked for.
    const key = () => keyOfInput('chatDrafts');
    signIn(5);
    await store(key(), 'Hello');
    await Preferences.set({ key: 'lastChatId', value: '4' });
    await login.logout(true);
    // An expired session spares the drafts, not the other data of the session.
    expect((await Preferences.keys()).keys).not.toContain('lastChatId');

    signIn(6);
    expect([await readStored(key()), await keepsInput()]).toEqual([undefined, false]);
    // User 6 signs out for good, which must leave the draft of user 5 alone.
    await login.logout();
    signIn(5);
    expect([await readStored(key()), await keepsInput()]).toEqual(['Hello', true]);
    await login.logout();
    signIn(5);
    expect(await keepsInput()).toBe(false);
  });

  it('forgets after thirty days what somebody has typed who never came back', async () => {
    // Only `Date` is faked: real timers must go on, or `vi.waitFor` would wait for a clock that
    // stands still.
    const at = (day: number) => vi.useFakeTimers({ now: Date.UTC(2027, 0, day), toFake: ['Date'] });
    const signIn = (userId: number) =>
      login.setupUser({ ...reply, employeeDetails: [{ userId, customerId: 7 }] } as LoginReply);
    at(1);
    for (const userId of [5, 6]) {
      signIn(userId);
      await store(keyOfInput('chatDrafts'), 'Hello');
      await login.logout(true);
    }
    at(20);
    signIn(5);
    await login.deleteOldDrafts();
    await login.logout(true);

    // Day 32 is 31 days after user 6 was last there, but only 12 after user 5 was. `login` deletes
    // old drafts before its request leaves, so they are gone once the request can be found.
    at(32);
    const request = firstValueFrom(login.login('ada', 'secret'));
    const http = TestBed.inject(HttpTestingController);
    await vi.waitFor(() => http.expectOne(({ url }) => url.includes('/employee/login/')).flush(reply));
    await request;
    const { keys } = await Preferences.keys();
    expect(keys.filter((key) => key.startsWith('input')).sort()).toEqual(['input 5', 'input 5 chatDrafts']);
    vi.useRealTimers();
  });

  // The columns are the title, the new staff record, the keys that remain and how often the
  // session ends. Filters survive a change of user but not of customer; `lastChatId` stays only
  // for the same user.
  it.each([
    ['another user', { userId: 6, customerId: 7 }, ['lastUser', 'quickFilter', 'userInfo'], 1],
    ["another customer's user", { userId: 6, customerId: 8 }, ['lastUser', 'userInfo'], 1],
    ['the same user', { userId: 5, customerId: 7 }, ['lastChatId', 'lastUser', 'quickFilter', 'userInfo'], 0],
  ])('when %s signs in without a sign-out before', async (_who, entry, keys, ends) => {
    const ended = vi.fn();
    login.setupUser(reply);
    await login.restore();
    login.sessionEnded.subscribe(ended);
    const share = TestBed.inject(DataShareService);
    share.data.exLink = { type: 'bulk-link-room', list: [] };
    for (const key of ['lastChatId', 'quickFilter']) await Preferences.set({ key, value: '4' });

    login.setupUser({ ...reply, employeeDetails: [entry] } as LoginReply);
    // `setupUser` doesn't wait for its clearing, so the keys are polled. `userInfo` is spared by
    // it, because the new user is stored meanwhile.
    await vi.waitFor(async () => expect((await Preferences.keys()).keys.sort()).toEqual(keys));
    expect([ended.mock.calls.length, 'exLink' in share.data]).toEqual([ends, !ends]);
  });

  // A change is stored only while the stored record has the same token. '{"userId":6}' has none,
  // so it stays as it is.
  it.each([
    ['is kept while the sign-in lasts', undefined, { userId: 5, languageCode: 'de' }],
    ['signs nobody in again who left in another tab', '', undefined],
    ['takes no place of who signed in there', '{"userId":6}', { userId: 6 }],
  ])('a changed setting %s', async (_what, elsewhere, kept) => {
    login.setupUser(reply);
    if (elsewhere !== undefined) await Preferences.set({ key: 'userInfo', value: elsewhere });
    login.updateUserProperty('languageCode', 'de');
    // The write can't be awaited; a timer lets the pending promises run first.
    await new Promise((resolve) => setTimeout(resolve));
    const { value } = await Preferences.get({ key: 'userInfo' });
    if (kept) expect(JSON.parse(value!)).toMatchObject(kept);
    else expect(value).toBe('');
  });

  it('sends the digest of the password, never the password', async () => {
    login.login('ada@demo.test', 'abc').subscribe();
    const http = TestBed.inject(HttpTestingController);
    // The request leaves only after the digest is computed and old drafts are deleted, both
    // asynchronous.
    const sent = await vi.waitFor(() => http.expectOne(({ url }) => url.includes('/employee/login/?ip=')));
    const digest = 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad';
    // `slice(6)` cuts off 'Basic ' before the rest is decoded.
    expect(atob(sent.request.headers.get('Authorization')!.slice(6))).toBe(`ada@demo.test:${digest}`);
  });
});
