import { afterEveryRender, DOCUMENT, inject, type Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge, Subject, take } from 'rxjs';

import { fields } from '../shared/page/tab-stops';

const rows = 'tr, li, article, [role=row], [role=listitem]';

/** What had the focus, or stood around that. */
interface Spot {
  element: HTMLElement;
  hadFocus: boolean;
  /** Which child of its parent a row was. */
  place: number;
}

const isUsable = (element: Element): element is HTMLElement =>
  element instanceof HTMLElement && element.checkVisibility() && !element.matches(':disabled');

const nameOf = (element: Element) => element.ariaLabel ?? element.textContent;

function placeOf(element: HTMLElement): number {
  if (!element.matches(rows)) return 0;
  const place = [...element.parentNode!.children].indexOf(element);
  // What a row of a table has opened below it belongs to that row.
  return element instanceof HTMLTableRowElement && element.cells.length === 1 ? place - 1 : place;
}

/**
 * When what has the focus goes away or is disabled, as a save button or a deleted row does, the browser starts again
 * at the top of the window. This hands the focus to the nearest thing around it that is still there: a whole row, since
 * that says something when it is read out, and for a row that has gone the one in its place. After a dialog, it is what
 * opened it, or the nearest thing around that. What is only moved keeps the focus.
 */
export function keepFocus(page: () => HTMLElement): void {
  const document = inject(DOCUMENT);
  /** From the inside to the outside, and from a dialog to what lies below it. */
  let spots: Spot[] = [];
  /** What the former was called: a long list makes another row of an element that has left the screen. */
  let name = '';
  /** The user has taken the focus away. What is redrawn elsewhere loses it too, and only Chromium tells of that. */
  let hasLeft = false;
  const on = (type: string) => fromEvent(document, type).pipe(takeUntilDestroyed());
  on('focusin').subscribe((event) => {
    const path = event.composedPath().filter((target) => target instanceof HTMLElement);
    const pane = path.find((element) => element.matches('.cdk-overlay-pane'));
    const entered = path
      .filter((element) => !pane || pane.contains(element))
      .map((element, index) => ({ element, hadFocus: !index, place: placeOf(element) }));
    name = nameOf(path[0]!);
    hasLeft = false;
    spots = pane ? [...entered, ...spots.filter(({ element }) => !pane.contains(element))] : entered;
  });
  // By then, the drawing that took the focus has given it back.
  on('focusout').subscribe(() => queueMicrotask(() => (hasLeft = document.activeElement === document.body)));

  afterEveryRender(() => {
    const last = spots[0]?.element;
    const { activeElement, body } = document;
    if (!last || (activeElement !== body && !activeElement?.matches(':disabled'))) return;
    if (isUsable(last)) {
      if (!hasLeft && nameOf(last) === name) last.focus({ preventScroll: true });
      return;
    }
    const heir = heirOf(spots);
    spots = [];
    lendFocus(heir ?? page());
  });
}

function heirOf(spots: Spot[]): HTMLElement | undefined {
  const at = spots.findIndex(
    ({ element, hadFocus }) => isUsable(element) && (hadFocus || element.closest('main, [role=dialog]')),
  );
  const [gone, nearest] = [spots[at - 1]!, spots[at]];
  if (!nearest || nearest.hadFocus) return nearest?.element;
  const { children, lastElementChild } = nearest.element;
  const successor = gone.element.matches(rows) && (children[gone.place] ?? lastElementChild);
  return successor && isUsable(successor) ? successor : (nearest.element.closest<HTMLElement>(rows) ?? nearest.element);
}

/** Back in a list: the row that led to the page at this path. */
export const rowTo = (page: Element, path: string) => page.querySelector<HTMLElement>(`.opens[href="${path}"]`);

/** On a page for something new: what is marked as the next to be filled in, or else the first field. */
export const startOf = (page: Element) =>
  [`[data-next] :is(${fields})`, fields]
    .flatMap((selector) => [...page.querySelectorAll<HTMLElement>(selector)])
    .find((field) => field.checkVisibility());

/**
 * Gives the focus of a page that has just been opened to what stands there, unless the user is quicker. It may take a while to
 * come, and a row loses the focus when a list moves it to its place.
 */
export function leadInto(page: HTMLElement, find: () => HTMLElement | null | undefined, injector: Injector): void {
  const { ownerDocument: document } = page;
  (find() ?? page).focus({ preventScroll: true });
  const watch = afterEveryRender(
    () => {
      const place = find();
      const { activeElement, body } = document;
      if (activeElement !== page && activeElement !== body) return activeElement === place || done.next();
      if (!place) return;
      place.focus();
      setTimeout(() => done.next(), 2000);
    },
    { injector },
  );
  const done = new Subject<void>();
  const acts = ['keydown', 'pointerdown', 'wheel'].map((act) => fromEvent(document, act, { passive: true }));
  merge(done, ...acts, fromEvent(window, 'popstate'))
    .pipe(take(1))
    .subscribe(() => watch.destroy());
}

function lendFocus(element: HTMLElement): void {
  if (element.tabIndex < 0 && !element.hasAttribute('tabindex')) {
    element.tabIndex = -1;
    element.addEventListener('blur', () => element.removeAttribute('tabindex'), { once: true });
  }
  element.focus({ preventScroll: true });
  const { top, bottom } = element.getBoundingClientRect();
  if (bottom < 0 || top > innerHeight) element.scrollIntoView({ block: 'nearest' });
}
