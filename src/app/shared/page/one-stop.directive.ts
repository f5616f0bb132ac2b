import { Directive, ElementRef, inject, input, signal } from '@angular/core';

/**
 * What holds many controls is one stop of the Tab key: at the control that had the focus last, at first at the first (or
 * `appOneStop="last"`). The controls have `tabindex="-1"`, and the host brings the arrow keys that lead from one to the next.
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
  /** As long as the focus is within, Tab leads out in both directions. */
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

/** For an arrow key: puts the focus there, if there is anything. */
export function reach(key: Event, control: HTMLElement | undefined): void {
  if (!control) return;
  key.preventDefault();
  control.focus({ preventScroll: true });
  control.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
