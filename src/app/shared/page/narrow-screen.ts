import { computed, DestroyRef, DOCUMENT, ElementRef, inject, type Signal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';

import { scaled } from './text-scale';

/** Whether the window is as narrow as a phone's, or as `widest` in pixels, for the size of its text; follows its size. */
export function injectNarrowScreen(widest = 770): Signal<boolean> {
  const query = inject(DOCUMENT).defaultView!.matchMedia(`(max-width: ${widest / 16}em)`);
  return toSignal(fromEvent(query, 'change').pipe(map(() => query.matches)), { initialValue: query.matches });
}

/** Whether the component that asks has no more room than a phone would give it, however wide the window is. */
export function injectNarrowRoom(widest = 770): Signal<boolean> {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const width = signal<number | undefined>(undefined);
  const size = new ResizeObserver(() => width.set(host.offsetWidth));
  size.observe(host);
  inject(DestroyRef).onDestroy(() => size.disconnect());
  // The first picture doesn't wait for the observer, else it would jump.
  return computed(() => (width() ?? host.offsetWidth) <= scaled(widest));
}
