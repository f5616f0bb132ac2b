import { DOCUMENT, inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';

/** Whether the window is as narrow as a phone's, or as `widest` in pixels; follows its size. */
export function injectNarrowScreen(widest = 770): Signal<boolean> {
  const query = inject(DOCUMENT).defaultView!.matchMedia(`(max-width: ${widest}px)`);
  return toSignal(fromEvent(query, 'change').pipe(map(() => query.matches)), { initialValue: query.matches });
}
