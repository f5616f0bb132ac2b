import { DOCUMENT, inject, Injectable } from '@angular/core';

/** In milliseconds: a key that is pressed again this soon was meant once. */
const pause = 500;

/**
 * Drops the second half of a double click, and an Enter too many, when the first has sent something or taken its button
 * away: it would bill another month, or delete the next row. This holds for every button and link by itself.
 */
@Injectable({ providedIn: 'root' })
export class RepeatedClicks {
  #clicked: Element | undefined;
  #hasSent = false;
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

  /** To be told when something that changes what is stored leaves, and when it is answered. */
  sent(): void {
    this.#hasSent = true;
    if (this.#pressedAt) this.#pressedAt = performance.now();
  }

  #check(click: MouseEvent): void {
    // What the console clicks itself is meant.
    if (!(click.isTrusted || click.detail) || !(click.target instanceof Element)) return;
    const button = click.target.closest('button, a');
    const isRepeated = click.detail ? click.detail > 1 : this.#isHeld || performance.now() - this.#pressedAt < pause;
    if (button && isRepeated && (this.#hasSent || this.#clicked?.isConnected === false)) {
      click.preventDefault();
      click.stopImmediatePropagation();
      return;
    }
    this.#clicked = button ?? click.target;
    this.#hasSent = false;
    this.#pressedAt = click.detail ? 0 : performance.now();
  }
}
