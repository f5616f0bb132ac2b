import { inject } from '@angular/core';
import { catchError, type Observable, of, retry, switchMap, take, takeUntil, throwError } from 'rxjs';

import { LoginService } from '../session/login.service';
import { inTime } from './app-server.interceptors';
import { AppServerService } from './app-server.service';
import { RunningSaves } from './running-saves';
import { ChangedMeanwhile } from './version.model';

/** The record that should be changed was deleted. */
export class Gone extends Error {
  constructor() {
    super('Somebody has deleted this.');
  }
}

/**
 * Changes one part of a stored record, if the request must contain the whole record (optimistic locking):
 * `onNewest(service.get(id), (stored) => service.save({ ...stored, name }))`. An `Editor` does this for forms, and an
 * `Ordering` for lists that users put in order.
 *
 * The record on the page may be stale, and sending it would undo a colleague's change. So the newest record is loaded first,
 * after all earlier saves of this user have ended. `send` applies the change to it, and sends it with the record's version
 * (`versionOf`). If a colleague was quicker, the server refuses the request, and both steps are repeated.
 *
 * `send` must not use `onNewest` itself, because the inner save would wait for the outer one. With `blocks`, the page is
 * blocked until the record is saved. Without it, the page has to show the progress.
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

/** Replaces the text of an error. `ChangedMeanwhile` is kept, because `onNewest` needs it to repeat the request. */
export const failsWith = <T>(text: (failure: unknown) => unknown) =>
  catchError<T, Observable<never>>((failure: unknown) =>
    throwError(() => (failure instanceof ChangedMeanwhile ? failure : text(failure))),
  );
