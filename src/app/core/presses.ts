import { DOCUMENT, inject, Injectable } from '@angular/core';
import { defer, finalize, type Observable, tap } from 'rxjs';

import { readPressedButton } from './pressed';

/** In milliseconds: a press that follows sooner is the second half of a double one, and a letter belongs to the same word. */
export const pause = 500;
/** In pixels: as far apart are two taps of a double one. */
const reach = 24;
/** In pixels: a hand that clicks moves the mouse no further. */
const tremor = 4;

/** Of a key, a finger or the mouse. */
interface Press {
  key: string;
  x: number;
  y: number;
  /** What was under the pointer, or had the focus. */
  place: Element | null;
  /** The button that it clicked: for an Enter in a field, the one that sends the form. */
  button?: Element;
  /** When it was made, or the last thing that it has caused was there. */
  at: number;
  /** It has changed or opened something; false once a part of that has failed. */
  hasActed?: boolean;
}

/** A press on the words beside a tick is one on the tick. */
const pressable = (target: EventTarget | null): Element | null => {
  if (!(target instanceof Element)) return null;
  const place = target.closest('button, a, label, [role=button]');
  return (place as Partial<HTMLLabelElement> | null)?.control ?? place ?? target;
};

/** What the browser clicks for a blank. In a menu, letters lead to the entry that it is meant for. */
const byBlank = 'button:not([role^=menuitem]), [type=checkbox], [type=radio]';

/** What a button opens in its place is there at once. */
const opens = (place: Element | null) => place?.matches(':is(button, [role=button])[aria-expanded=false]') || undefined;

/**
 * A press belongs to what was seen when it was made, by finger, mouse and key alike. It is seen
 * 1. here: dropped where it is the second half of a double press and the first half has sent, opened or moved something, or
 *    where its button is busy until the answer to a former press has come. Any other button is meant, however soon;
 * 2. by the cover, which drops it while "Please wait" can be read (`notices/submit-block.component.ts`);
 * 3. by `shared/typing`, which keeps the keys that follow for the dialog or page that the press opens;
 * 4. by the control that it was made on.
 */
@Injectable({ providedIn: 'root' })
export class Presses {
  readonly #document = inject(DOCUMENT);
  #last: Press | undefined;
  /** The press that the running code belongs to. */
  #cause: Press | undefined;
  #end: ReturnType<typeof setTimeout> | undefined;
  /** For each thing that is on its way, the press that has caused it. */
  readonly #busy = new Map<object, Press>();
  /** The last press has not clicked anything yet. */
  #isBegun = false;
  #isDropped = false;
  /** When a letter was typed, unless another key has followed. */
  #letterAt = -Infinity;
  /** The last press was a finger's: for that, a field that gets the focus brings up the keyboard. */
  isByFinger = false;
  /** Where the finger or the mouse button went down. */
  #down: { x: number; y: number; place: Element | null } | undefined;

  constructor() {
    readPressedButton(() => this.#cause?.button);
    const listen = <K extends keyof DocumentEventMap>(type: K, listener: (event: DocumentEventMap[K]) => void) =>
      this.#document.addEventListener(type, listener, { capture: true });
    listen('pointerdown', ({ pointerType, target, clientX: x, clientY: y }) => {
      this.isByFinger = pointerType === 'touch';
      this.#down = { x, y, place: pressable(target) };
    });
    listen('mousedown', (event) => this.#begin(event));
    listen('keydown', (event) => this.#type(event));
    // A tick belongs to its click.
    const isTick = (target: EventTarget | null) =>
      target instanceof Element && target.matches('[type=checkbox], [type=radio]');
    listen('input', ({ target }) => isTick(target) || this.#enter(target as Element));
    listen('click', (event) => this.#click(event));
  }

  /**
   * Keeps the button whose press has led here busy until what this gives is called: with true when something has been changed
   * or opened, which nobody wants twice, with false when it has failed, which nobody repeats by mistake.
   */
  hold(): (hasActed?: boolean) => void {
    const press = this.#cause;
    if (!press) return () => undefined;
    const thing = {};
    this.#busy.set(thing, press);
    return (hasActed) => {
      this.#busy.delete(thing);
      press.at = performance.now();
      if (press.hasActed !== false) press.hasActed = hasActed ?? press.hasActed;
    };
  }

  /** The same until the request has its answer. */
  during<T>(request: Observable<T>, isChange = false): Observable<T> {
    return defer(() => {
      const end = this.hold();
      let hasActed: boolean | undefined = false;
      return request.pipe(
        tap(() => (hasActed = isChange || undefined)),
        finalize(() => end(hasActed)),
      );
    });
  }

  /** For what has to wait: what runs after a call of this still belongs to the press that has led here. */
  resumed(): () => void {
    const press = this.#cause;
    return () => this.#lead(press);
  }

  #type(event: KeyboardEvent): void {
    // A browser that fills in a form tells of keys without a name.
    const { key = '', repeat = false } = event as Partial<KeyboardEvent>;
    this.isByFinger = false;
    this.#down = undefined;
    const place = this.#document.activeElement;
    // A blank between two words of who is still typing presses nothing.
    if (key === ' ' && place?.matches(byBlank) && event.timeStamp - this.#letterAt < pause) return drop(event);
    this.#letterAt = key.length === 1 && key !== ' ' ? event.timeStamp : -Infinity;
    if (key === 'Enter' || (key === ' ' && place?.matches('button, a'))) this.#begin(event, key, place, repeat);
    else this.#forget();
  }

  /** The next press is no second half: something else was done before it. */
  #forget(): void {
    this.#last = this.#cause = undefined;
    this.#isBegun = false;
  }

  /** What is entered while its form is being sent is to be sent, too. */
  #enter(field: Element): void {
    this.#forget();
    const form = field.closest('form');
    for (const [thing, { button, place }] of this.#busy) if (form?.contains(button ?? place)) this.#busy.delete(thing);
  }

  /** On a touch screen, this event too comes only with a tap. */
  #begin(event: MouseEvent | KeyboardEvent, key = '', place = pressable(event.target), isHeld = false): void {
    const last = this.#last;
    const now = event.timeStamp;
    const { clientX: x = 0, clientY: y = 0 } = event as Partial<MouseEvent>;
    const isSame = place === last?.place;
    // Browsers count clicks, but not taps: these are known by their place, as fingers don't hit the same spot twice.
    const isNear = (press: Press) => Boolean(key || this.isByFinger) && Math.hypot(x - press.x, y - press.y) < reach;
    const isDropped =
      last?.key === key &&
      // A slow device hands a press on late: what counts is when it was made.
      (isHeld || event.detail > 1 || (event.timeStamp - last.at < pause && (isSame || isNear(last)))) &&
      (isSame ? last.hasActed || [...this.#busy.values()].includes(last) : this.#hasGivenWay(last, place));
    [this.#isBegun, this.#isDropped] = [true, isDropped];
    if (isDropped) {
      last.at = now;
      // It would take the focus too, or mark the text of what has opened.
      drop(event);
    } else {
      this.#last = { key, x, y, place, at: now, hasActed: opens(place) };
      this.#lead(key ? this.#last : undefined);
    }
  }

  /** Whether it has moved its place away, or something over it. */
  #hasGivenWay({ key, x, y, place, hasActed }: Press, next: Element | null): boolean {
    if (!key) return !this.#shows(place, x, y);
    const layerOf = (element: Element | null) => element?.closest('.cdk-overlay-pane') ?? null;
    return hasActed || !place?.isConnected || layerOf(place) !== layerOf(next);
  }

  #shows(place: Element | null, x: number, y: number): boolean {
    return pressable(this.#document.elementFromPoint(x, y)) === place;
  }

  /**
   * What the click is for. The page may have moved since the button went down: late data came, or a field that was left got
   * a message. Browsers then click what surrounds both places, or what is under the finger by now.
   */
  #meant({ target, clientX, clientY }: MouseEvent): Element {
    const under = pressable(target)!;
    const { x, y, place } = this.#down ?? {};
    const isStill = Math.hypot(clientX - x!, clientY - y!) <= (this.isByFinger ? reach : tremor);
    if (!this.#isBegun || !isStill || !place || this.#shows(place, x!, y!)) return under;
    const { left, top, width, height } = place.getBoundingClientRect();
    // What is covered by now takes no click.
    return place instanceof HTMLElement && this.#shows(place, left + width / 2, top + height / 2) ? place : under;
  }

  #click(click: MouseEvent): void {
    // What the console clicks itself is meant.
    if (!click.isTrusted && !click.detail) return;
    const button = this.#meant(click);
    if (!this.#isBegun) this.#begin(click);
    else if (this.#last && hasStrayed(this.#last, button)) return drop(click);
    this.#isBegun = false;
    const last = this.#last;
    // Of an Enter in a field, only another one in the same field is the same press again.
    const isSame = (press: Press) =>
      press.button === button && (!last?.key || [press.place, button].includes(last.place));
    if (this.#isDropped || [...this.#busy.values()].some(isSame)) return drop(click);
    if (last) last.button = button;
    this.#lead(this.#last);
    if (button === pressable(click.target)) return;
    drop(click);
    (button as HTMLElement).click();
  }

  /** Until the task has ended, with all that is only waiting for a promise that is kept already. */
  #lead(press: Press | undefined): void {
    this.#cause = press;
    clearTimeout(this.#end);
    this.#end = setTimeout(() => (this.#cause = undefined));
  }
}

/** What has taken a key may hand the focus on, and the browser clicks what has it by then. */
function hasStrayed({ key, place, at }: Press, button: Element): boolean {
  const [from, to] = [place, button].map((one) => (one as Partial<HTMLButtonElement> | null)?.form);
  return Boolean(key) && place !== button && !(from && from === to) && performance.now() - at < pause;
}

function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
