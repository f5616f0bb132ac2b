import { inject } from '@angular/core';
import { defaultIfEmpty, type Observable, switchMap, take, throwError } from 'rxjs';

import { AppServerService, inTime } from './app-server.service';
import { SaveOrder } from './save-order';

export const gone = 'This is no longer there. Somebody may have deleted it.';

/**
 * The way to change something that is stored already, where its request holds more than the change:
 * `onNewest(service.get(id), (stored) => service.save({ ...stored, name }))`.
 *
 * What the page has loaded may be older than a colleague's change, and would put back what that has replaced. So the first
 * argument asks the server, and the second gets what is stored now (of a list, what it holds now), lays the user's change
 * over it and sends it. Input is blocked from the question on, and the user's next change finds this one stored.
 */
export function injectOnNewest() {
  const appServer = inject(AppServerService);
  const saveOrder = inject(SaveOrder);
  return <T, R>(newest: Observable<T | undefined>, send: (stored: T) => Observable<R>): Observable<R> => {
    const sent = newest.pipe(
      take(1),
      inTime(),
      defaultIfEmpty(undefined),
      switchMap((stored) => (stored === undefined ? throwError(() => gone) : send(stored))),
    );
    return appServer.blocking(saveOrder.inTurn(saveOrder.keep(() => sent)));
  };
}

/** For a list of ticks: what the user has added to it and taken from it, laid over what it holds now. */
export const withTicks = <T>(stored: readonly T[], before: readonly T[], after: readonly T[]): T[] => [
  ...stored.filter((one) => after.includes(one) || !before.includes(one)),
  ...after.filter((one) => !before.includes(one) && !stored.includes(one)),
];
