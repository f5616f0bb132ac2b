import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { type Observable, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';

/**
 * For a page that edits a single record. If the server doesn't have the record, the returned operator shows `notice` and opens
 * `address` instead of the page.
 *
 * The record is loaded again before each save. If the user has opened another page by then, they stay there.
 */
export function injectLeaveIfMissing(notice: string, address: string) {
  const [notices, page, router] = [inject(NoticeService), inject(DestroyRef), inject(Router)];
  return <T>(request: Observable<T | undefined>): Observable<T | undefined> =>
    request.pipe(
      tap((record) => {
        if (record || page.destroyed) return;
        if (notice) void notices.show(notice);
        void router.navigateByUrl(address, { replaceUrl: true });
      }),
    );
}
