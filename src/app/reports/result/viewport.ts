import { DestroyRef, ElementRef, inject, type Signal, signal } from '@angular/core';

export interface Viewport {
  top: number;
  left: number;
  width: number;
  height: number;
}

/** What is in view of the asking component, which scrolls; in pixels. */
export function injectViewport(): Signal<Viewport> {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const viewport = signal({ top: 0, left: 0, width: innerWidth, height: innerHeight });
  const measure = () => viewport.update((before) => ({ ...before, top: host.scrollTop, left: host.scrollLeft }));
  const resize = () =>
    viewport.set({ top: host.scrollTop, left: host.scrollLeft, width: innerWidth, height: innerHeight });
  host.addEventListener('scroll', measure, { passive: true });
  const size = new ResizeObserver(resize);
  size.observe(host);
  inject(DestroyRef).onDestroy(() => size.disconnect());
  return viewport;
}

/** The places of those among `count` pieces of one size that are in view, and of some more on either side. */
export function inView(count: number, size: number, offset: number, room: number, spare: number): number[] {
  const fitting = Math.ceil(room / size) + 2 * spare;
  const first = Math.max(0, Math.min(Math.floor(offset / size) - spare, count - fitting));
  return Array.from({ length: Math.min(fitting, count - first) }, (_piece, step) => first + step);
}
