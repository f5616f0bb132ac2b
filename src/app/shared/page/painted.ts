import { DestroyRef, ElementRef, inject, type Signal, signal } from '@angular/core';

/** A signal that becomes true after the component's first paint. Draw slow parts only then, so that the rest appears first. */
export function injectPainted(): Signal<boolean> {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const isPainted = signal(false);
  // The observer is called in the frame that shows the component first. A timer that starts there ends after the paint.
  const size = new ResizeObserver(() => {
    size.disconnect();
    setTimeout(() => isPainted.set(true));
  });
  size.observe(nativeElement);
  inject(DestroyRef).onDestroy(() => size.disconnect());
  return isPainted.asReadonly();
}
