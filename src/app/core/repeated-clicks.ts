import { DOCUMENT, inject, Injectable } from '@angular/core';

/** In milliseconds: a key that is pressed again this soon was meant once. */
const pause = 500;

/**
 * Drops the second half of a double click when the first has changed something or taken its button away, and an Enter too
 * many on the same button: it would bill another month, or delete the next row. This holds for every button and link by
 * itself. An Enter on another button is meant, however soon it comes.
 */
@Injectable({ providedIn: 'root' })
export class RepeatedClicks {
  #clicked: Element | undefined;
  #hasChanged = false;
  /** When the last key press took effect; nothing once the user has done something else. */
  #pressedAt = 0;
  #isHeld = false;

  constructor() {
    const document = inject(DOCUMENT);
    const listen = <K extends keyof DocumentEventMap>(type: K, listener: (event: DocumentEventMap[K]) => void) =>
      document.addEventListener(type, listener, { capture: true });
    listen('click', (click) => this.#check(click));
    listen('keydown', ({ key, repeat }) => {
      this.#isHeld = repeat && key === 'Enter';
      if (key !== 'Enter' && key !== ' ') this.#pressedAt = 0;
    });
    const somethingElse = () => (this.#pressedAt = 0);
    for (const type of ['pointerdown', 'input'] as const) listen(type, somethingElse);
    document.defaultView!.addEventListener('popstate', somethingElse);
  }

  /** To be told when something that changes what is stored leaves, and when it is answered. What only reads doesn't count. */
  changed(): void {
    this.#hasChanged = true;
    if (this.#pressedAt) this.#pressedAt = performance.now();
  }

  #check(click: MouseEvent): void {
    // What the console clicks itself is meant.
    if (!(click.isTrusted || click.detail) || !(click.target instanceof Element)) return;
    const button = click.target.closest('button, a');
    const isGone = this.#clicked?.isConnected === false;
    const isRepeated =
      click.detail > 1 || this.#isHeld
        ? this.#hasChanged || isGone
        : !click.detail &&
          performance.now() - this.#pressedAt < pause &&
          this.#hasChanged &&
          (isGone || button === this.#clicked);
    if (button && isRepeated) {
      click.preventDefault();
      click.stopImmediatePropagation();
      return;
    }
    this.#clicked = button ?? click.target;
    this.#hasChanged = false;
    this.#pressedAt = click.detail ? 0 : performance.now();
  }
}
