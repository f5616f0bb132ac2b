import { DOCUMENT, inject, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { EMPTY, filter, fromEvent, merge, startWith, switchMap, take } from 'rxjs';

import { injectListening } from '../core/keep-current';
import { LoginService } from '../core/login.service';
import { preloadNotices } from '../core/notices/notice.service';
import { injectPageSettled } from '../core/page-settled';
import { preloadDialogs, preloadQuestion } from '../shared/dialogs/dialogs';

/**
 * Every page but the record lists needs the common controls, which take longer to load than the page itself. They are kept
 * out of the first load, and fetched in the quiet after it, the drawer's counts included, or once somebody has begun to move
 * about. Where the browser asks to save data, they come for who moves alone.
 */
export function warmUpOtherAreas(announce: () => Promise<unknown>): void {
  const document = inject(DOCUMENT);
  const settled = injectPageSettled();
  const { connection } = document.defaultView!.navigator as { connection?: { saveData: boolean } };
  const counted = connection?.saveData ? EMPTY : injectListening();
  const injector = inject(Injector);
  const login = inject(LoginService);
  const pageOpened = inject(Router).events.pipe(
    filter((event) => event instanceof NavigationEnd),
    startWith(undefined),
    switchMap(() => settled),
    takeUntilDestroyed(),
  );
  // Should it fail, the navigation that needs them deals with that.
  const load = () => {
    void import('./main.routes').catch(console.warn);
    // Most open a record next, which needs both.
    void announce().catch(console.warn);
    void import('../records/guest-status.service').then((m) => injector.get(m.GuestStatusService), console.warn);
    // Who has lost the connection can still sign out.
    preloadQuestion();
    preloadNotices();
    void login.forgetLeftInput();
    void import('./user-menu/user-menu.component').catch(console.warn);
    // A tab that is open for days still tells what others do, though the server has a newer console by then.
    void import('./notifications/notify-container.component').catch(console.warn);
    void import('../tasks/task-news.service').catch(console.warn);
    if (!connection?.saveData) pageOpened.subscribe(() => void preloadDialogs());
    if (navigator.maxTouchPoints)
      void import('../shared/page/held-titles').then(({ showHeldTitles }) => showHeldTitles(), console.warn);
  };
  merge(counted, ...['pointermove', 'click', 'keydown'].map((name) => fromEvent(document, name)))
    .pipe(
      take(1),
      switchMap(() => settled),
      takeUntilDestroyed(),
    )
    .subscribe(load);
}
