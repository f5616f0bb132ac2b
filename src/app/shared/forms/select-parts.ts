import { afterRenderEffect, DestroyRef, Directive, ElementRef, inject, input, signal } from '@angular/core';
// eslint-disable-next-line no-restricted-imports -- the one place that adds to it
import { MatSelect, MatSelectModule } from '@angular/material/select';
import { take } from 'rxjs';

import { pause } from '../../core/presses';
import { revalidate } from './mistakes';

/**
 * Letters choose the entry that begins with them: once the typing rests, the field is left, or Enter is pressed. The kit by itself
 * waits for a rest, forgets the letters of who goes on, and with "checked" leads from "Checked In" to "Checked Out".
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
  readonly #awaited = signal('');
  readonly #isAsked = signal(false);
  readonly #hold = () => (this.#awaited() ? { unpicked: 'The list is still on its way' } : null);

  constructor() {
    // Earlier than the kit's own listener.
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    nativeElement.addEventListener('keydown', (press) => this.#read(press), { capture: true });
    // The kit opens no empty list, and forgets that it was asked to.
    const open = this.#select.open.bind(this.#select);
    this.#select.open = () => {
      open();
      this.#isAsked.set(this.isComing() && !this.#select.panelOpen);
    };
    afterRenderEffect(() => {
      if (this.#isAsked() && !this.isComing()) queueMicrotask(() => this.#select.open());
    });
    afterRenderEffect(() => {
      const letters = this.#awaited();
      // Once the page is drawn: the save bar looks for mistakes there, and would still see this one.
      if (letters && !this.isComing()) queueMicrotask(() => (this.#await(''), this.#choose(letters)));
    });
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.#rest);
      // A field goes while the page is being drawn, which is no time to change its form.
      if (this.#awaited()) queueMicrotask(() => this.#await(''));
    });
  }

  protected leave(): void {
    this.#isAsked.set(false);
    this.take();
  }

  /** Gives whether there were letters. */
  protected take(): boolean {
    const letters = this.#letters.trimEnd();
    this.#letters = '';
    clearTimeout(this.#rest);
    if (letters && !this.#choose(letters)) {
      if (this.isComing()) this.#await(letters);
      // Nobody has said that entries will come, so these letters hold no form.
      else if (this.#isEmpty)
        this.#select.options.changes.pipe(take(1)).subscribe(() => queueMicrotask(() => this.#choose(letters)));
    }
    return Boolean(letters);
  }

  get #isEmpty(): boolean {
    return !this.#select.options.some(({ value }) => Boolean(value));
  }

  #read(press: KeyboardEvent): void {
    // A browser that fills in a form tells of keys without a name.
    const { key = '', ctrlKey, metaKey, altKey } = press as Partial<KeyboardEvent>;
    const { disabled, multiple, panelOpen } = this.#select;
    if (disabled || key === 'Shift' || (multiple && !panelOpen)) return;
    const isLetter = key.length === 1 && !ctrlKey && !metaKey && !altKey;
    // A blank is one only within a name, which may be on its way.
    if (
      isLetter &&
      (key !== ' ' || (this.#letters && (this.isComing() || this.#isEmpty || this.#meant(`${this.#letters} `))))
    ) {
      this.#letters += key;
      this.#isAsked.set(false);
      clearTimeout(this.#rest);
      this.#rest = setTimeout(() => this.take(), pause);
      if (panelOpen) this.#choose(this.#letters);
    } else if (!this.take() || panelOpen || (key !== 'Enter' && key !== ' ')) return;
    press.preventDefault();
    press.stopImmediatePropagation();
  }

  #choose(letters: string): boolean {
    const { options, panelOpen, _keyManager } = this.#select;
    const option = this.#meant(letters);
    // What fits none leaves none marked for Enter.
    if (panelOpen) _keyManager.setActiveItem(options.toArray().indexOf(option!));
    else option?._selectViaInteraction();
    return Boolean(option);
  }

  /** One letter leads on to the next entry that begins with it. */
  #meant(letters: string) {
    const { options, panelOpen, selected, _keyManager } = this.#select;
    const all = options.toArray();
    const current = panelOpen ? _keyManager.activeItemIndex! : all.findIndex((option) => option === selected);
    const start = Math.max(0, letters.length > 1 ? current : current + 1);
    return [...all.slice(start), ...all.slice(0, start)].find(
      ({ disabled, viewValue }) => !disabled && viewValue.toLowerCase().startsWith(letters.toLowerCase()),
    );
  }

  #await(letters: string): void {
    this.#awaited.set(letters);
    const control = this.#select.ngControl?.control;
    if (!control) return;
    if (letters) {
      control.addValidators(this.#hold);
      control.markAsDirty();
    } else control.removeValidators(this.#hold);
    revalidate(control);
  }
}

/** A select outside `app-select-field`, for the `imports` of its component. */
export const selectParts = [MatSelectModule, TypedChoiceDirective] as const;
