import { inject } from '@angular/core';
import { catchError, type Observable, of, retry, switchMap, take, takeUntil, throwError } from 'rxjs';

import { ChangedMeanwhile } from '../notices/failure-text';
import { LoginService } from '../session/login.service';
import { inTime } from './app-server.interceptors';
import { AppServerService } from './app-server.service';
import { RunningSaves } from './running-saves';

/** What was to be changed has been deleted. */
export class Gone extends Error {
  constructor() {
    super('Somebody has deleted this.');
  }
}

/**
 * The way to change a stored record whose request holds more than the change:
 * `onNewest(service.get(id), (stored) => service.save({ ...stored, name }))`. Forms do it by their `Editor`, lists that are put
 * in order by their `Ordering`.
 *
 * The page's own copy may be stale, and would undo a colleague's change. So this asks for the newest record, once the user's
 * earlier changes are answered, and `send` lays the change over it. The service sends it with that record's version
 * (`versionOf`): the server refuses it when a colleague was quicker, and both steps are repeated.
 *
 * `send` must not use `onNewest` itself, as the inner save would wait for the outer one. `blocks` says whether input waits for
 * the answer; without that, the page has to show that it is being saved.
 */
export function injectOnNewest({ blocks = true } = {}) {
  const appServer = blocks && inject(AppServerService);
  const pending = inject(RunningSaves);
  const { sessionEnded } = inject(LoginService);
  return <T, R>(newest: Observable<T | undefined>, send: (stored: T) => Observable<R>): Observable<R> => {
    const attempt = newest.pipe(
      take(1),
      inTime(),
      switchMap((stored) => (stored === undefined ? throwError(() => new Gone()) : send(stored))),
      retry({
        count: 3,
        delay: (failure) => (failure instanceof ChangedMeanwhile ? of(true) : throwError(() => failure as unknown)),
      }),
    );
    const saved = pending.inTurn(attempt).pipe(takeUntil(sessionEnded));
    return appServer ? appServer.blocking(saved) : saved;
  };
}

/** Words a failure anew. That a colleague was quicker stays what it is: `onNewest` has to see it. */
export const failsWith = <T>(text: (failure: unknown) => unknown) =>
  catchError<T, Observable<never>>((failure: unknown) =>
    throwError(() => (failure instanceof ChangedMeanwhile ? failure : text(failure))),
  );
