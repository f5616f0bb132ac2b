import { afterEveryRender, type AfterRenderRef, ApplicationRef, inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';

import { fields } from '../shared/page/tab-stops';
import { listen } from './listen';
import { enter } from './typed-keys';

/** In milliseconds: the focus stays away no longer. */
const patience = 3000;
/** What is typed after them may be for another control. */
const steps = ['Tab', 'Enter', 'ArrowUp', 'ArrowDown'];

/**
 * Keeps the keys that are pressed while their field is still on its way. They go into a text field that nobody sees, where the
 * browser writes as anywhere else: accents, corrections and pasted text come out right. What comes gets the text.
 */
@Injectable({ providedIn: 'root' })
export class EarlyKeys {
  readonly #app = inject(ApplicationRef);
  readonly #injector = inject(Injector);
  readonly #router = inject(Router);
  readonly #buffer = document.createElement('textarea');
  /** What was typed before the text in the buffer: texts, and the steps between them. */
  #typed: (KeyboardEvent | string)[] = [];
  /** What had the focus before the buffer, and gets it back when nothing comes. */
  #home: Element | null = null;
  /** Nothing has come in time: the next key is for what has the focus. */
  #isOver = false;
  /** Of a page that nobody waits for any longer. */
  #leftNavigation: number | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #watch: AfterRenderRef | undefined;

  constructor() {
    Object.assign(this.#buffer, { ariaLabel: 'Loading', tabIndex: -1 });
    Object.assign(this.#buffer.style, { position: 'fixed', top: 0, opacity: 0, pointerEvents: 'none' });
    // For those who follow the focus, it has not moved.
    this.#buffer.addEventListener('focusin', (event) => event.stopPropagation());
    // An editor in an iframe takes the focus, and this window is told only of what has lost it.
    for (const type of ['focusin', 'focusout'] as const) listen(type, () => queueMicrotask(() => this.#enter()));
    listen('keydown', (event) => this.#read(event));
    listen('pointerdown', () => this.#forget());
    listen('popstate', () => this.#forget());
    // What was chosen last may enable the next control: it is drawn before the browser moves the focus there.
    window.addEventListener('keydown', ({ key }) => key === 'Tab' && this.#app.tick());
  }

  get #isInBuffer(): boolean {
    return document.activeElement === this.#buffer;
  }

  /** What has the focus for the rest of the console. */
  get #place(): Element | null {
    return this.#isInBuffer ? this.#home : document.activeElement;
  }

  /** Whoever types in a field means that field, whatever is on its way. */
  #isWaiting(): boolean {
    const place = this.#place;
    // The sign that something loads has gone: that is about to take its place.
    if (!place?.isConnected) return this.#isInBuffer;
    if (place.matches(fields)) return false;
    const page = this.#router.currentNavigation()?.id;
    const isPageComing = page !== undefined && page !== this.#leftNavigation && !place.closest('.cdk-overlay-pane');
    return isPageComing || place.matches('[aria-busy=true]');
  }

  #read(event: KeyboardEvent): void {
    // Another event is one of the kept keys, or is passed on by a control.
    const isNew = event.isTrusted;
    if ((isNew && this.#isOver) || event.key === 'Escape') this.#forget();
    if (event.key === 'Escape') return;
    if (!this.#isInBuffer) {
      if (document.activeElement?.matches(fields)) return;
      // What the last press has opened is there before the next key.
      if (isNew) this.#app.tick();
      if (!this.#isWaiting()) {
        if (isNew) this.#typed = [];
        return;
      }
      this.#wait();
    }
    event.stopImmediatePropagation();
    if (!steps.includes(event.key)) return;
    event.preventDefault();
    this.#takeText();
    // A second Enter was pressed because nothing had come yet.
    const last = this.#typed.at(-1) ?? event;
    if (event.key !== 'Enter' || typeof last === 'string' || last.key !== 'Enter') this.#typed.push(event);
  }

  #wait(): void {
    this.#home = document.activeElement;
    document.body.append(this.#buffer);
    this.#buffer.focus({ preventScroll: true });
    this.#timer = setTimeout(() => {
      this.#isOver = true;
      this.#giveBack();
    }, patience);
    // What has come takes the focus while it is drawn. If nothing has, the keys are for what had it before.
    const check = () => this.#isWaiting() || this.#giveBack();
    this.#watch = afterEveryRender({ read: () => queueMicrotask(check) }, { injector: this.#injector });
  }

  #giveBack(): void {
    if (this.#isInBuffer) (this.#home as HTMLElement | null)?.focus({ preventScroll: true });
    this.#end();
  }

  #end(): void {
    clearTimeout(this.#timer);
    this.#watch?.destroy();
    this.#takeText();
    this.#buffer.remove();
  }

  #takeText(): void {
    if (this.#buffer.value) this.#typed.push(this.#buffer.value);
    this.#buffer.value = '';
  }

  /** The user no longer waits. */
  #forget(): void {
    if (this.#isWaiting()) this.#place!.removeAttribute('aria-busy');
    this.#leftNavigation = this.#router.currentNavigation()?.id;
    this.#giveBack();
    this.#typed = [];
    this.#isOver = false;
  }

  /** Types what was kept into what has the focus now, as far as that is there. */
  #enter(): void {
    if (this.#isInBuffer || document.activeElement === document.body) return;
    this.#end();
    while (this.#typed.length && !this.#isWaiting()) if (!enter(this.#typed.shift()!)) this.#typed = [];
  }
}
