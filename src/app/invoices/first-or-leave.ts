import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { map } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';

/** For a record that comes as a list of one: where that is empty, the user is told and led to `address`. */
export function injectFirstOrLeave<T>(notice: string, address: string) {
  const [notices, router] = [inject(NoticeService), inject(Router)];
  return map(([first]: T[]) => {
    if (first) return first;
    void notices.show(notice);
    void router.navigateByUrl(address, { replaceUrl: true });
    return undefined;
  });
}
