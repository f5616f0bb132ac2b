/*
 * Runs the function from `injectAsk` against a stubbed socket and server service, with
 * `LostAnswers` left unstubbed and time moved by hand. The tests send the same event repeatedly,
 * then acknowledge it, drop the connection or let a time limit pass. They check what the caller
 * gets and how often the event was really emitted, because a second emission could do the same
 * thing twice.
 */
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { NoAnswer, refusalText } from '../notices/failure-text';
import { LoginService } from '../session/login.service';
import { AppServerService } from './app-server.service';
import { type Answer, injectAsk } from './ask';
import { EventSocket } from './event-socket';
import { LostAnswers } from './lost-answers';

const unreachable = "The server can't be reached. Please check your connection and try again.";
const unanswered = "The server didn't answer. Please check whether it worked before you try again.";
const unconfirmed = "The server hasn't confirmed this. Please send it again. It won't be sent twice.";

/**
 * With `handshake` false, `accepted` is a subject that stays silent until a test calls `next`, so
 * a request waits for the connection.
 */
function setUp(handshake = true) {
  vi.useFakeTimers();
  const listeners = new Map<string, Set<(payload?: unknown) => void>>();
  // Creates the listener set of an event on first use. `on` and `off` must reach the same set, or
  // `fromEvent` couldn't remove its listener after a request has ended.
  const heard = (event: string) => listeners.set(event, listeners.get(event) ?? new Set()).get(event)!;
  const accepted = handshake ? of(undefined) : new Subject<void>();
  const appServer = { accepted, emitSocket: vi.fn(), attemptConnection: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      {
        provide: EventSocket,
        useValue: {
          on: (event: string, listen: () => void) => heard(event).add(listen),
          off: (event: string, listen: () => void) => heard(event).delete(listen),
        },
      },
      { provide: AppServerService, useValue: appServer },
      { provide: LoginService, useValue: { sessionEnded: new Subject<void>() } },
    ],
  });
  const ask = TestBed.runInInjectionContext(injectAsk);
  const [got, failed] = [vi.fn(), vi.fn()];
  // Reduces a `NoAnswer` to its message so that tests can compare plain text. A refusal is passed
  // on unchanged.
  const error = (failure: unknown) => failed(failure instanceof NoAnswer ? failure.message : failure);
  return {
    appServer,
    got,
    failed,
    // Event and payload are the same in each call, so a call after a lost answer counts as a
    // repeat.
    send: (answer?: Answer<unknown>) => ask('add', { text: 'Fan' }, answer).subscribe({ next: got, error }),
    says: (event: string, payload?: unknown) => heard(event).forEach((listen) => listen(payload)),
    // Calls the acknowledgement callback, the third argument of the latest `emitSocket` call.
    acknowledge: (answer: unknown) => appServer.emitSocket.mock.lastCall![2](answer),
  };
}

afterEach(() => vi.useRealTimers());

test('an event is there once the server acknowledges it, or answers one that was sent after it', () => {
  const { appServer, got, send, says, acknowledge } = setUp();
  send();
  acknowledge({});
  expect(got).toHaveBeenCalledTimes(1);
  send();
  // This handshake comes before the 3000 ms have passed. Nobody listens for it yet, so it proves
  // nothing about the event.
  says('handshake_success');
  expect(got).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(3000);
  expect(appServer.attemptConnection).toHaveBeenCalledOnce();
  says('handshake_success');
  expect(got).toHaveBeenCalledTimes(2);
});

test('what never left is no doubt, and isn’t sent later by itself', () => {
  const { appServer, failed, send } = setUp(false);
  send();
  vi.advanceTimersByTime(6000);
  expect(failed).toHaveBeenCalledWith(expect.stringContaining('live connection'));
  // The request ended at 6000 ms and has unsubscribed, so a late connection must not emit the
  // event.
  (appServer.accepted as Subject<void>).next();
  expect(appServer.emitSocket).not.toHaveBeenCalled();
});

test.each(['silence', 'disconnect'])(
  'what left and got no answer (%s) is looked for before it is sent again',
  (how) => {
    const { appServer, got, failed, send, says } = setUp();
    const found = new Subject<string | undefined>();
    const look = vi.fn(() => found);
    const lose = () => (how === 'silence' ? vi.advanceTimersByTime(15_000) : says('disconnect'));
    send({ look });
    lose();
    expect(failed).toHaveBeenCalledWith(unconfirmed);
    send({ look });
    // `undefined` means that the first event wasn't found, so it is emitted a second time. Below,
    // 'there' is passed on as the answer and the count stays at 2.
    found.next(undefined);
    expect(appServer.emitSocket).toHaveBeenCalledTimes(2);
    lose();
    send({ look });
    found.next('there');
    expect(got).toHaveBeenCalledWith('there');
    expect(appServer.emitSocket).toHaveBeenCalledTimes(2);
  },
);

test('where nothing can look, the user is asked; a refusal is no doubt', async () => {
  const { appServer, failed, send, says, acknowledge } = setUp();
  const askUser = vi.fn().mockResolvedValue(false);
  TestBed.inject(LostAnswers).askUser = askUser;
  send();
  acknowledge({ error: 'Too long' });
  // Goes out without a question, because the refusal before it was a definite answer.
  send();
  says('disconnect');
  expect(failed.mock.calls).toEqual([['Too long'], [unanswered]]);
  send();
  // Lets the promise of `askUser` resolve without moving the clock.
  await vi.advanceTimersByTimeAsync(0);
  expect(failed).toHaveBeenLastCalledWith('Not sent again');
  expect(appServer.emitSocket).toHaveBeenCalledTimes(2);
});

test('what can be done twice without harm is sent again without a question', () => {
  const { appServer, failed, send, says } = setUp();
  // Makes a question show up as a different failure than `unreachable`.
  TestBed.inject(LostAnswers).askUser = () => Promise.reject(new Error('asked'));
  for (const times of [1, 2]) {
    send({ isIdempotent: true });
    expect(appServer.emitSocket).toHaveBeenCalledTimes(times);
    says('disconnect');
    expect(failed).toHaveBeenLastCalledWith(unreachable);
  }
});

test.each([
  ['No access', 'Not saved. No access'],
  [new NoAnswer('Nobody knows'), 'Nobody knows'],
])('"not saved" is only said where the server has refused: %s', (failure, text) =>
  expect(refusalText('Not saved.', failure)).toBe(text),
);
