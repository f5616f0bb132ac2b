import { map, type Observable } from 'rxjs';

import { injectLeaveIfMissing } from '../shared/forms/leave-if-missing';

/** For a page that loads a single record as a list. If the list is empty, it shows `notice` and opens `address` instead. */
export function injectFirstOrLeave<T>(notice: string, address: string) {
  const leaveIfMissing = injectLeaveIfMissing(notice, address);
  return (request: Observable<T[]>): Observable<T | undefined> =>
    request.pipe(
      map(([first]) => first),
      leaveIfMissing,
    );
}
