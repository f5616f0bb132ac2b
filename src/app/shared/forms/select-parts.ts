import { afterRenderEffect, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';
// eslint-disable-next-line no-restricted-imports -- the one place that adds to it
import { type MatOption, MatSelect, MatSelectModule } from '@angular/material/select';
import { take } from 'rxjs';

import { fold } from '../../core/fold.model';
import { revalidate } from './mistakes';

/** In milliseconds: a letter that follows sooner belongs to the same word. */
const pause = 500;

/**
 * The kit looks for typed letters only once the typing rests, and forgets them when the user goes on before. Here they mark
 * their entry in an open list at once, and what is marked is what Enter takes; in a closed one they choose when the typing
 * rests or the user goes on.
 */
@Directive({ selector: 'mat-select', host: { '(focusout)': 'leave()' } })
export class TypedChoiceDirective {
  readonly #select = inject(MatSelect);

  /**
   * Its entries are still on their way. What is typed meanwhile is chosen when they come, and holds the form until then; who
   * has clicked sees them as soon as they are there.
   */
  readonly isComing = input(false);

  #letters = '';
  #rest: ReturnType<typeof setTimeout> | undefined;
  #awaited = '';
  #isAsked = false;

  constructor() {
    // Earlier than the kit's own listener.
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    nativeElement.addEventListener('keydown', (press) => this.#read(press), { capture: true });
    // The kit opens no empty list, and forgets that it was asked to.
    const open = this.#select.open.bind(this.#select);
    this.#select.open = () => {
      open();
      this.#isAsked = this.isComing() && !this.#select.panelOpen;
    };
    afterRenderEffect(() => this.isComing() || this.#arrive());
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.#rest);
      // A field goes while the page is being drawn, which is no time to change its form.
      if (this.#awaited) queueMicrotask(() => revalidate(this.#select.ngControl!.control!));
    });
  }

  protected leave(): void {
    this.#isAsked = false;
    this.#take();
  }

  #read(press: KeyboardEvent): void {
    // A browser that fills in a form tells of keys without a name.
    const { key = '', ctrlKey, metaKey, altKey } = press as Partial<KeyboardEvent>;
    const { disabled, multiple, panelOpen } = this.#select;
    const isPartOfLetter = /^(Alt|Caps|Control|Dead|Meta|Shift)/.test(key);
    if (disabled || isPartOfLetter || (multiple && !panelOpen)) return;
    const letters = this.#letters + key;
    // Some browsers tell of AltGr as of both keys. A blank is a letter only within a name.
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

  /** Gives whether there were letters for a closed list. */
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

  /** What fits no entry leaves none marked. */
  #choose(letters: string): void {
    const option = this.#find(letters);
    if (this.#select.panelOpen) this.#select._keyManager.setActiveItem(option!);
    else option?._selectViaInteraction();
  }

  /** One letter leads on to the next entry that begins with it. */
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
    // Not every list says that it will come.
    this.#select.options.changes.pipe(take(1)).subscribe(() => this.#arrive());
    if (this.isComing()) this.#select.ngControl?.control?.setErrors({ unpicked: 'The list is still loading' });
  }

  /** Once the page is drawn: the save bar looks for mistakes there, and would still see this one. */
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
