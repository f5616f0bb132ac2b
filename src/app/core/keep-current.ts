// Much of what the console shows was loaded once, and is kept up to date by events. These are heard only after the first page
// is drawn, and not while the connection is lost: what happened meanwhile is told to nobody. Nor is it told that a day has
// ended, and with it what was "today". So whoever shows such a thing says here how it is asked for once more, quietly: what is
// there stays until the answer has come.

import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { defer, filter, map, merge, type Observable, startWith, switchMap, takeUntil } from 'rxjs';

import { AppServerService } from './app-server.service';
import { Clock } from './clock';
import { injectPageSettled } from './page-settled';
import { whenSeen } from './when-seen';

/** For what was loaded by a request: `keepCurrent(() => this.list.renew())`. */
export function keepCurrent(renew: () => void): void {
  const appServer = inject(AppServerService);
  const missing = appServer.listening.pipe(filter((isAgain) => isAgain || !appServer.hasAllNews));
  merge(missing, inject(Clock).newDay).pipe(switchMap(whenSeen), takeUntilDestroyed()).subscribe(renew);
}

/**
 * For what is asked for by an event. That waits a while for the connection, so only a lost one can have kept news from it, or
 * one that came when the question `hasFailed`.
 */
export function afterInterruption(renew: () => void, hasFailed = () => false): void {
  inject(AppServerService)
    .listening.pipe(
      filter((isAgain) => isAgain || hasFailed()),
      switchMap(whenSeen),
      takeUntilDestroyed(),
    )
    .subscribe(renew);
}

/**
 * For what nobody waits for, like counts: emits once the page is drawn and events are heard, so that nothing has to be asked
 * for twice, or once it is plain that there are none; then, with `true`, after each interruption and midnight.
 */
export function injectListening(): Observable<boolean> {
  const appServer = inject(AppServerService);
  const { listening } = appServer;
  const { newDay } = inject(Clock);
  const missing = defer(() => appServer.newsMissing).pipe(
    filter(Boolean),
    map(() => false),
    takeUntil(listening),
  );
  return injectPageSettled().pipe(
    switchMap(() => merge(newDay, appServer.handshake ? listening.pipe(startWith(false)) : merge(missing, listening))),
    map((isAgain, index) => Boolean(isAgain) || index > 0),
  );
}
