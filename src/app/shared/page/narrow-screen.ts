import { computed, DestroyRef, DOCUMENT, ElementRef, inject, type Signal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';

import { scaled } from './text-scale';

/**
 * A signal: whether the window is at most `widest` pixels wide (by default a phone's width). Larger text counts as less width.
 */
export function injectNarrowScreen(widest = 770): Signal<boolean> {
  const query = inject(DOCUMENT).defaultView!.matchMedia(`(max-width: ${widest / 16}em)`);
  return toSignal(fromEvent(query, 'change').pipe(map(() => query.matches)), { initialValue: query.matches });
}

/** A signal: whether the component itself is at most `widest` pixels wide, whatever the size of the window. */
export function injectNarrowRoom(widest = 770): Signal<boolean> {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const width = signal<number | undefined>(undefined);
  const size = new ResizeObserver(() => width.set(host.offsetWidth));
  size.observe(host);
  inject(DestroyRef).onDestroy(() => size.disconnect());
  // The observer reports only after the first frame. Until then the width is measured here, so that the layout doesn't jump.
  return computed(() => (width() ?? host.offsetWidth) <= scaled(widest));
}
