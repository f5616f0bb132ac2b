import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { map } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';

/** For a page that loads a single record as a list. If the list is empty, it shows `notice` and opens `address` instead. */
export function injectFirstOrLeave<T>(notice: string, address: string) {
  const [notices, owner, router] = [inject(NoticeService), inject(DestroyRef), inject(Router)];
  return map(([first]: T[]) => {
    // The user may have opened another page since the save began.
    if (first || owner.destroyed) return first;
    void notices.show(notice);
    void router.navigateByUrl(address, { replaceUrl: true });
    return undefined;
  });
}
