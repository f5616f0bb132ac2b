import { inject } from '@angular/core';
import { type Observable, take, tap } from 'rxjs';

import { inTime } from './app-server.interceptors';
import { AppServerService } from './app-server.service';
import { SaveOrder } from './save-order';

/** What was to be changed has been deleted. */
export class Gone extends Error {
  constructor() {
    super('Somebody has deleted this.');
  }
}

/**
 * The way to change something that is stored already, where its request holds more than the change:
 * `onNewest(service.get(id), (stored) => service.save({ ...stored, name }))`. Forms do it by their `Editor`, lists that are put
 * in order by their `Ordering`.
 *
 * What the page has loaded may be older than a colleague's change, and would put back what that has replaced. So the first
 * argument asks the server, once the user's earlier changes are stored; the second gets what is stored now (of a list, what it
 * holds now) and gives the change that is laid over it, which leaves at once: what it needs, an upload or a question to the
 * user, comes before all this. Both are made again when a colleague was quicker.
 *
 * `blocks` says whether input waits for the answer; without that, the page has to show that it is being saved.
 */
export function injectOnNewest({ blocks = true } = {}) {
  const saveOrder = inject(SaveOrder);
  const appServer = blocks && inject(AppServerService);
  return <T, R>(newest: Observable<T | undefined>, send: (stored: T) => Observable<R>): Observable<R> => {
    const stored = newest.pipe(
      take(1),
      inTime(),
      tap((found) => {
        if (found === undefined) throw new Gone();
      }),
    );
    const saved = saveOrder.inTurn(stored as Observable<T>, send);
    return appServer ? appServer.blocking(saved) : saved;
  };
}
