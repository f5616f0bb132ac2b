import { DOCUMENT, inject, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { EMPTY, filter, fromEvent, merge, startWith, switchMap, take } from 'rxjs';

import { injectPageSettled } from '../core/current/page-settled';
import { preloadNotices } from '../core/notices/notice.service';
import { injectListening } from '../core/requests/keep-current';
import { LoginService } from '../core/session/login.service';
import { preloadDialogs, preloadQuestion } from '../shared/dialogs/dialogs';

/**
 * Preloads code for the other areas. All pages except the record lists need the common controls, which take longer to load than
 * the pages themselves. They are not part of the first load, but are loaded when the first page and the counts in the
 * navigation are complete, or when the user starts to move. If the browser is set to save data, only the second applies.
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
  // Errors are ignored here, because the code is loaded again when it is needed.
  const load = () => {
    void import('./main.routes').catch(console.warn);
    // Most users open a record next, which needs this code.
    void announce().catch(console.warn);
    void import('../records/guest-status.service').then((m) => injector.get(m.GuestStatusService), console.warn);
    // Preloads the dialogs that are needed without a connection, so that the user can still sign out.
    preloadQuestion();
    preloadNotices();
    void login.deleteOldDrafts();
    void import('./user-menu/user-menu.component').catch(console.warn);
    // These files must be loaded early. If a tab stays open for days, the server may have a newer version by then, and no
    // longer these files.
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
