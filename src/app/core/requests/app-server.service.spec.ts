/*
 * Tests the requests to the application server together with the sign-in and the event socket, on
 * Angular's HTTP test backend. Each test starts signed in as user 1 of customer 7, with the real
 * interceptors in place, while the socket and the notices are doubles. A request leaves when it is
 * subscribed to and stays open until the test answers it, loses it or lets it run out of time.
 * Socket events come only from what the double is told to say. Delays run on fake timers that the
 * test advances, whereas steps that go through promises are awaited.
 */
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting, type TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { NEVER, type Observable, Subject, type Subscription, take } from 'rxjs';

import { NoticeService } from '../notices/notice.service';
import { LoginService } from '../session/login.service';
import type { LoginReply } from '../session/session.model';
import { forget, store } from '../stored-input/preferences';
import { appServerInterceptors } from './app-server.interceptors';
import { AppServerService } from './app-server.service';
import { injectAsk } from './ask';
import { EventConnection } from './event-connection';
import { EventSocket } from './event-socket';
import { keepCurrent } from './keep-current';
import { LostAnswers } from './lost-answers';
import { failsWith, injectOnNewest } from './newest';
import { RunningSaves } from './running-saves';
import { UnsavedForms } from './unsaved-forms';
import { changedMeanwhile, versionOf } from './version.model';

type Listener = (payload?: unknown) => void;

/** Keeps what is sent, and lets a test speak as the server. */
class SocketDouble {
  readonly sent: { event: string; payload: Record<string, unknown> }[] = [];
  /**
   * Each change puts a new array in place, so a listener that is added or removed while `says`
   * runs doesn't disturb that round.
   */
  readonly #listeners = new Map<string, Listener[]>();

  on(event: string, listener: Listener): void {
    this.#listeners.set(event, [...(this.#listeners.get(event) ?? []), listener]);
  }

  /**
   * Without a listener, everybody who listens to the event is dropped, also those whom the caller
   * doesn't know.
   */
  off(event: string, listener?: Listener): void {
    const others = listener && this.#listeners.get(event)?.filter((other) => other !== listener);
    this.#listeners.set(event, others ?? []);
  }

  emit(event: string, payload: Record<string, unknown>): void {
    this.sent.push({ event, payload });
  }

  /**
   * Does nothing: in the tests, `says('handshake_success')` and `says('disconnect')` stand for a
   * connection that is accepted or lost.
   */
  connect = () => undefined;

  /**
   * Calls the listeners at once, in the order in which they were added. Their effects can be
   * checked on the next line unless a promise lies between.
   */
  says(event: string, payload?: unknown): void {
    for (const listener of this.#listeners.get(event) ?? []) listener(payload);
  }

  /**
   * How often the client has told the server who the user is. Tests compare this with an earlier
   * count, so what the setup has sent doesn't matter.
   */
  identities = () => this.sent.filter(({ event }) => event === 'customerId').length;
}

/**
 * The number sets both user and token, while the customer stays 7. For user 1, the credential is
 * `user&&&1&&&7&&&token-1` before it is encoded.
 */
const reply = (userId: number) =>
  ({
    userAuthenticationToken: `token-${userId}`,
    useraccesslogId: 1,
    userId,
    customerId: 7,
    employeeDetails: [{ userId, customerId: 7 }],
  }) as LoginReply;

/**
 * Expected where sending again does no harm, so the user is simply told to try again.
 */
const unreachable = "The server can't be reached. Please check your connection and try again.";
/**
 * Expected where the server may have done its work although the answer was lost: a second try
 * could store the same thing twice.
 */
const unanswered = "The server didn't answer. Please check whether it worked before you try again.";

describe('AppServerService', () => {
  let socket: SocketDouble;
  let http: HttpTestingController;
  let login: LoginService;
  let server: AppServerService;
  let dismissed: Subject<void>;
  const show = vi.fn();
  const showExpired = vi.fn();

  beforeEach(() => {
    for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
    socket = new SocketDouble();
    dismissed = new Subject();
    // `dismissed.next()` closes the notice that is shown. `take(1)` ends the subscription with it,
    // so closing a later notice doesn't set off the earlier one again.
    show.mockReset().mockResolvedValue({ afterDismissed: () => dismissed.pipe(take(1)) });
    showExpired.mockReset();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(withInterceptors(appServerInterceptors)),
        provideHttpClientTesting(),
        provideRouter([{ path: '**', children: [] }]),
        { provide: EventSocket, useValue: socket },
        { provide: NoticeService, useValue: { show, showExpired, failed: vi.fn(), allowAgain: vi.fn() } },
      ],
    });
    http = TestBed.inject(HttpTestingController);
    login = TestBed.inject(LoginService);
    login.setupUser(reply(1));
    server = TestBed.inject(AppServerService);
  });

  // `expectOne` throws unless exactly one open request has `/x` in its address, and takes that one
  // off the open ones. So the next `answer` meets the next request, such as a repeated one.
  const answer = (body: unknown, status = 200) =>
    http.expectOne(({ url }) => url.includes('/x')).flush(body as object, { status, statusText: 'x' });

  it('names the user in the query unless the path does', () => {
    for (const [path, sent] of [
      ['/x', '/x?userId=1'],
      ['/x?a=1', '/x?a=1&userId=1'],
      ['/x?userId=5', '/x?userId=5'],
    ]) {
      server.getURL(path!).subscribe();
      // The end of the address is compared, so a second `userId` appended to the third path would
      // be noticed.
      expect(http.expectOne(({ url }) => url.endsWith(sent!)).request.headers.get('Authorization')).toBe(
        `Bearer ${btoa('user&&&1&&&7&&&token-1')}`,
      );
    }
  });

  // A falsy `success` isn't taken for the answer: the first row falls through to `data`, and the
  // third, which has no `data`, gives the reply itself. Null becomes an empty list, bare or as
  // `data`, but a bare 0 becomes an empty record.
  it.each([
    [{ success: 0, data: [1] }, [1]],
    [{ success: { a: 1 }, data: 2 }, { a: 1 }],
    [{ success: false }, { success: false }],
    [0, {}],
    [null, []],
    [{ data: null }, []],
    [{ data: { taxId: '12', total: 5 } }, { taxId: '12', total: 5 }],
  ])('unwraps %j', (body, value) => {
    const got = vi.fn();
    server.getURL('/x').subscribe(got);
    answer(body);
    expect(got).toHaveBeenCalledWith(value);
  });

  // The words "Authorization rejected" don't end a session by themselves. With status 400 they are
  // an ordinary reason, while the tests further down send them with 401.
  it.each([
    [{ error: { message: 'inner' } }, 'inner'],
    [{ error: 'text' }, 'text'],
    [{ error: 'Authorization rejected' }, 'Authorization rejected'],
  ])('fails with the reason in %j', (body, value) => {
    const failed = vi.fn();
    server.post('/x', {}).subscribe({ error: failed });
    answer(body, 400);
    expect(failed).toHaveBeenCalledWith(value);
    expect(showExpired).not.toHaveBeenCalled();
  });

  it('covers the console from half a second on until the last of several slow posts has ended, however they end', () => {
    vi.useFakeTimers();
    const covered = () => document.querySelector('app-submit-block') !== null;
    server.post('/first', {}).subscribe({ error: () => undefined });
    const second = server.post('/second', {}, true).subscribe();
    vi.advanceTimersByTime(499);
    expect(covered()).toBe(false);
    vi.advanceTimersByTime(1);
    expect(covered()).toBe(true);
    server.post('/third', {}).subscribe();
    http.expectOne(({ url }) => url.endsWith('/first')).error(new ProgressEvent('error'));
    server.getURL('/x').subscribe({ error: () => undefined });
    answer({}, 500);
    // The first post has failed and two are under way, which makes 2. The failed read of `/x`
    // doesn't lower the number, as reads aren't counted.
    expect([server.submitCount, covered()]).toEqual([2, true]);
    second.unsubscribe();
    // The third post still counts, but the clock hasn't moved since it was sent. It isn't slow
    // yet, so it doesn't hold up the cover, which goes with the second.
    expect([server.submitCount, covered()]).toEqual([1, false]);
    vi.useRealTimers();
  });

  describe('a change of what is stored', () => {
    // The newest open request with this path, or undefined. `match` takes all that it finds off
    // the open ones, so a request can be fetched only once.
    const waits = (path: string) => http.match(({ url }) => url.includes(path)).at(-1);
    // Reads what is stored, then sends the change. Each call makes an `onNewest` of its own, so
    // the tests below also show that separate users of it wait for each other.
    const save = (name: string, send = () => server.update<unknown>(`/save-${name}`, {}, undefined)) => {
      const onNewest = TestBed.runInInjectionContext(() => injectOnNewest());
      return onNewest(server.getURL(`/stored-${name}`), send);
    };

    // Most rows pass on a copy: a spread record or a reversed list must still yield the version
    // that came with the reply. In an empty list, no row could carry it.
    it.each<[string, unknown, (stored: never) => Observable<unknown>]>([
      ['a record', { id: 5 }, (stored: object) => server.update('/save', { ...stored, on: 1 }, versionOf(stored))],
      ['one of a list', [{ id: 5 }], ([row]: [object]) => server.save('/save', { ...row }, 5, versionOf({ ...row }))],
      ['an order', [{ id: 5 }], (rows: object[]) => server.updateBeside('/save', {}, versionOf(rows.toReversed()))],
      ['a list that is still empty', [], (rows: object[]) => server.update('/save', [{}], versionOf(rows))],
      ['a value without an id', { text: { value: '' } }, (all) => server.update('/save', {}, versionOf(all))],
    ])('of %s hands back its version, and is made again when a colleague was quicker', (_what, stored, send) => {
      const done = vi.fn();
      const onNewest = TestBed.runInInjectionContext(() => injectOnNewest());
      // The sender words its own failure, and even so the conflict must be recognised behind that
      // wording and lead to a new attempt.
      const worded = (newest: never) => send(newest).pipe(failsWith(() => 'Please try again'));
      onNewest(server.getURL('/stored'), worded).subscribe(done);
      waits('/stored')!.flush({ data: stored, asOf: 7 });
      const first = waits('/save')!;
      expect(first.request.body).toMatchObject({ asOf: 7 });
      first.flush({ error: changedMeanwhile }, { status: 409, statusText: 'x' });
      // The refusal makes the client read again before it sends again. The second save carries 9
      // instead of 7, and the caller hears only of the final "ok", not of the conflict.
      waits('/stored')!.flush({ data: stored, asOf: 9 });
      const second = waits('/save')!;
      expect(second.request.body).toMatchObject({ asOf: 9 });
      second.flush({ data: 'ok' });
      expect(done.mock.calls).toEqual([['ok']]);
    });

    it.each<[string, (request: TestRequest, first: Subscription) => void]>([
      ['is stored', (request) => request.flush({})],
      ['has failed', (request) => request.flush({ error: 'Full' }, { status: 400, statusText: 'x' })],
      ['is given up', (_request, first) => first.unsubscribe()],
      ['went with the session', () => login.sessionEnded.next()],
    ])('asks once the one before %s', (_how, end) => {
      const first = save('a').subscribe({ error: () => undefined });
      waits('/stored-a')!.flush({});
      const second = save('b').subscribe();
      expect(waits('/stored-b')).toBeUndefined();
      end(waits('/save-a')!, first);
      // The end of the session takes the waiting change along as well, so a new one is needed to
      // show that nothing blocks the queue any more.
      if (second.closed) save('b').subscribe();
      expect(waits('/stored-b')).toBeDefined();
    });

    it('asks after a minute though the one before has not ended', () => {
      vi.useFakeTimers();
      // `NEVER` makes no request, so neither a reply nor the time limit of a request can end this
      // change. The queue has to give up on it by itself, here after 59 + 1 seconds.
      save('a', () => NEVER).subscribe();
      waits('/stored-a')!.flush({});
      save('b').subscribe();
      vi.advanceTimersByTime(59_000);
      expect(waits('/stored-b')).toBeUndefined();
      vi.advanceTimersByTime(1000);
      expect(waits('/stored-b')).toBeDefined();
      vi.useRealTimers();
    });

    it('asks once a switch and a button have been answered', () => {
      server.set('/switch', {}, { on: 1 }).subscribe();
      server.post('/button', {}).subscribe();
      save('a').subscribe();
      waits('/button')!.flush({});
      // One of the two is still open. The change has to wait for both, in whichever order they are
      // answered.
      expect(waits('/stored-a')).toBeUndefined();
      waits('/switch')!.flush({});
      expect(waits('/stored-a')).toBeDefined();
    });

    it('keeps who leaves waiting for a moment only, and lets them go the way that they chose last', async () => {
      vi.useFakeTimers();
      const saves = TestBed.inject(RunningSaves);
      const mayGo = vi.fn();
      server.set('/switch', {}, { on: 1 }).subscribe();
      // Two attempts to leave while the switch is unanswered, such as clicks on two links. Neither
      // is let go after 2.9 seconds, and both are decided by 3.1 seconds.
      for (const way of [saves.settled(), saves.settled()]) void way.then(mayGo);
      await vi.advanceTimersByTimeAsync(2900);
      expect(mayGo).not.toHaveBeenCalled();
      await vi.advanceTimersByTimeAsync(200);
      // The earlier attempt gets false, since a later one has replaced it. Only the last choice is
      // followed.
      expect(mayGo.mock.calls).toEqual([[false], [true]]);
      vi.useRealTimers();
    });

    it('of a switch that is moved once more is told only when it was refused', () => {
      const [moved, error] = [vi.fn(), vi.fn()];
      // All three moves concern the same switch, and each is sent. The success of the first is
      // kept quiet because newer moves follow, but the refusal of the second is told although it
      // has been overtaken too.
      for (const on of [0, 1, 0]) server.set('/switch', { id: 5 }, { on }).subscribe({ next: moved, error });
      const [off, on, last] = http.match(({ url }) => url.includes('/switch'));
      off!.flush({ data: 'off' });
      on!.flush({ error: 'Refused' }, { status: 400, statusText: 'x' });
      last!.flush({ data: 'off again' });
      expect([moved.mock.calls, error.mock.calls]).toEqual([[['off again']], [['Refused']]]);
    });
  });

  // The count rises with the subscription and not with the call. Otherwise, a request that nobody
  // subscribes to would never be taken off it again.
  it('blocks nobody for a request that is made and never sent', () => {
    server.post('/x', {});
    expect(server.submitCount).toBe(0);
  });

  describe('a request without an answer', () => {
    const failed = vi.fn();
    const error = (failure: unknown) => failed((failure as Error).message);
    // A `post` may not be done twice without harm. Path and `stayId` stay the same by default, so
    // a later call looks like another try of the lost one.
    const save = (path = '/x/add', text = 'Fan') => server.post(path, { stayId: 5, text }).subscribe({ error });
    // Status 0 stands for a broken connection, where there is no body. Any other status is a reply
    // that comes from a gateway instead of the application.
    const lose = (status: number, body: string | null = null) => {
      const request = http.expectOne(({ url }) => url.includes('/x'));
      if (status) request.flush(body, { status, statusText: 'x' });
      else request.error(new ProgressEvent('error'));
    };
    const askUser = vi.fn();
    beforeEach(() => {
      failed.mockReset();
      askUser.mockReset();
      // Replaces the question to the user. This runs after the outer `beforeEach`, so it reaches
      // the instance that the current test uses.
      TestBed.inject(LostAnswers).askUser = askUser;
    });

    it.each([0, 502, 503, 504])(
      'doesn’t read as "not saved" (%i), and is sent again only when told to',
      async (status) => {
        save();
        lose(status, '<html>');
        expect(failed).toHaveBeenLastCalledWith(unanswered);

        // The first answer, undefined, is a question closed without a choice, which counts as a
        // no. The second allows sending.
        askUser.mockResolvedValueOnce(undefined).mockResolvedValueOnce(true);
        // The text differs from that of the lost request, yet the user is asked: path and stay are
        // enough to suspect a repetition.
        save('/x/add', 'Fan, large');
        await vi.waitFor(() => expect(failed).toHaveBeenLastCalledWith('Not sent again'));
        expect(server.submitCount).toBe(0);
        save();
        save();
        // Two saves at once share one question, which makes 2 with the earlier one, and both go
        // out after the yes. `match` takes away what it finds, so both have to be open in the same
        // attempt of `waitFor`.
        await vi.waitFor(() => expect(http.match(({ url }) => url.includes('/x'))).toHaveLength(2));
        expect(askUser).toHaveBeenCalledTimes(2);
      },
    );

    it('leaves what is about another stay alone, and what the user can send again without harm', () => {
      // An id, here 7, makes `save` an update, which gives the same result when it is done twice.
      // With 0 it adds a record, which would then exist twice.
      const update = (body: object) => server.save('/x/save', body, 7, undefined);
      const add = (body: object) => server.save('/x/save', body, 0, undefined);
      for (const [send, stayId, text] of [
        [add, 5, unanswered],
        [add, 6, unanswered],
        [update, 5, unreachable],
        [update, 5, unreachable],
      ] as const) {
        send({ stayId }).subscribe({ error });
        lose(0);
        expect(failed).toHaveBeenLastCalledWith(text);
      }
      // The lost additions were for different stays, 5 and 6, and the updates may be repeated
      // freely, so there was nothing to ask about.
      expect(askUser).not.toHaveBeenCalled();
    });

    describe('is repeated by itself', () => {
      beforeEach(() => vi.useFakeTimers());
      afterEach(() => vi.useRealTimers());
      const got = vi.fn();

      it('where it can be done twice without harm, and not for ever', () => {
        server.getURL('/x').subscribe(got);
        lose(0);
        // The wait grows by 600 ms with each loss: 600 after the first, 1200 after the second.
        vi.advanceTimersByTime(600);
        lose(502);
        vi.advanceTimersByTime(1200);
        answer({ data: 'there' });
        expect(got.mock.calls).toEqual([['there']]);

        server.updateBeside('/x/order', {}, undefined).subscribe({ error });
        // The first two losses are each followed by a repetition, which 2000 ms leave time for.
        // The third is reported, so the request goes out three times in all.
        for (let time = 0; time < 3; time++) {
          expect(failed).not.toHaveBeenCalled();
          lose(0);
          vi.advanceTimersByTime(2000);
        }
        expect(failed).toHaveBeenCalledExactlyOnceWith(unreachable);
      });

      // The path looks like that of a read, but the method alone decides. After 5000 ms, a first
      // repetition would long have been sent.
      it.each(['post', 'postBeside', 'update'] as const)('never by `%s`, whatever the server calls it', (how) => {
        server[how]('/x/getRecords', {}, undefined as never).subscribe({ error });
        lose(0);
        vi.advanceTimersByTime(5000);
        http.expectNone(({ url }) => url.includes('/x'));
        expect(failed).toHaveBeenCalledOnce();
      });

      // A newer value makes the older one obsolete, and repeating that would undo the user's last
      // choice. `set` knows the thing by its second argument, `put` by its third.
      it.each([
        ['set', (on: number, id: number) => server.set('/x', { id }, { on })],
        ['put', (on: number, id: number) => server.put(`/x/${id}/${on}`, null, `/x/${id}`)],
      ])('by `%s` only until the same thing has a newer value', (_how, give) => {
        const ended = vi.fn();
        give(0, 5).subscribe({ error, complete: ended });
        lose(0);
        give(1, 5).subscribe(got);
        answer({ data: 'on' });
        vi.advanceTimersByTime(600);
        http.expectNone(({ url }) => url.includes('/x'));
        // When the 600 ms are over, the value is no longer wanted, so the request completes
        // without a value or an error. Whoever waits for its end is released, and no failure is
        // shown.
        expect(ended).toHaveBeenCalledOnce();
        expect(failed).not.toHaveBeenCalled();

        give(0, 5).subscribe(got);
        lose(0);
        // This one is for thing 6, so the lost value of thing 5 is still the newest for that thing
        // and is repeated.
        give(1, 6).subscribe();
        answer({ data: 'other' });
        vi.advanceTimersByTime(600);
        answer({ data: 'off' });
        expect(got).toHaveBeenLastCalledWith('off');
      });

      it('with the same body; that of the same value, chosen anew, is another', () => {
        // Index 1 sends nothing itself but waits 600 ms for the repetition of the first request.
        // The other two are separate choices of the same value.
        const [off, repeated, offAgain] = [0, 600, 0].map((wait, index) => {
          if (index !== 1) server.set('/x', { id: 5 }, { on: 0 }).subscribe();
          vi.advanceTimersByTime(wait);
          const sent = http.expectOne(({ url }) => url.includes('/x'));
          sent.error(new ProgressEvent('error'));
          return sent.request.body as unknown;
        });
        expect(repeated).toEqual(off);
        // The bodies differ although both switch off, so a repetition can be told from a new
        // choice.
        expect(offAgain).not.toEqual(off);
      });
    });

    it('is given up after a minute', () => {
      vi.useFakeTimers();
      save();
      vi.advanceTimersByTime(60_000);
      vi.useRealTimers();
      expect(failed).toHaveBeenCalledWith(unanswered);
      // A request that is never answered must not be counted for ever, or the console would stay
      // covered.
      expect(server.submitCount).toBe(0);
    });
  });

  it('ends the signed-in period once when the credential is rejected, and gives an empty list', async () => {
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl');
    const got = vi.fn();
    server.post('/x/1', {}).subscribe(got);
    server.post('/x/2', {}).subscribe(got);
    // Both refusals arrive before the sign-out has run its course, so the second meets one that is
    // already under way.
    for (const request of http.match(() => true).filter((open) => open.request.url.includes('/x'))) {
      request.flush('Authorization rejected', { status: 401, statusText: 'x' });
    }
    await vi.waitFor(() => expect(login.user).toEqual({}));
    // Each caller gets an empty list instead of an error. `followSignIn` is the outermost
    // interceptor and supplies it, so it isn't unwrapped again.
    expect(got.mock.calls).toEqual([[[]], [[]]]);
    expect(navigate).toHaveBeenCalledExactlyOnceWith('/login');
  });

  it('sends a refused request again when the user has signed in anew in another tab', async () => {
    const got = vi.fn();
    server.post('/x', {}).subscribe(got);
    // Stands for the other tab: only the stored user changes, while this tab still holds the old
    // token until its request is refused.
    await store('userInfo', { ...login.user, authToken: 'newer' });
    answer('Authorization rejected', 401);
    const again = await vi.waitFor(() => http.expectOne(({ url }) => url.includes('/x')));
    // The repetition passes through the inner interceptors anew, and the credential is read there,
    // so it carries the new token.
    expect(again.request.headers.get('Authorization')).toBe(`Bearer ${btoa('user&&&1&&&7&&&newer')}`);
    again.flush({ data: 'stored' });
    expect(got.mock.calls).toEqual([['stored']]);
    expect(showExpired).not.toHaveBeenCalled();
  });

  it('keeps a page with unsaved input when the sign-in has ended, and tells its save that it failed', async () => {
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl');
    const [saved, failed] = [vi.fn(), vi.fn()];
    // Reports unsaved input until the returned function is called.
    const take = TestBed.inject(UnsavedForms).add(() => true);
    server.post('/x', {}).subscribe({ next: saved, error: failed });
    answer('Authorization rejected', 401);
    await vi.waitFor(() => expect(failed).toHaveBeenCalled());
    // Unlike without unsaved input, the caller gets an error and no empty list: the page stays
    // open, and it would otherwise take its input for stored. The user is kept as well.
    expect([saved.mock.calls, navigate.mock.calls, login.user.userId]).toEqual([[], [], 1]);
    expect(showExpired).toHaveBeenCalledWith(expect.stringContaining('Sign in again in another tab'), 0);
    take();
  });

  // A page that the browser had put aside hears no storage events and has to look when it is shown
  // again. The events are made by functions because each is dispatched twice.
  it.each([
    ['while it watched', () => new StorageEvent('storage', { key: 'CapacitorStorage.userInfo' })],
    ['while it slept', () => Object.assign(new Event('pageshow'), { persisted: true })],
  ])('leaves when another tab has signed out %s; with unsaved input it speaks for nobody', async (_when, event) => {
    const changed = () => window.dispatchEvent(event());
    const take = TestBed.inject(UnsavedForms).add(() => true);
    // Has to come before the event, which itself doesn't say that anybody has signed out.
    await forget('userInfo');
    changed();
    await vi.waitFor(() => expect(login.user).toMatchObject({ userId: 1, authToken: '' }));
    // The page keeps its user so that the input isn't lost, but the token is emptied and the
    // socket is told so: nothing more is done in that user's name.
    expect(socket.sent.at(-1)).toMatchObject({ event: 'customerId', payload: { userAuthenticationToken: '' } });

    // With the unsaved input gone, the same event now ends the session entirely.
    take();
    changed();
    await vi.waitFor(() => expect(login.user).toEqual({}));
  });

  it("drops a late answer to a former user's call, and a late rejection signs nobody out", async () => {
    const got = vi.fn();
    server.getURL('/x').subscribe(got);
    await login.logout();
    login.setupUser(reply(2));
    // A cancelled request stays among the open ones until it is matched, so it can still be found
    // here and its state checked.
    expect(http.match(({ url }) => url.includes('/x')).every(({ cancelled }) => cancelled)).toBe(true);
    expect(got).not.toHaveBeenCalled();
    expect(login.user.userId).toBe(2);
  });

  it('holds events back until the server knows the user, and never sends them as another', async () => {
    server.emitSocket('typed', { text: 'hello', userId: 99 });
    expect(socket.sent.some(({ event }) => event === 'typed')).toBe(false);
    socket.says('handshake_success');
    // The user of the session replaces the 99 that the caller gave, so an event can't be sent
    // under another id.
    expect(socket.sent.at(-1)).toEqual({ event: 'typed', payload: { text: 'hello', userId: 1 } });

    socket.says('disconnect');
    server.emitSocket('typed', { text: 'of user 1' });
    await login.logout();
    login.setupUser(reply(2));
    socket.says('handshake_success');
    // Only "hello" was ever sent. What user 1 left waiting is dropped at sign-out, or it would go
    // out as a message of user 2.
    expect(socket.sent.filter(({ event }) => event === 'typed')).toHaveLength(1);
  });

  // The oldest reply decides. Read at 5 and 4, nothing has been missed if events are heard from 4
  // on, but something has if they are heard from 5 on. Where a count is missing on either side,
  // nothing can be proved, so the data is read again.
  it.each([
    ['nothing was written meanwhile', [5, 4], { asOf: 4 }, 0],
    ['something was written after the first reply', [5, 4], { asOf: 5 }, 1],
    ['the server counts nothing', [undefined], [], 1],
    ['one reply has no count', [5, undefined], { asOf: 4 }, 1],
    ['no reply has come yet', [], { asOf: 4 }, 1],
  ])('asks again once events are heard, unless all is known: %s', (_case, replies, success, times) => {
    const renew = vi.fn();
    TestBed.runInInjectionContext(() => keepCurrent(renew));
    for (const asOf of replies) {
      server.getURL('/x').subscribe();
      answer({ data: [1], asOf });
    }
    socket.says('handshake_success', success);
    expect(renew).toHaveBeenCalledTimes(times);
    socket.says('disconnect');
    socket.says('handshake_success', success);
    // After a lost connection, the data is read again even if the counts match.
    expect(renew).toHaveBeenCalledTimes(times + 1);
  });

  // A reply may have been read before events were heard and arrive later. The change in between is
  // then in neither the reply nor an event.
  it('asks again for what was read before the other replies, and came only once events were heard', () => {
    const renew = vi.fn();
    TestBed.runInInjectionContext(() => keepCurrent(renew));
    const reply = (asOf: number) => {
      server.getURL('/x').subscribe();
      answer({ data: [1], asOf });
    };
    reply(5);
    // The server accepts a new connection twice.
    for (const asOf of [5, 6]) socket.says('handshake_success', { asOf });
    // Events are heard from 5 on, so a reply of 6 is complete, while one of 4 lacks a change and
    // leads to one renewal. A second reply of 4 doesn't lead to another, or slow replies would
    // keep the page asking.
    for (const [asOf, times] of [
      [6, 0],
      [4, 1],
      [4, 1],
    ] as const) {
      reply(asOf);
      expect(renew).toHaveBeenCalledTimes(times);
    }
  });

  // Signing in again may take off only the listener that the connection itself has added. `off`
  // without a listener would silence this one too.
  it('leaves others waiting for the handshake when the user signs in again', () => {
    const identified = vi.fn();
    socket.on('handshake_success', identified);
    login.setupUser(reply(1));
    socket.says('handshake_success');
    expect([identified.mock.calls.length, server.handshake]).toEqual([1, true]);
  });

  it('sends no handshake before the user is known', async () => {
    await login.logout();
    const before = socket.identities();
    // The connection is set up while nobody is signed in: it has to wait for the user and then
    // tell the identity once.
    TestBed.inject(EventConnection).setUp();
    expect(socket.identities()).toBe(before);
    login.setupUser(reply(2));
    expect(socket.identities()).toBe(before + 1);
  });

  it('answers each question for the identity, and tries again three times after refusals', async () => {
    socket.says('handshake_success');
    const before = socket.identities();
    // Coming from the server, this event asks who the user is. Each question gets an answer, also
    // when two follow each other directly.
    socket.says('customerId');
    socket.says('customerId');
    expect(socket.identities()).toBe(before + 2);

    await TestBed.inject(Router).navigateByUrl('/main/records');
    for (let refusal = 1; refusal <= 4; refusal++) {
      socket.says('rejected');
      // `show` hands over its notice through a promise. These two turns let the client subscribe
      // to `afterDismissed` first; otherwise `dismissed.next()` would come too early and be lost.
      await Promise.resolve();
      await Promise.resolve();
      dismissed.next();
    }
    expect(show).toHaveBeenCalledTimes(3);
    // Two answers from above and three new attempts make 5. The fourth refusal shows no notice and
    // sends nothing.
    expect(socket.identities()).toBe(before + 5);

    // On the sign-in page, a refusal isn't shown to the user.
    await TestBed.inject(Router).navigateByUrl('/login');
    socket.says('handshake_success');
    socket.says('rejected');
    expect(show).toHaveBeenCalledTimes(3);
  });

  it('lets who was refused too often try again', async () => {
    // Starts with the attempts used up, as after three refusals in a row. A new question from the
    // user still has to start another one.
    TestBed.inject(EventConnection).attempts = 3;
    const before = socket.identities();
    const ask = TestBed.runInInjectionContext(injectAsk);
    const asking = ask('typed', { text: 'hello' }, { isIdempotent: true }).subscribe();
    expect(socket.identities()).toBe(before + 1);
    socket.says('handshake_success');
    // The question was held back until the handshake. The option isn't part of what is sent.
    expect(socket.sent.at(-1)).toEqual({ event: 'typed', payload: { text: 'hello', userId: 1 } });
    // Nobody answers: that would fail whichever test runs by then.
    asking.unsubscribe();
  });

  it('finds out that the sign-in has ended after the first refusal, and when something waits after others', async () => {
    await TestBed.inject(Router).navigateByUrl('/main/records');
    TestBed.inject(EventConnection).attempts = 3;
    // An ordinary request as user 1, whose reply shows whether the sign-in still holds: the
    // refusal on the socket alone doesn't tell.
    const question = ({ url }: { url: string }) => url.includes('/userConfig/get/1');
    for (let refusal = 1; refusal <= 3; refusal++) socket.says('rejected');
    // `expectOne` also checks that three refusals lead to a single request. It succeeds, so the
    // session goes on.
    http.expectOne(question).flush({});

    const before = socket.identities();
    // Something new is waiting, which allows one more attempt at the handshake. Its refusal leads
    // to a second check, and this time the 401 shows that the sign-in has ended.
    server.emitSocket('typed', { text: 'hello' });
    expect(socket.identities()).toBe(before + 1);
    socket.says('rejected');
    http.expectOne(question).flush('Authorization rejected', { status: 401, statusText: 'x' });
    await vi.waitFor(() => expect(showExpired).toHaveBeenCalledOnce());
  });
});
