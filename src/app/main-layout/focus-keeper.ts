import { afterEveryRender, DOCUMENT, inject, type Injector } from '@angular/core';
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

/**
 * Back in a list, the row that led to the page at this path has the focus again, unless the user is quicker. It may
 * take a while to come, and loses the focus when a list moves it to its place.
 */
export function returnToRow(page: HTMLElement, path: string, injector: Injector): void {
  const watch = afterEveryRender(
    () => {
      const row = page.querySelector<HTMLElement>(`.opens[href="${path}"]`);
      const { activeElement, body } = page.ownerDocument;
      if (activeElement === page || activeElement === body) row?.focus();
      else if (activeElement !== row) watch.destroy();
    },
    { injector },
  );
  setTimeout(() => watch.destroy(), 2000);
}

function lendFocus(element: HTMLElement): void {
  if (element.tabIndex < 0 && !element.hasAttribute('tabindex')) {
    element.tabIndex = -1;
    element.addEventListener('blur', () => element.removeAttribute('tabindex'), { once: true });
  }
  element.focus({ preventScroll: true });
}
