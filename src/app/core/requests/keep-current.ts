// Loaded data is kept up to date by events. But events are missed before the first page is drawn, and while the connection is
// lost. No event is sent at midnight either, when "today" changes. After such a gap, the data is stale and has to be loaded
// again. These functions tell when. The old data stays visible until the new data has arrived.

import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { defer, filter, map, merge, type Observable, startWith, switchMap, takeUntil } from 'rxjs';

import { Clock } from '../current/clock';
import { injectPageSettled } from '../current/page-settled';
import { whenSeen } from '../current/when-seen';
import { AppServerService } from './app-server.service';

/** For data that was loaded by a request: `keepCurrent(() => this.list.renew())`. */
export function keepCurrent(renew: () => void): void {
  const appServer = inject(AppServerService);
  const missing = appServer.listening.pipe(filter((isAgain) => isAgain || !appServer.hasAllNews));
  merge(missing, inject(Clock).newDay).pipe(switchMap(whenSeen), takeUntilDestroyed()).subscribe(renew);
}

/**
 * For data that was loaded by an event. Such a request waits for the connection, so nothing is missed at the start. The data is
 * loaded again only after an interruption, or if the first request `hasFailed`.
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
 * For data that can wait, such as badge counts. It emits when the page is drawn and events can be received (or when it is clear
 * that there is no connection). It emits `true` after each interruption and at midnight.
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
