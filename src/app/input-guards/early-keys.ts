import { afterEveryRender, type AfterRenderRef, ApplicationRef, inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';

import { fields } from '../shared/page/tab-stops';
import { drop, listen } from './listen';
import { replay } from './replay';

/** In milliseconds: after this time, the control that had the focus gets it back. */
const patience = 3000;
/** These keys write nothing, and may lead to another control. */
const steps = ['Tab', 'Enter', 'ArrowUp', 'ArrowDown'];

/**
 * Keeps the keys that are pressed before their field has loaded. They go into a hidden text field, the buffer, where the
 * browser handles accents, corrections and pasted text as usual. They are replayed in the field that gets the focus next.
 */
@Injectable({ providedIn: 'root' })
export class EarlyKeys {
  readonly #app = inject(ApplicationRef);
  readonly #injector = inject(Injector);
  readonly #router = inject(Router);
  readonly #buffer = document.createElement('textarea');
  /** In the order in which they were typed: texts, and the other keys between them. The newest text is still in the buffer. */
  #kept: (KeyboardEvent | string)[] = [];
  /** The control that had the focus before the buffer. */
  #formerFocus: Element | null = null;
  /** The time is over: the next key drops what was kept, and goes to the control that has the focus. */
  #isTooLate = false;
  /** The user has cancelled the wait for this navigation. */
  #leftNavigation: number | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #watch: AfterRenderRef | undefined;

  constructor() {
    Object.assign(this.#buffer, { ariaLabel: 'Loading', tabIndex: -1 });
    Object.assign(this.#buffer.style, { position: 'fixed', top: 0, opacity: 0, pointerEvents: 'none' });
    // Other code that follows the focus must not notice the buffer.
    this.#buffer.addEventListener('focusin', (event) => event.stopPropagation());
    // When an editor in an iframe gets the focus, this window has only a "focusout".
    for (const type of ['focusin', 'focusout'] as const) listen(type, () => queueMicrotask(() => this.#replay()));
    listen('keydown', (event) => this.#keep(event));
    listen('pointerdown', () => this.#cancel());
    listen('popstate', () => this.#cancel());
    // A choice may enable the next control. It is drawn before the browser looks for the next control.
    window.addEventListener('keydown', ({ key }) => key === 'Tab' && this.#app.tick());
  }

  get #isInBuffer(): boolean {
    return document.activeElement === this.#buffer;
  }

  /** The control with the focus, as the rest of the console sees it. */
  get #place(): Element | null {
    return this.#isInBuffer ? this.#formerFocus : document.activeElement;
  }

  /**
   * Whether a page, a dialog or a field is loading. A text field that has the focus gets its keys at once, whatever is loading.
   */
  #isWaiting(): boolean {
    const place = this.#place;
    // If the control was removed, it was a loading sign, and the loaded content is about to get the focus.
    if (!place?.isConnected) return this.#isInBuffer;
    if (place.matches(fields)) return false;
    const page = this.#router.currentNavigation()?.id;
    const isPageComing = page !== undefined && page !== this.#leftNavigation && !place.closest('.cdk-overlay-pane');
    return isPageComing || place.matches('[aria-busy=true]');
  }

  #keep(event: KeyboardEvent): void {
    // Other events were created by code: by `replay`, or by a control that passes them on.
    const isNew = event.isTrusted;
    if ((isNew && this.#isTooLate) || event.key === 'Escape') this.#cancel();
    if (event.key === 'Escape') return;
    if (!this.#isInBuffer) {
      if (document.activeElement?.matches(fields)) return;
      // The last key may have opened something that takes the focus, so it is drawn before this key is handled.
      const before = document.activeElement;
      if (isNew) this.#app.tick();
      if (!this.#isWaiting()) {
        if (isNew) this.#kept = [];
        if (isNew && document.activeElement !== before) this.#redirect(event);
        return;
      }
      this.#wait();
    }
    event.stopImmediatePropagation();
    if (!steps.includes(event.key)) return;
    event.preventDefault();
    this.#takeText();
    // People press Enter again when nothing seems to happen.
    const last = this.#kept.at(-1) ?? event;
    if (event.key !== 'Enter' || typeof last === 'string' || last.key !== 'Enter') this.#kept.push(event);
  }

  /** Drawing has moved the focus, to a new dialog for example. The browser would still send this letter to the former control. */
  #redirect(event: KeyboardEvent): void {
    // A browser that fills in a form sends keys without a name.
    const { key = '', ctrlKey, metaKey, altKey } = event as Partial<KeyboardEvent>;
    const isLetter = key.length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey;
    if (isLetter && replay(key)) drop(event);
  }

  #wait(): void {
    this.#formerFocus = document.activeElement;
    document.body.append(this.#buffer);
    this.#buffer.focus({ preventScroll: true });
    this.#timer = setTimeout(() => {
      this.#isTooLate = true;
      this.#returnFocus();
    }, patience);
    // Loaded content usually takes the focus while it is drawn. Otherwise the former control gets the focus and the keys.
    const check = () => this.#isWaiting() || this.#returnFocus();
    this.#watch = afterEveryRender({ read: () => queueMicrotask(check) }, { injector: this.#injector });
  }

  #returnFocus(): void {
    if (this.#isInBuffer) (this.#formerFocus as HTMLElement | null)?.focus({ preventScroll: true });
    this.#stopWaiting();
  }

  #stopWaiting(): void {
    clearTimeout(this.#timer);
    this.#watch?.destroy();
    this.#takeText();
    this.#buffer.remove();
  }

  #takeText(): void {
    if (this.#buffer.value) this.#kept.push(this.#buffer.value);
    this.#buffer.value = '';
  }

  /** Escape, a click or the Back button ends the wait. */
  #cancel(): void {
    if (this.#isWaiting()) this.#place!.removeAttribute('aria-busy');
    this.#leftNavigation = this.#router.currentNavigation()?.id;
    this.#returnFocus();
    this.#kept = [];
    this.#isTooLate = false;
  }

  /** Replays the kept keys, up to the next field that is still loading. */
  #replay(): void {
    if (this.#isInBuffer || document.activeElement === document.body) return;
    this.#stopWaiting();
    while (this.#kept.length && !this.#isWaiting()) if (!replay(this.#kept.shift()!)) this.#kept = [];
  }
}
