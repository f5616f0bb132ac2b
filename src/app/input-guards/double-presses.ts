import { inject, Injectable } from '@angular/core';

import { AppServerService } from '../core/requests/app-server.service';
import { LostAnswers } from '../core/requests/lost-answers';
import { drop, listen } from './listen';

/** In milliseconds: the second half of a double click, double tap or double Enter follows within this time. */
const doubleTime = 500;
/** In pixels: the two taps of a double tap may be this far apart. */
const tapDistance = 24;

/** A press of the mouse button, a finger, Enter or the space bar. */
interface Press {
  isKey: boolean;
  /** The element under the pointer, or the element that had the focus. */
  target: Element | null;
  /** The button that the browser clicked because of this press. For Enter in a field, it is the form's submit button. */
  button: Element | null;
  x: number;
  y: number;
  time: number;
  /** The number of running requests before this press. */
  requests: number;
  hasSent: boolean;
}

/** The element that reacts to a click. A click on a label's text counts as a click on its checkbox. */
function pressable(target: EventTarget | null): Element | null {
  if (!(target instanceof Element)) return null;
  const found = target.closest('button, a, label, [role=button]');
  return (found as Partial<HTMLLabelElement> | null)?.control ?? found ?? target;
}

const pressableAt = (x: number, y: number) => pressable(document.elementFromPoint(x, y));

/** Users may press these twice on purpose, to switch them on and off again. */
const isSwitch = (target: Element | null) => Boolean(target?.matches('input, [role=switch]'));

/** Enter in a search field only moves the focus, to the first row that was found. A second Enter is then meant for that row. */
function hasOnlyMovedFocus({ isKey, target, hasSent }: Press, now: Element | null): boolean {
  const layerOf = (element: Element | null) => element?.closest('.cdk-overlay-pane');
  return (
    isKey && !hasSent && Boolean(target?.isConnected && target.matches('input')) && layerOf(target) === layerOf(now)
  );
}

/** Drops double clicks and the like, and corrects clicks on something that has just moved. */
@Injectable({ providedIn: 'root' })
export class DoublePresses {
  readonly #appServer = inject(AppServerService);
  readonly #lostAnswers = inject(LostAnswers);
  #last: Press | undefined;
  /** Buttons whose requests are still running. */
  readonly #busy = new Set<Element | null>();
  /** Where the user pressed the mouse button or touched the screen. */
  #down: { target: Element | null; x: number; y: number; isFinger: boolean } | undefined;
  /** The time when a letter was typed, unless another key was pressed after it. */
  #letterTime = -Infinity;

  constructor() {
    listen('pointerdown', ({ target, clientX: x, clientY: y, pointerType }) => {
      this.#down = { target: pressable(target), x, y, isFinger: pointerType === 'touch' };
    });
    // The second press would move the focus or select text.
    listen('mousedown', (event) => this.#isSecondHalf(event) && drop(event));
    listen('click', (event) => this.#click(event));
    listen('keydown', (event) => this.#key(event));
    // After typing, the form may be sent again with the new text. The event `input` also covers pasted and dictated text.
    listen('input', ({ target }) => {
      this.#busy.clear();
      if (!(target as Element).matches('[type=checkbox], [type=radio]')) this.#last = undefined;
    });
  }

  #click(event: MouseEvent): void {
    // A click that the console's own code has triggered.
    if (!event.isTrusted && !event.detail) return;
    const button = pressable(event.target);
    if (event.detail) {
      const moved = this.#movedAway(event);
      if (moved || this.#isSecondHalf(event)) drop(event);
      if (moved) return moved.click();
      if (event.defaultPrevented) return;
      this.#begin(event, button);
    } else if (this.#last && this.#isBehind(this.#last, button)) return drop(event);
    this.#noteRequests();
    if (this.#busy.has(button)) return drop(event);
    if (this.#last) this.#last.button = button;
    setTimeout(() => this.#noteRequests());
  }

  #key(event: KeyboardEvent): void {
    // `EarlyKeys` replays kept keys. These events aren't a user's presses.
    if (!event.isTrusted) return;
    // Browsers that fill in a form automatically send key events without `key`.
    const { key = '', timeStamp } = event as Partial<KeyboardEvent> & Event;
    const target = document.activeElement;
    const isClick =
      key === ' ' && Boolean(target?.matches('button:not([role^=menuitem]), [type=checkbox], [type=radio]'));
    if (isClick && timeStamp - this.#letterTime < doubleTime) return drop(event);
    this.#letterTime = key.length === 1 && key !== ' ' ? timeStamp : -Infinity;
    if (key !== 'Enter' && !isClick) this.#last = undefined;
    else if (this.#isSecondHalf(event)) drop(event);
    else this.#begin(event, target);
  }

  #begin(event: MouseEvent | KeyboardEvent, target: Element | null): void {
    const { clientX: x = 0, clientY: y = 0 } = event as Partial<MouseEvent>;
    const [isKey, time, requests] = [event instanceof KeyboardEvent, event.timeStamp, this.#requests];
    const press: Press = { isKey, target, button: target, x, y, time, requests, hasSent: false };
    this.#last = press;
    setTimeout(() => this.#noteRequests());
    // On a slow device, users see the effect of a press late. So the time starts after the next painted frame.
    requestAnimationFrame(() => setTimeout(() => (press.time = performance.now())));
  }

  /** Whether this press repeats the last one, after the last one already had an effect. */
  #isSecondHalf(event: MouseEvent | KeyboardEvent): boolean {
    this.#noteRequests();
    const last = this.#last;
    const isKey = event instanceof KeyboardEvent;
    if (!last || last.isKey !== isKey) return false;
    // `timeStamp` is the time of the press. On a slow page, the event arrives later.
    const isSoon = event.timeStamp - last.time < doubleTime;
    // Browsers count the clicks of a mouse, but not taps.
    const isRepeated =
      event instanceof KeyboardEvent
        ? event.repeat || isSoon
        : event.detail > 1 ||
          (isSoon && this.#down?.isFinger && Math.hypot(event.clientX - last.x, event.clientY - last.y) < tapDistance);
    if (!isRepeated) return false;
    const now = isKey ? document.activeElement : pressableAt(last.x, last.y);
    if (now !== last.target) return !hasOnlyMovedFocus(last, now);
    const isSame = isKey || pressable(event.target) === last.target;
    return isSame && (last.hasSent || Boolean(last.target?.matches(':is(button, [role=button])[aria-expanded]')));
  }

  /** The number of running requests that block the page or must not be sent twice. */
  get #requests(): number {
    return this.#appServer.submitCount + this.#lostAnswers.underway;
  }

  /** Called after each press, and again before the next one: on a slow page, that may come before the timer. */
  #noteRequests(): void {
    const last = this.#last;
    const isNew = last && performance.now() - last.time < doubleTime;
    if (isNew && this.#requests > last.requests && !isSwitch(last.button)) {
      last.hasSent = true;
      this.#busy.add(last.button);
    }
    if (!this.#requests) this.#busy.clear();
  }

  /** Whether Enter has moved the focus out of its form. The browser then clicks the button that has the focus now. */
  #isBehind({ isKey, target, time }: Press, button: Element | null): boolean {
    const [from, to] = [target, button].map((element) => (element as Partial<HTMLButtonElement> | null)?.form);
    return isKey && target !== button && !(from && from === to) && performance.now() - time < doubleTime;
  }

  /**
   * The button that was under the pointer when the user pressed it, if the page has moved it since, e.g. because data arrived.
   */
  #movedAway({ clientX, clientY }: MouseEvent): HTMLElement | undefined {
    const { target, x, y } = this.#down ?? {};
    if (!(target instanceof HTMLElement) || Math.hypot(clientX - x!, clientY - y!) > tapDistance) return undefined;
    const { left, top, width, height } = target.getBoundingClientRect();
    const isInSight = pressableAt(left + width / 2, top + height / 2) === target;
    return isInSight && pressableAt(x!, y!) !== target ? target : undefined;
  }
}
