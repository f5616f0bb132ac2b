import { afterRenderEffect, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';
// eslint-disable-next-line no-restricted-imports -- the only file that extends it
import { type MatOption, MatSelect, MatSelectModule } from '@angular/material/select';
import { take } from 'rxjs';

import { fold } from '../../core/fold.model';
import { revalidate } from './field';

/** Letters that follow each other within this time belong to the same word. In milliseconds. */
const pause = 500;

/**
 * Chooses an option by typing its first letters. Material searches only after a pause, and loses the letters if the user
 * presses Tab or Enter before. Here, an open list highlights the option at once, and Enter chooses it. A closed list chooses
 * the option after a pause, or when the user leaves the field.
 */
@Directive({ selector: 'mat-select', host: { '(focusout)': 'leave()' } })
export class TypedChoiceDirective {
  readonly #select = inject(MatSelect);

  /**
   * Whether the options are still loading. Text that is typed meanwhile is applied when they arrive, and keeps the form invalid
   * until then. After a click, the list opens when they arrive.
   */
  readonly isComing = input(false);

  #letters = '';
  #rest: ReturnType<typeof setTimeout> | undefined;
  #awaited = '';
  #isAsked = false;

  constructor() {
    // In the capture phase, to run before Material's own listener.
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    nativeElement.addEventListener('keydown', (press) => this.#read(press), { capture: true });
    // Material doesn't open an empty list. Remember the click, to open the list when its options arrive.
    const open = this.#select.open.bind(this.#select);
    this.#select.open = () => {
      open();
      this.#isAsked = this.isComing() && !this.#select.panelOpen;
    };
    afterRenderEffect(() => this.isComing() || this.#arrive());
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.#rest);
      // Fields are destroyed during change detection, when the form must not change. So wait for the end.
      if (this.#awaited) queueMicrotask(() => revalidate(this.#select.ngControl!.control!));
    });
  }

  protected leave(): void {
    this.#isAsked = false;
    this.#take();
  }

  #read(press: KeyboardEvent): void {
    // Autofill causes key events without a `key`.
    const { key = '', ctrlKey, metaKey, altKey } = press as Partial<KeyboardEvent>;
    const { disabled, multiple, panelOpen } = this.#select;
    const isPartOfLetter = /^(Alt|Caps|Control|Dead|Meta|Shift)/.test(key);
    if (disabled || isPartOfLetter || (multiple && !panelOpen)) return;
    const letters = this.#letters + key;
    // Some browsers report AltGr as Ctrl + Alt. A space counts as a letter only inside a name.
    const isLetter = key.length === 1 && !metaKey && ctrlKey === altKey;
    if (isLetter && (key !== ' ' || (this.#letters && (this.#isLate() || this.#find(letters))))) {
      this.#letters = letters;
      clearTimeout(this.#rest);
      this.#rest = setTimeout(() => this.#take(), pause);
      if (panelOpen) this.#choose(letters);
    } else if (!this.#take() || (key !== 'Enter' && key !== ' ')) return;
    press.preventDefault();
    press.stopImmediatePropagation();
  }

  /** Applies the typed letters. Returns whether there were letters for a closed list. */
  #take(): boolean {
    const letters = this.#letters.trimEnd();
    this.#letters = '';
    clearTimeout(this.#rest);
    const { panelOpen } = this.#select;
    if (letters && this.#isLate() && !this.#find(letters)) this.#await(letters);
    else if (letters && !panelOpen) this.#choose(letters);
    return Boolean(letters) && !panelOpen;
  }

  #isLate(): boolean {
    return this.isComing() || !this.#select.options.some(({ value }) => Boolean(value));
  }

  /** Chooses the matching option, or highlights it in an open list. Without a match, nothing is highlighted. */
  #choose(letters: string): void {
    const option = this.#find(letters);
    if (this.#select.panelOpen) this.#select._keyManager.setActiveItem(option!);
    else option?._selectViaInteraction();
  }

  /** Finds the option that begins with the letters. The same single letter again finds the next one. */
  #find(letters: string) {
    const { options, panelOpen, selected, _keyManager } = this.#select;
    const all = options.toArray();
    const current = all.indexOf((panelOpen ? _keyManager.activeItem : selected) as MatOption);
    const start = Math.max(0, letters.length > 1 ? current : current + 1);
    return [...all.slice(start), ...all.slice(0, start)].find(
      ({ disabled, viewValue }) => !disabled && fold(viewValue).startsWith(fold(letters)),
    );
  }

  #await(letters: string): void {
    this.#awaited = letters;
    // Not every field sets `isComing`, so also wait for new options.
    this.#select.options.changes.pipe(take(1)).subscribe(() => this.#arrive());
    if (this.isComing()) this.#select.ngControl?.control?.setErrors({ unpicked: 'The list is still loading' });
  }

  /** Applies what has waited for the options. It runs after the render, so that the save bar doesn't keep the old error. */
  #arrive(): void {
    queueMicrotask(() => {
      if (this.isComing()) return;
      if (this.#isAsked) this.#select.open();
      const letters = this.#awaited;
      if (!letters) return;
      this.#awaited = '';
      if (this.#select.ngControl?.control) revalidate(this.#select.ngControl.control);
      this.#choose(letters);
    });
  }
}

/** A select outside `app-select-field`, for the `imports` of its component. */
export const selectParts = [MatSelectModule, TypedChoiceDirective] as const;
