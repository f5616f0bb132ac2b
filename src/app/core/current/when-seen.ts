import { filter, fromEvent, type Observable, startWith, take } from 'rxjs';

/** Emits once: now, or when somebody looks at this tab again. What only keeps a page up to date asks the server after it. */
export const whenSeen = (): Observable<unknown> =>
  fromEvent(document, 'visibilitychange').pipe(
    startWith(undefined),
    filter(() => !document.hidden),
    take(1),
  );
