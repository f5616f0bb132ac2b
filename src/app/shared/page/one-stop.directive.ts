import { Directive, ElementRef, inject, input, signal } from '@angular/core';

/**
 * A "roving tabindex" for a place with many controls: the Tab key stops there only once, at the control that had the focus
 * last. At the beginning, this is the first control, or with `appOneStop="last"` the last one. Give the controls
 * `tabindex="-1"`, and let the host handle the arrow keys with `reach`.
 */
@Directive({
  selector: '[appOneStop]',
  host: {
    '[attr.tabindex]': 'isWithin() ? -1 : 0',
    '(focusin)': 'enter($event)',
    '(focusout)': 'leave($event)',
  },
})
export class OneStopDirective {
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  #last?: HTMLElement;

  readonly appOneStop = input<'' | 'first' | 'last'>('');
  /** While the focus is inside, the host itself can't be focused, so that Tab and Shift+Tab leave it. */
  protected readonly isWithin = signal(false);

  protected enter({ target }: FocusEvent): void {
    if (target !== this.#host) {
      this.#last = target as HTMLElement;
      this.isWithin.set(true);
      return;
    }
    const controls = [...this.#host.querySelectorAll<HTMLElement>('[tabindex="-1"]:is(a[href], button, input)')];
    const first = controls.at(this.appOneStop() === 'last' ? -1 : 0);
    (controls.includes(this.#last!) ? this.#last : first)?.focus();
  }

  protected leave({ relatedTarget }: FocusEvent): void {
    if (!this.#host.contains(relatedTarget as Node | null)) this.isWithin.set(false);
  }
}

/** Handles an arrow key: moves the focus to this control, if there is one. */
export function reach(key: Event, control: HTMLElement | undefined): void {
  if (!control) return;
  key.preventDefault();
  control.focus({ preventScroll: true });
  control.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
