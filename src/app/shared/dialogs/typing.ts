import { ApplicationRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { debounceTime, first, firstValueFrom } from 'rxjs';

/** In milliseconds: after a longer rest, a key is no part of what was typed before. */
const pause = 500;

/** Where letters go. */
export const fields =
  'input:not([type=checkbox], [type=radio], [type=file]), textarea, [contenteditable], [role=combobox]';

/** Where the Tab key leads to in the form around this place. */
export const stopsOf = (place: Element): HTMLElement[] =>
  [
    ...(place.closest('cdk-dialog-container, form') ?? document).querySelectorAll<HTMLElement>(
      `${fields}, button, a, [tabindex]`,
    ),
  ].filter((stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.checkVisibility());

/**
 * What is typed gets to where it was meant to go. Who presses a button and types on means the form that it opens: the letters
 * wait for its first field. And a question that opens while somebody types takes none of their keys.
 */
@Injectable({ providedIn: 'root' })
export class Typing {
  readonly #app = inject(ApplicationRef);
  readonly #document = inject(DOCUMENT);
  /** When the last key of a text was pressed. */
  #typedAt = -Infinity;
  /** Typed since a button was pressed; nothing once its page has come to rest, or the user has done something else. */
  #ahead: string | undefined;
  #presses = 0;

  constructor() {
    const listen = <K extends keyof DocumentEventMap>(type: K, listener: (event: DocumentEventMap[K]) => void) =>
      this.#document.addEventListener(type, listener, { capture: true });
    listen('keydown', (press) => this.#read(press));
    listen('pointerdown', () => {
      this.#ahead = undefined;
      this.#typedAt = -Infinity;
    });
    listen('click', () => void this.expectForm());
    // What was chosen last may make the next control usable: it is drawn before the focus moves on, and passes over it.
    this.#document.defaultView!.addEventListener('keydown', ({ key }) => key === 'Tab' && this.#app.tick());
    // The field may first select what it holds.
    listen('focusin', () => this.#ahead && queueMicrotask(() => this.#fill()));
  }

  /** Whether the user is in the middle of a text. */
  isGoing(): boolean {
    return performance.now() - this.#typedAt < pause;
  }

  async rest(): Promise<void> {
    while (this.isGoing()) await new Promise((done) => setTimeout(done, 50));
  }

  #read(press: KeyboardEvent): void {
    // A browser that fills in a form tells of keys without a name.
    const { key = '', ctrlKey, metaKey, altKey } = press as Partial<KeyboardEvent>;
    if (key === 'Shift') return;
    const isLetter = key.length === 1 && !ctrlKey && !metaKey && !altKey;
    const place = this.#document.activeElement;
    // A menu is searched by letters.
    if (place?.matches(`${fields}, [role=menu] *`)) {
      this.#ahead = undefined;
      this.#typedAt = key === 'Escape' ? -Infinity : performance.now();
      return;
    }
    const isWord = isLetter && key !== ' ';
    // A blank between two words answers no question.
    if (!isWord && this.isGoing() && place?.closest('app-confirm')) press.preventDefault();
    if (isWord) this.#typedAt = performance.now();
    if (!isWord && !this.#ahead) this.#ahead = undefined;
    if (this.#ahead === undefined) return;
    const typed = isLetter ? key : { Tab: '\t', Enter: '\n' }[key];
    if (typed) this.#ahead += typed;
    else if (key === 'Backspace') this.#ahead = this.#ahead.slice(0, -1);
    // Escape, or the browser's own keys: they are meant for now.
    else return void (this.#ahead = undefined);
    press.preventDefault();
  }

  /** Letters wait for the next field that takes the focus, until the page has come to rest. */
  async expectForm(): Promise<void> {
    const press = ++this.#presses;
    this.#ahead = '';
    // Between the arrival of its code and its drawing, the page is at rest for a moment.
    await firstValueFrom(this.#app.isStable.pipe(debounceTime(80), first(Boolean)));
    if (press === this.#presses) this.#ahead = undefined;
  }

  /** Types what has waited, up to an Enter that would send it: nothing is sent that nobody has seen. */
  #fill(): void {
    const first = this.#document.activeElement;
    if (!this.#ahead || !first?.matches(fields)) return;
    const texts = this.#ahead.split('\t');
    this.#ahead = undefined;
    let stop: HTMLElement | undefined = first as HTMLElement;
    for (const [index, text] of texts.entries()) {
      // As for a real one: what has been chosen there may bring the next field, or have it wait.
      if (index && stop.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true }))) {
        const all = stopsOf(first);
        stop = all[all.indexOf(stop) + 1];
        stop?.focus();
        if (stop instanceof HTMLInputElement) stop.select();
      }
      if (!stop) return;
      const takesLines: boolean = stop.matches('textarea, [contenteditable]');
      const [line = ''] = takesLines ? [text] : text.split('\n');
      if (takesLines || stop.matches('input')) this.#document.execCommand('insertText', false, line);
      else for (const key of line) stop.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      if (line !== text) return;
    }
  }
}
