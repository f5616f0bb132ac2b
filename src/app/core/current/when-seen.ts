import { filter, fromEvent, type Observable, startWith, take } from 'rxjs';

/** Emits once: now, or when somebody looks at this tab again. Requests that only keep a page up to date wait for it. */
export const whenSeen = (): Observable<unknown> =>
  fromEvent(document, 'visibilitychange').pipe(
    startWith(undefined),
    filter(() => !document.hidden),
    take(1),
  );
