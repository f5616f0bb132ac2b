import { DOCUMENT, inject } from '@angular/core';
import { type NavigationError, RedirectCommand, Router } from '@angular/router';

import { isMissingCode } from '../notices/failure-text';
import { NoticeService } from '../notices/notice.service';

/** An address that leads nowhere leaves the page as it is; where there is none yet, the console starts from the top. */
export function afterFailedNavigation({ error, url }: NavigationError): RedirectCommand | void {
  const router = inject(Router);
  const notices = inject(NoticeService);
  const { location } = inject(DOCUMENT);
  if (!isMissingCode(error)) return router.navigated ? undefined : new RedirectCommand(router.parseUrl('/'));
  if (!router.navigated) return notices.failed(error);
  // A server that answers has a newer console by now, whose files have other names: that one opens the page.
  fetch(location.origin, { method: 'HEAD', cache: 'no-store' }).then(
    () => location.assign(url),
    () => notices.failed(error),
  );
}
