import { inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';

/** Sends a change of rates and shows a notice. The promise tells whether it was saved. */
export function injectRateChange() {
  const notices = inject(NoticeService);
  return (request: Observable<unknown>, notice: string) =>
    new Promise<boolean>((resolve) =>
      request.subscribe({
        next: () => {
          void notices.show(notice);
          resolve(true);
        },
        error: (failure: unknown) => {
          notices.failed(failure);
          resolve(false);
        },
      }),
    );
}
