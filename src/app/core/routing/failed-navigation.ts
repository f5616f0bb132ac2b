import { DOCUMENT, inject } from '@angular/core';
import { type NavigationError, RedirectCommand, Router } from '@angular/router';

import { isMissingCode } from '../notices/failure-text';
import { NoticeService } from '../notices/notice.service';

/** The navigation that was running when the user left the console (by a reload, a bookmark or a typed address). */
let left: number | undefined;

/** Call it once, as the console starts. */
export function noteLeaving(): void {
  const router = inject(Router);
  inject(DOCUMENT).defaultView!.addEventListener('beforeunload', () => (left = router.currentNavigation()?.id));
}

/**
 * Handles a navigation that has failed. An unknown address keeps the present page, or opens the start page if there is none.
 */
export function afterFailedNavigation({ error, id, url }: NavigationError): RedirectCommand | void {
  // Firefox cancels running requests when the user leaves the console. A new navigation here would bring them back.
  if (id === left) return;
  const router = inject(Router);
  const document = inject(DOCUMENT);
  const openNewer = injectNewerConsole();
  if (!isMissingCode(error)) return router.navigated ? undefined : new RedirectCommand(router.parseUrl('/'));
  if (!router.navigated) return fillEmptyPage(document);
  // The new version of the console doesn't know that a password was just accepted.
  openNewer(error, url.startsWith('/login/') ? '/login?error=The console was updated. Please sign in again.' : url);
}

/**
 * For a chunk that couldn't be loaded. If the server answers, the console was updated, and reloading the page gets the new
 * version.
 */
export function injectNewerConsole(): (failure: unknown, url?: string) => void {
  const [{ location }, notices] = [inject(DOCUMENT), inject(NoticeService)];
  return (failure, url = location.href) =>
    void fetch(location.origin, { method: 'HEAD', cache: 'no-store' }).then(
      () => location.assign(url),
      () => notices.failed(failure),
    );
}

/** Shows an error on the empty page, because the chunk with the notices may be missing too. */
function fillEmptyPage({ body, location }: Document): void {
  body.innerHTML =
    '<p role="alert">This page can\'t be loaded. Please check your connection.</p><button>Try again</button>';
  body.style.cssText = 'padding: 20vh 1rem; text-align: center; zoom: 1.5';
  body.querySelector('button')!.onclick = () => location.reload();
}
