// Much of what the console shows was loaded once, and is kept up to date by events. These are heard only after the first page
// is drawn, and not while the connection is lost: what happened meanwhile is told to nobody. So whoever shows such a thing
// says here how it is asked for once more, quietly: what is there stays until the answer has come.

import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { defer, filter, type Observable, startWith, switchMap } from 'rxjs';

import { AppServerService } from './app-server.service';
import { injectPageSettled } from './page-settled';
import { whenSeen } from './when-seen';

/** For what was loaded by a request: `keepCurrent(() => this.list.renew())`. */
export function keepCurrent(renew: () => void): void {
  inject(AppServerService).listening.pipe(switchMap(whenSeen), takeUntilDestroyed()).subscribe(renew);
}

/** For what is asked for by an event. That waits for the connection, so only a lost one can have kept news from it. */
export function afterInterruption(renew: () => void): void {
  inject(AppServerService).listening.pipe(filter(Boolean), switchMap(whenSeen), takeUntilDestroyed()).subscribe(renew);
}

/**
 * For what nobody waits for, like counts: emits once the page is drawn and events are heard, so that nothing has to be asked
 * for twice; then, with `true`, after each interruption.
 */
export function injectListening(): Observable<boolean> {
  const appServer = inject(AppServerService);
  const listening = defer(() =>
    appServer.handshake ? appServer.listening.pipe(startWith(false)) : appServer.listening,
  );
  return injectPageSettled().pipe(switchMap(() => listening));
}
