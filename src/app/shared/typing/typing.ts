import { ApplicationRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { debounceTime, first, firstValueFrom } from 'rxjs';

import { pause } from '../../core/presses';

/** Where letters go; an embedded editor is a document of its own. */
export const fields =
  'input:not([type=checkbox], [type=radio], [type=file]), textarea, [contenteditable], [role=combobox], iframe';

/** These have the focus only in place of fields that are still on their way. */
const toCome = 'app-fields-to-come, app-rich-text';

/** Where the Tab key leads to in the form around this place. */
export const stopsOf = (place: Element): HTMLElement[] =>
  [
    ...(place.closest('cdk-dialog-container, form') ?? document).querySelectorAll<HTMLElement>(
      `${fields}, button, a, [tabindex]`,
    ),
  ].filter((stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.checkVisibility());

/**
 * What is typed gets to where it was meant to go: the keys that follow a press wait, in their order, for what it opens, be that
 * a menu, a dialog, a page or an editor. And a question that opens while somebody types takes none of their keys.
 */
@Injectable({ providedIn: 'root' })
export class Typing {
  readonly #app = inject(ApplicationRef);
  readonly #document = inject(DOCUMENT);
  readonly #router = inject(Router);
  /** When the last key of a text was pressed. */
  #typedAt = -Infinity;
  /** Pressed since a button was; nothing once its page has come to rest, or the user has done something else. */
  #ahead: KeyboardEvent[] | undefined;
  #presses = 0;
  /** How many dialogs are on their way. */
  #opening = 0;

  constructor() {
    const listen = <K extends keyof DocumentEventMap>(type: K, listener: (event: DocumentEventMap[K]) => void) =>
      this.#document.addEventListener(type, listener, { capture: true });
    // One that the console hands on, like a picker from its link to the next field, may have to wait there.
    listen('keydown', (press) => (press.isTrusted || this.#isToCome()) && this.#read(press));
    listen('pointerdown', () => {
      this.#ahead = undefined;
      this.#typedAt = -Infinity;
    });
    listen('click', (click) => void this.#expect(click.isTrusted));
    // What was chosen last may make the next control usable: it is drawn before the focus moves on, and passes over it.
    this.#document.defaultView!.addEventListener('keydown', ({ key }) => key === 'Tab' && this.#app.tick());
    // The field may first select what it holds.
    listen('focusin', () => this.#ahead?.length && queueMicrotask(() => this.goOn()));
  }

  /** Whether the user is in the middle of a text. */
  isGoing(): boolean {
    return performance.now() - this.#typedAt < pause;
  }

  async rest(): Promise<void> {
    while (this.isGoing()) await new Promise((done) => setTimeout(done, 50));
  }

  /** Every key waits for what is being opened until the function that this gives is called. */
  opens(): () => void {
    this.#opening += 1;
    return () => void (this.#opening -= 1);
  }

  /** Presses the keys that have waited, as far as what they were meant for is there. */
  goOn(): void {
    while (this.#ahead?.length && !this.#mustWait()) {
      const place = this.#document.activeElement as HTMLElement;
      const [press] = this.#ahead as [KeyboardEvent];
      if (isLetter(press) && !place.matches(`${fields}, [role=menu] *`)) break;
      // Nobody who types answers a question.
      if (place.closest('app-confirm') && this.#ahead.some(isLetter)) this.#ahead = [];
      else strike(place, this.#ahead.shift()!);
    }
    void this.#expect(false);
  }

  #read(press: KeyboardEvent): void {
    // A browser that fills in a form tells of keys without a name.
    const { key = '' } = press as Partial<KeyboardEvent>;
    if (key === 'Shift') return;
    const place = this.#document.activeElement;
    const mustWait = this.#mustWait();
    // A menu is searched by letters.
    if (place?.matches(fields) || (!mustWait && place?.matches('[role=menu] *'))) {
      this.#ahead = undefined;
      this.#typedAt = key === 'Escape' ? -Infinity : performance.now();
      return;
    }
    const isWord = isLetter(press) && key !== ' ';
    // A blank between two words answers no question.
    if (!isWord && this.isGoing() && place?.closest('app-confirm')) press.preventDefault();
    if (isWord) this.#typedAt = performance.now();
    if (!mustWait && !isWord && !this.#ahead?.length) {
      this.#ahead = undefined;
      // A panel opens without a click.
      if (key === 'Enter') void this.#expect(true);
      return;
    }
    if (mustWait) this.#ahead ??= [];
    if (!this.#ahead) return;
    // Escape, or the browser's own keys: they are meant for now.
    if (!isLetter(press) && !/^(Tab|Enter|Backspace|Arrow\w+)$/.test(key)) return void (this.#ahead = undefined);
    // A second Enter was pressed because nothing had come yet.
    if (key !== 'Enter' || this.#ahead.at(-1)?.key !== key) this.#ahead.push(press);
    press.preventDefault();
    press.stopImmediatePropagation();
  }

  /** Something is known to be on its way, be it for a button or in place of fields. */
  #mustWait(): boolean {
    const { activeElement } = this.#document;
    const isLeaving = this.#router.currentNavigation() && !activeElement?.closest('.cdk-overlay-pane');
    return this.#opening > 0 || Boolean(isLeaving) || this.#isToCome();
  }

  #isToCome(): boolean {
    return Boolean(this.#document.activeElement?.matches(toCome));
  }

  /** Keys wait for the next field that takes the focus, until the page has come to rest. */
  async #expect(anew: boolean): Promise<void> {
    const press = ++this.#presses;
    if (anew) this.#ahead = [];
    // Between the arrival of its code and its drawing, the page is at rest for a moment.
    await firstValueFrom(this.#app.isStable.pipe(debounceTime(80), first(Boolean)));
    if (press === this.#presses && !this.#mustWait()) this.#ahead = undefined;
  }
}

const isLetter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  key?.length === 1 && !ctrlKey && !metaKey && !altKey;

/** Does what the browser does for a real key. */
function strike(place: HTMLElement, press: KeyboardEvent): void {
  const inner = (place as Partial<HTMLIFrameElement>).contentDocument;
  if (!(inner?.body ?? place).dispatchEvent(new KeyboardEvent('keydown', press))) return;
  const write = (command: string, text?: string) => (inner ?? document).execCommand(command, false, text);
  const takesLines = place.matches('textarea, [contenteditable], iframe');
  if (press.key === 'Tab') {
    // As for a real one: what has been chosen there may bring the next field, or have it wait.
    const all = stopsOf(place);
    const next = all[all.indexOf(place) + (press.shiftKey ? -1 : 1)];
    next?.focus();
    (next as Partial<HTMLIFrameElement> | undefined)?.contentDocument?.body.focus();
    if (next instanceof HTMLInputElement) next.select();
  } else if (press.key === 'Backspace') write('delete');
  else if (isLetter(press)) write('insertText', press.key);
  else if (press.key !== 'Enter') return;
  else if (takesLines) write('insertLineBreak');
  else (place instanceof HTMLInputElement ? submitButton(place) : place)?.click();
}

const submitButton = ({ form }: HTMLInputElement) =>
  [...(form?.elements ?? [])].find((one): one is HTMLButtonElement => one.matches('button:not([type=button])'));
