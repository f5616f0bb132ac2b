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

import { AppServerService } from './app-server.service';
import { EventSocket } from './event-socket';
import { LoginService } from './login.service';
import { NoAnswer, refusalOf } from './notices/failure-text';
import { type Look, Unanswered } from './unanswered';

export interface Answer<T> {
  /** The event that answers it; without one, it is enough that the server has taken it. */
  answer?: Observable<T>;
  /** The event that refuses it, beside the acknowledgement. */
  refusal?: string;
  /** Looks whether it has arrived after all, before the same is sent again; without it, the user is asked. */
  look?: Look<T>;
  /** It only reads, or changes or removes what is there: neither is needed. */
  isHarmlessTwice?: true;
}

/** In milliseconds. A connection that has come back is noticed within five seconds. */
const patience = { connection: 6000, acknowledgement: 3000, answer: 15_000 };

const notConnected = 'The live connection to the server is lost. Please check your connection and try again.';

/**
 * The way to send an event that must not get lost. It gives the answer, or fails with the server's refusal or when nothing
 * comes: on a phone without reception nobody may wait for ever, and what was given up must not be sent later by itself.
 */
export function injectAsk() {
  const appServer = inject(AppServerService);
  const login = inject(LoginService);
  const socket = inject(EventSocket);
  const unanswered = inject(Unanswered);
  const lost = () => throwError(() => new NoAnswer());

  /** A server need not acknowledge. It takes events in order, so its answer to a later one tells that this one is there. */
  const taken = timer(patience.acknowledgement).pipe(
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
    { answer, refusal, look, isHarmlessTwice }: Answer<T> = {},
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
    const answered = merge(answer ?? (taken as Observable<T>), refused, dropped, sent).pipe(
      timeout({ first: patience.answer, with: lost }),
    );
    return appServer.accepted.pipe(
      take(1),
      timeout({ first: patience.connection, with: () => throwError(() => new NoAnswer(notConnected)) }),
      mergeMap(() => (isHarmlessTwice ? answered : unanswered.guard(event, payload, answered, look))),
      take(1),
      takeUntil(login.sessionEnded),
    );
  };
}
