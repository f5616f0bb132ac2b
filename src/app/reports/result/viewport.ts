import { computed, DestroyRef, ElementRef, inject, type Signal, signal } from '@angular/core';

/** What is in view along one direction, in pixels. */
export interface Extent {
  offset: number;
  room: number;
}

/** What is in view of the asking component, which scrolls. */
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
 * The places of those among `count` pieces of one `size` that are in view, and of some more on either side. They change a
 * `stride` at a time: any change has the whole table laid out and painted again, and between two the browser just scrolls.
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
    { equal: (one, other) => one.length === other.length && one[0] === other[0] },
  );
}
