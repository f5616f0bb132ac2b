import { inject } from '@angular/core';
import type { Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';

/** Shows how a change ends whose stream gives its notice. */
export function injectTold(): (change: Observable<string>) => void {
  const notices = inject(NoticeService);
  return (change) =>
    change.subscribe({
      next: (notice) => void notices.show(notice),
      error: (failure: unknown) => notices.failed(failure),
    });
}
