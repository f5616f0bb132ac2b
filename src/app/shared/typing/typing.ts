import { afterNextRender, ApplicationRef, DestroyRef, DOCUMENT, inject, Injectable, Injector } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';

import { Presses } from '../../core/presses';
import { play } from './played-keys';
import { fields } from './stops';

/** These have the focus only in place of fields that are still on their way. */
const toCome = 'app-fields-to-come, app-rich-text';

/** These write nothing, and what follows them may be for another field. */
const steps = ['Tab', 'Enter', 'ArrowUp', 'ArrowDown'];

/** In milliseconds: keys wait no longer. */
const patience = 3000;

/**
 * What is typed gets to where it was meant to go. While a dialog, a page or a field is known to be on its way, an unseen text
 * field has the focus, with the next key at the latest: the browser writes there as anywhere, and what comes gets the text.
 */
@Injectable({ providedIn: 'root' })
export class Typing {
  readonly #app = inject(ApplicationRef);
  readonly #document = inject(DOCUMENT);
  readonly #injector = inject(Injector);
  readonly #presses = inject(Presses);
  readonly #router = inject(Router);
  /** When the last key was pressed; an Escape or a pointer ends what was typed. */
  typedAt = -Infinity;
  readonly #unseen = this.#document.createElement('textarea');
  /** What has been typed before the text in the unseen field: such texts, and the steps between them. */
  #typed: (KeyboardEvent | string)[] = [];
  /** A letter whose key is down and that isn't written yet: in Firefox, what comes may take the focus in between. */
  #letter = '';
  /** An accent that waits for its letter. */
  #accent = '';
  /** What had the focus before the unseen field. */
  #home: Element | null = null;
  #end: ReturnType<typeof setTimeout> | undefined;
  #hasKeys = false;
  /** The next key is for what has the focus. Without one, what has been typed still gets to what comes. */
  #isOver = false;
  /** The dialogs that are on their way. */
  readonly #opening = new Set<object>();
  /** The number of a page that nobody waits for any longer. */
  #leftPage: number | undefined;

  constructor() {
    Object.assign(this.#unseen, { ariaLabel: 'Loading', tabIndex: -1 });
    Object.assign(this.#unseen.style, { position: 'fixed', top: 0, opacity: 0, pointerEvents: 'none' });
    // For the rest of the console, the focus stays where it was.
    this.#unseen.addEventListener('focusin', (event) => event.stopPropagation());
    this.#unseen.addEventListener('input', () => (this.#letter = ''));
    this.#unseen.addEventListener(
      'compositionupdate',
      ({ data }) => (this.#accent = /^[´`^~¨"'°¸]$/.test(data) ? data : ''),
    );
    const window = this.#document.defaultView!;
    const ended = new AbortController();
    inject(DestroyRef).onDestroy(() => ended.abort());
    const { signal } = ended;
    const first = { capture: true, signal };
    window.addEventListener('keydown', (press) => this.#read(press), first);
    for (const act of ['pointerdown', 'popstate']) window.addEventListener(act, () => this.#giveUp(), first);
    window.addEventListener('keyup', () => (this.#letter = ''), first);
    // The field may first select what it holds.
    window.addEventListener('focusin', () => queueMicrotask(() => this.goOn()), { signal });
    // What was chosen last may make the next control usable: it is drawn before the focus moves on, and passes over it.
    window.addEventListener('keydown', ({ key }) => key === 'Tab' && this.#app.tick(), { signal });
    this.#router.events.subscribe((event) => {
      // Who comes there types into the first field.
      if (event instanceof NavigationStart && /\/new($|[?#;])/.test(event.url)) this.#standBy();
      if (this.#isWaiting) this.#settle();
    });
  }

  /** What has the focus, or gets it back when nothing comes. */
  get place(): Element | null {
    return this.#isWaiting ? this.#home : this.#document.activeElement;
  }

  get #isWaiting(): boolean {
    return this.#document.activeElement === this.#unseen;
  }

  /** Keys wait for the dialog that is being opened until the function that this gives is called. */
  opens(): () => void {
    const dialog = {};
    this.#opening.add(dialog);
    this.#standBy();
    return () => this.#settle(dialog);
  }

  /** Types what has waited, as far as what it was meant for is there. */
  goOn(): void {
    if (this.#isWaiting) return;
    clearTimeout(this.#end);
    this.#unseen.remove();
    // The browser takes it along to the field that has come.
    if (this.#accent && this.#unseen.value.endsWith(this.#accent)) this.#unseen.value = this.#unseen.value.slice(0, -1);
    this.#accent = '';
    this.#takeText();
    const letter = this.#letter;
    this.#letter = '';
    this.#play();
    // A text field gets it from the browser, a select doesn't.
    if (!letter || this.place?.matches('input, textarea, [contenteditable], iframe')) return;
    this.#typed.push(letter);
    this.#play();
  }

  #play(): void {
    let isHeld = this.#mustWait();
    while (this.#typed.length && !isHeld) {
      if (!play(this.#typed.shift()!)) this.#typed = [];
      // Whoever types on in a field means that field, also while their Enter there opens a question.
      isHeld = !this.place?.matches(fields) && this.#mustWait();
    }
  }

  #read(press: KeyboardEvent): void {
    // What has waited and is played now is no new key.
    if ((this.#isOver && press.isTrusted) || press.key === 'Escape') this.#giveUp();
    if (press.key === 'Escape') return;
    this.typedAt = press.timeStamp;
    if (!this.#isWaiting) {
      if (this.place?.matches(fields)) return;
      // What the last press has opened in its place is there before the next key.
      if (press.isTrusted && !this.#mustWait()) this.#app.tick();
      if (!this.#mustWait()) return;
      this.#wait();
    }
    if (!this.#hasKeys) this.#endLater();
    this.#hasKeys = true;
    press.stopImmediatePropagation();
    this.#accent = '';
    this.#letter = press.key.length === 1 && !press.ctrlKey && !press.metaKey ? press.key : '';
    if (!steps.includes(press.key)) return;
    press.preventDefault();
    this.#takeText();
    // A second Enter was pressed because nothing had come yet.
    const last = this.#typed.at(-1) ?? press;
    if (press.key !== 'Enter' || typeof last === 'string' || last.key !== 'Enter') this.#typed.push(press);
  }

  /** A letter with an accent of its own key is put together only where that key finds a field. */
  #standBy(): void {
    if (this.#isWaiting || this.#presses.isByFinger || this.place?.matches(fields)) return;
    this.#wait();
  }

  #wait(): void {
    this.#home = this.#document.activeElement;
    this.#hasKeys = false;
    this.#document.body.append(this.#unseen);
    this.#unseen.focus({ preventScroll: true });
    this.#endLater();
  }

  #endLater(): void {
    clearTimeout(this.#end);
    this.#end = setTimeout(() => {
      this.#isOver = this.#hasKeys;
      this.#return();
    }, patience);
  }

  #takeText(): void {
    if (this.#unseen.value) this.#typed.push(this.#unseen.value);
    this.#unseen.value = '';
  }

  #giveUp(): void {
    this.typedAt = -Infinity;
    this.#opening.clear();
    this.#leftPage = this.#router.currentNavigation()?.id;
    this.#isOver = false;
    this.#takeText();
    this.#typed = [];
    this.#return();
    // From here, the Tab key leads on.
    if (this.place?.matches(toCome)) (this.place as HTMLElement).blur();
  }

  #return(): void {
    if (this.#isWaiting) (this.#home as HTMLElement | null)?.focus({ preventScroll: true });
    this.#unseen.remove();
  }

  /** What has come takes the focus as soon as it is drawn. If nothing has, the keys are for what had it before. */
  #settle(dialog?: object): void {
    const settle = () => {
      if (dialog) this.#opening.delete(dialog);
      if (!this.#mustWait()) this.#return();
    };
    afterNextRender({ read: settle }, { injector: this.#injector });
  }

  /** Whether something is known to be on its way: a dialog, a page, or the fields in whose place the focus is. */
  #mustWait(): boolean {
    const { place } = this;
    if (this.#opening.size || (place?.isConnected && place.matches(toCome))) return true;
    const page = this.#router.currentNavigation()?.id;
    return Boolean(page) && page !== this.#leftPage && !place?.closest('.cdk-overlay-pane');
  }
}
