import { DestroyRef, ElementRef, inject, type Signal, signal } from '@angular/core';

/** True once the component has been painted for the first time. What is drawn only then holds up nothing above it. */
export function injectPainted(): Signal<boolean> {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const isPainted = signal(false);
  // The observer tells within the frame that shows the component, and a task that is set there runs when that frame is painted.
  const size = new ResizeObserver(() => {
    size.disconnect();
    setTimeout(() => isPainted.set(true));
  });
  size.observe(nativeElement);
  inject(DestroyRef).onDestroy(() => size.disconnect());
  return isPainted.asReadonly();
}
