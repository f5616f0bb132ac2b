import { ApplicationRef, Component, effect, ElementRef, inject, input } from '@angular/core';
import { filter, firstValueFrom } from 'rxjs';

import { stopsOf } from '../typing/typing';

/**
 * Stands behind a choice that brings further fields, `while` these or the choice's own list are on their way. Who goes on with
 * the Tab key stays here until then, and so does what they type, instead of being led past the fields to "Cancel".
 */
@Component({
  selector: 'app-fields-to-come',
  template: '',
  host: {
    role: 'status',
    'aria-label': 'Loading',
    '[tabIndex]': 'while() ? 0 : -1',
  },
  styles: ':host { position: absolute; }',
})
export class FieldsToComeComponent {
  readonly #app = inject(ApplicationRef);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly while = input.required<boolean>();

  constructor() {
    effect(() => {
      if (!this.while() && this.#isFocused()) void this.#leadOn();
    });
  }

  async #leadOn(): Promise<void> {
    // What was typed is chosen once the list is there, and may ask for more.
    await firstValueFrom(this.#app.isStable.pipe(filter(Boolean)));
    if (this.while() || !this.#isFocused()) return;
    const isNext = (stop: Element) => this.#host.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING;
    (stopsOf(this.#host).find(isNext) ?? document.body).focus();
  }

  #isFocused(): boolean {
    return document.activeElement === this.#host;
  }
}
