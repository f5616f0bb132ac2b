import { DOCUMENT, inject } from '@angular/core';
import { type NavigationError, RedirectCommand, Router } from '@angular/router';

import { isMissingCode } from '../notices/failure-text';
import { NoticeService } from '../notices/notice.service';

/** On its way when the user left the console, by a reload, a bookmark or a typed address. */
let left: number | undefined;

/** Call it once, as the console starts. */
export function noteLeaving(): void {
  const router = inject(Router);
  inject(DOCUMENT).defaultView!.addEventListener('beforeunload', () => (left = router.currentNavigation()?.id));
}

/** An address that leads nowhere leaves the page as it is; where there is none yet, the console starts from the top. */
export function afterFailedNavigation({ error, id, url }: NavigationError): RedirectCommand | void {
  // Firefox drops what is loading as soon as the user leaves: going on here would bring them back.
  if (id === left) return;
  const router = inject(Router);
  const document = inject(DOCUMENT);
  const openNewer = injectNewerConsole();
  if (!isMissingCode(error)) return router.navigated ? undefined : new RedirectCommand(router.parseUrl('/'));
  if (!router.navigated) return fillEmptyPage(document);
  // The newer one doesn't know of a password that was just accepted.
  openNewer(error, url.startsWith('/login/') ? '/login?error=The console was updated. Please sign in again.' : url);
}

/** For code that didn't come. A server that answers has a newer console, whose files have other names: that one opens the page. */
export function injectNewerConsole(): (failure: unknown, url?: string) => void {
  const [{ location }, notices] = [inject(DOCUMENT), inject(NoticeService)];
  return (failure, url = location.href) =>
    void fetch(location.origin, { method: 'HEAD', cache: 'no-store' }).then(
      () => location.assign(url),
      () => notices.failed(failure),
    );
}

/** There is nothing yet for a notice to lie over, and the notices' own code may be missing too. */
function fillEmptyPage({ body, location }: Document): void {
  body.innerHTML =
    '<p role="alert">This page can\'t be loaded. Please check your connection.</p><button>Try again</button>';
  body.style.cssText = 'padding: 20vh 1rem; text-align: center; zoom: 1.5';
  body.querySelector('button')!.onclick = () => location.reload();
}
