/*
 * A mouse press on the background starts a drag. Its pointer listeners sit on the window, so the
 * drag goes on outside the element, and share one abort signal, which a release, a cancelled
 * pointer or the directive's destruction triggers.
 */
import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';

/**
 * Scrolls an element sideways when the user drags its background with the mouse, as touch screens do. Its controls work as
 * usual.
 */
@Directive({ selector: '[appDragScroll]', host: { '(pointerdown)': 'grab($event)' } })
export class DragScrollDirective {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  #drag: AbortController | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.#drag?.abort());
  }

  protected grab({ pointerType, button, target, clientX, offsetX, offsetY }: PointerEvent): void {
    const under = target as HTMLElement;
    // An offset beyond the client size means the press hit a scrollbar, which has to keep its own
    // dragging. Inline elements report a client width of 0 and are left out.
    const isOnBar = under.clientWidth > 0 && (offsetX > under.clientWidth || offsetY > under.clientHeight);
    if (pointerType !== 'mouse' || button || isOnBar || under.closest('a, button, input, textarea, [noDrag]')) return;
    const element = this.#element;
    // Fixed for the whole drag: scrolled to 200 and pressed at 300 gives 500, so a pointer at 260
    // scrolls to 240.
    const from = element.scrollLeft + clientX;
    const { signal } = (this.#drag = new AbortController());
    const pull = (moved: PointerEvent) => {
      if (Math.abs(moved.clientX - clientX) > 4) element.classList.add('dragged');
      element.scrollLeft = from - moved.clientX;
    };
    const release = () => {
      element.classList.remove('dragged');
      this.#drag?.abort();
    };
    addEventListener('pointermove', pull, { signal });
    addEventListener('pointerup', release, { signal });
    addEventListener('pointercancel', release, { signal });
  }
}
