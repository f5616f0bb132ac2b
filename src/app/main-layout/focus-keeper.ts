import { afterEveryRender, DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

const isUsable = (element: HTMLElement) => element.checkVisibility() && !element.matches(':disabled');

/**
 * When what has the focus goes away or is disabled, as a save button or a deleted row does, the browser starts again
 * at the top of the window. This hands the focus to the nearest thing around it that is still there.
 */
export function keepFocus(page: () => HTMLElement): void {
  const document = inject(DOCUMENT);
  /** What had the focus last, then all that stood around it. */
  let around: HTMLElement[] = [];
  fromEvent(document, 'focusin')
    .pipe(takeUntilDestroyed())
    .subscribe((event) => (around = event.composedPath().filter((target) => target instanceof HTMLElement)));

  afterEveryRender(() => {
    const [last] = around;
    const { activeElement, body } = document;
    if (!last || (activeElement !== body && !activeElement?.matches(':disabled')) || isUsable(last)) return;
    const nearest = around.find((element) => isUsable(element) && element.closest('main, [role=dialog]'));
    around = [];
    lendFocus(nearest ?? page());
  });
}

function lendFocus(element: HTMLElement): void {
  if (element.tabIndex < 0 && !element.hasAttribute('tabindex')) {
    element.tabIndex = -1;
    element.addEventListener('blur', () => element.removeAttribute('tabindex'), { once: true });
  }
  element.focus({ preventScroll: true });
}
