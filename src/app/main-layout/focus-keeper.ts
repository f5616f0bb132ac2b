import { afterEveryRender, DOCUMENT, inject, type Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge, Subject, take } from 'rxjs';

import { fields } from '../shared/page/tab-stops';

const rows = 'tr, li, article, [role=row], [role=listitem]';

/** An element that had the focus, or one of its parents. */
interface Spot {
  element: HTMLElement;
  hadFocus: boolean;
  /** The index of a row among its siblings. */
  place: number;
}

const isUsable = (element: Element): element is HTMLElement =>
  element instanceof HTMLElement && element.checkVisibility() && !element.matches(':disabled');

const nameOf = (element: Element) => element.ariaLabel ?? element.textContent;

function placeOf(element: HTMLElement): number {
  if (!element.matches(rows)) return 0;
  const place = [...element.parentNode!.children].indexOf(element);
  // A row with a single cell contains the details of the row before it, so it counts as a part of that row.
  return element instanceof HTMLTableRowElement && element.cells.length === 1 ? place - 1 : place;
}

/**
 * Keeps the focus near its place when the focused element is removed or disabled, for example a save button or a deleted row.
 * The browser itself would start again at the top of the window.
 *
 * The focus moves to the nearest remaining parent. This is a whole row if possible, because a screen reader can read it out.
 * For a deleted row, it is the row that takes its place. After a dialog, it is the element that opened the dialog, or the
 * nearest remaining one. An element that is only moved in the DOM keeps the focus.
 */
export function keepFocus(page: () => HTMLElement): void {
  const document = inject(DOCUMENT);
  /** The focused element and its parents, innermost first. For a dialog, they are followed by those of the page below it. */
  let spots: Spot[] = [];
  /**
   * The name of the focused element. Virtual scrolling can reuse the element for another row, and then it must not get the
   * focus back.
   */
  let name = '';
  /**
   * Whether the user has removed the focus, for example by a click on the background. Elements also lose the focus when they
   * are moved in the DOM, but then only Chromium sends an event.
   */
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
  // Waits until rendering has finished, because an element that was only moved has the focus again by then.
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

/** After "Back": the row that links to the page that was left. */
export const rowTo = (page: Element, path: string) => page.querySelector<HTMLElement>(`.opens[href="${path}"]`);

/** On a page for a new entry: the field that is marked with `data-next`, or else the first field. */
export const startOf = (page: Element) =>
  [`[data-next] :is(${fields})`, fields]
    .flatMap((selector) => [...page.querySelectorAll<HTMLElement>(selector)])
    .find((field) => field.checkVisibility());

/**
 * Moves the focus into a page that was just opened, unless the user acts first. It waits for the element, which may appear
 * late, and repeats it if the element loses the focus when a list reorders its rows.
 */
export function leadInto(page: HTMLElement, find: () => HTMLElement | null | undefined, injector: Injector): void {
  const { ownerDocument: document } = page;
  const first = find();
  (first ?? page).focus({ preventScroll: !first });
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
