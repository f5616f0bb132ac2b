import { inject, Injectable } from '@angular/core';

import { AppServerService } from '../core/app-server.service';
import { Unanswered } from '../core/unanswered';
import { drop, listen } from './listen';

/** In milliseconds: the second half of a double click, double tap or double Enter follows within this time. */
const doubleTime = 500;
/** In pixels: fingers don't hit the same spot twice. */
const tapDistance = 24;

/** A press of the mouse button, a finger, Enter or the space bar. */
interface Press {
  isKey: boolean;
  /** What was under the pointer, or had the focus. */
  target: Element | null;
  /** What the browser has clicked for it: for an Enter in a field, the button of the form. */
  button: Element | null;
  x: number;
  y: number;
  time: number;
  /** How many requests were under way before it. */
  requests: number;
  hasSent: boolean;
}

/** A click on the words beside a tick is one on the tick. */
function pressable(target: EventTarget | null): Element | null {
  if (!(target instanceof Element)) return null;
  const found = target.closest('button, a, label, [role=button]');
  return (found as Partial<HTMLLabelElement> | null)?.control ?? found ?? target;
}

const pressableAt = (x: number, y: number) => pressable(document.elementFromPoint(x, y));

/** People press these twice on purpose: on, and off again. */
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
  readonly #unanswered = inject(Unanswered);
  #last: Press | undefined;
  /** The buttons whose requests have no answer yet. */
  readonly #busy = new Set<Element | null>();
  /** Where the mouse button or the finger went down. */
  #down: { target: Element | null; x: number; y: number; isFinger: boolean } | undefined;
  /** When a letter was typed, unless another key has followed. */
  #letterTime = -Infinity;

  constructor() {
    listen('pointerdown', ({ target, clientX: x, clientY: y, pointerType }) => {
      this.#down = { target: pressable(target), x, y, isFinger: pointerType === 'touch' };
    });
    // The second one would move the focus, or select text.
    listen('mousedown', (event) => this.#isSecondHalf(event) && drop(event));
    listen('click', (event) => this.#click(event));
    listen('keydown', (event) => this.#key(event));
    // What is typed while its form is being sent is to be sent, too. Text can also be pasted or dictated, without a key.
    listen('input', ({ target }) => {
      this.#busy.clear();
      if (!(target as Element).matches('[type=checkbox], [type=radio]')) this.#last = undefined;
    });
  }

  #click(event: MouseEvent): void {
    // A click by the console's own code.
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
    // Replayed by `EarlyKeys`.
    if (!event.isTrusted) return;
    // A browser that fills in a form tells of keys without a name.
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
    // On a slow device, people see late what they have pressed: the time runs from the next painted frame.
    requestAnimationFrame(() => setTimeout(() => (press.time = performance.now())));
  }

  /** Whether this repeats the last press, and that has done something already. */
  #isSecondHalf(event: MouseEvent | KeyboardEvent): boolean {
    this.#noteRequests();
    const last = this.#last;
    const isKey = event instanceof KeyboardEvent;
    if (!last || last.isKey !== isKey) return false;
    // A slow page gets its events late: what counts is when they were made.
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

  /** How many requests are under way that the user waits for, or that must not be sent twice. */
  get #requests(): number {
    return this.#appServer.submitCount + this.#unanswered.underway;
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

  /** Whether Enter has moved the focus: the browser then clicks the button that has it now. */
  #isBehind({ isKey, target, time }: Press, button: Element | null): boolean {
    const [from, to] = [target, button].map((element) => (element as Partial<HTMLButtonElement> | null)?.form);
    return isKey && target !== button && !(from && from === to) && performance.now() - time < doubleTime;
  }

  /** The button under the pointer when it went down, if the page has moved it since: late data, or a message at a field. */
  #movedAway({ clientX, clientY }: MouseEvent): HTMLElement | undefined {
    const { target, x, y } = this.#down ?? {};
    if (!(target instanceof HTMLElement) || Math.hypot(clientX - x!, clientY - y!) > tapDistance) return undefined;
    const { left, top, width, height } = target.getBoundingClientRect();
    const isInSight = pressableAt(left + width / 2, top + height / 2) === target;
    return isInSight && pressableAt(x!, y!) !== target ? target : undefined;
  }
}
