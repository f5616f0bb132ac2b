import { inject } from '@angular/core';
import {
  defer,
  fromEvent,
  merge,
  mergeMap,
  NEVER,
  Observable,
  take,
  takeUntil,
  throwError,
  timeout,
  timer,
} from 'rxjs';

import { NoAnswer } from '../notices/failure-text';
import { LoginService } from '../session/login.service';
import { AppServerService } from './app-server.service';
import { EventSocket } from './event-socket';
import { type Look, LostAnswers } from './lost-answers';
import { refusalOf } from './version.model';

export interface Answer<T> {
  /** The event with the answer. Without one, the server's acknowledgement is enough. */
  answer?: Observable<T>;
  /** The event with which the server refuses the request. It can also refuse it in the acknowledgement. */
  refusal?: string;
  /** Checks, before the same event is sent again, whether the first one has arrived. Without it, the user is asked. */
  look?: Look<T>;
  /** The event is idempotent, so it can be sent again without a check or a question. */
  isIdempotent?: true;
}

/** In milliseconds. A connection that has come back is noticed within five seconds. */
const timeLimits = { connection: 6000, acknowledgement: 3000, answer: 15_000 };

const notConnected = 'The live connection to the server is lost. Please check your connection and try again.';

/**
 * Sends an event and returns the answer. It fails with the server's error, or if no answer comes in time. After a failure, the
 * event isn't sent again automatically.
 */
export function injectAsk() {
  const appServer = inject(AppServerService);
  const login = inject(LoginService);
  const socket = inject(EventSocket);
  const lostAnswers = inject(LostAnswers);
  const lost = () => throwError(() => new NoAnswer());

  /**
   * For servers without acknowledgements: they handle events in order, so the answer to a later event proves that this one
   * arrived.
   */
  const arrived = timer(timeLimits.acknowledgement).pipe(
    mergeMap(() => {
      const identified = fromEvent(socket, 'handshake_success');
      return merge(
        identified,
        defer(() => (appServer.attemptConnection(), NEVER)),
      );
    }),
  );

  return <T>(
    event: string,
    payload: object,
    { answer, refusal, look, isIdempotent }: Answer<T> = {},
  ): Observable<T> => {
    const refused = refusal
      ? fromEvent(socket, refusal).pipe(mergeMap((text) => throwError(() => refusalOf(text))))
      : NEVER;
    const sent = new Observable<T>((asker) => {
      appServer.emitSocket(event, payload, (acknowledgement) => {
        const { error } = Object(acknowledgement) as { error?: unknown };
        if (error) asker.error(refusalOf(error));
        else if (!answer) asker.next(acknowledgement as T);
      });
    });
    const dropped = fromEvent(socket, 'disconnect').pipe(mergeMap(lost));
    const answered = merge(answer ?? (arrived as Observable<T>), refused, dropped, sent).pipe(
      timeout({ first: timeLimits.answer, with: lost }),
    );
    return appServer.accepted.pipe(
      take(1),
      timeout({ first: timeLimits.connection, with: () => throwError(() => new NoAnswer(notConnected)) }),
      mergeMap(() => (isIdempotent ? answered : lostAnswers.guard(event, payload, answered, look))),
      take(1),
      takeUntil(login.sessionEnded),
    );
  };
}
