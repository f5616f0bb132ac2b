import { computed, DestroyRef, ElementRef, inject, type Signal, signal } from '@angular/core';

/** The visible area in one direction, in pixels. */
export interface Extent {
  offset: number;
  room: number;
}

/** The visible area of the present component, which must be scrollable. */
export function injectViewport(): Signal<{ down: Extent; across: Extent }> {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const viewport = signal({ down: { offset: 0, room: innerHeight }, across: { offset: 0, room: innerWidth } });
  const measure = () =>
    viewport.set({
      down: { offset: host.scrollTop, room: host.clientHeight },
      across: { offset: host.scrollLeft, room: host.clientWidth },
    });
  host.addEventListener('scroll', measure, { passive: true });
  const size = new ResizeObserver(measure);
  size.observe(host);
  inject(DestroyRef).onDestroy(() => size.disconnect());
  return viewport;
}

/**
 * The indexes of those of `count` rows or columns that must be drawn: the visible ones and some more on both sides. The result
 * changes only in steps of `stride`, because each change makes the browser lay out the whole table again.
 */
export function inView(pieces: () => Extent & { count: number; size: number }, stride: number): Signal<number[]> {
  return computed(
    () => {
      const { count, size, offset, room } = pieces();
      const spare = stride >> 1;
      const fitting = Math.ceil(room / size) + stride + 2 * spare;
      const first = Math.max(0, Math.min(Math.floor(offset / size / stride) * stride - spare, count - fitting));
      return Array.from({ length: Math.min(fitting, count - first) }, (_piece, step) => first + step);
    },
    { equal: (a, b) => a.length === b.length && a[0] === b[0] },
  );
}
