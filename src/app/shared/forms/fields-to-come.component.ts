import { InputModalityDetector } from '@angular/cdk/a11y';
import {
  afterNextRender,
  ApplicationRef,
  booleanAttribute,
  Component,
  effect,
  ElementRef,
  inject,
  input,
} from '@angular/core';
import { filter, firstValueFrom } from 'rxjs';

import { stopsOf } from '../page/tab-stops';

/**
 * Stands behind a choice that brings further fields, `while` these or the choice's own list are on their way. Who goes on with
 * the Tab key stays here until then, and so does what they type, instead of being led past the fields to "Cancel". In the
 * `@loading` of a form that a button opens in the page, it is marked `opened`.
 */
@Component({
  selector: 'app-fields-to-come',
  template: '',
  host: {
    '[attr.aria-busy]': 'while() || hasFocus || null',
    '(document:focusin)': 'hasFocus = $event.target === host',
    '[attr.role]': "while() ? 'status' : null",
    '[attr.aria-label]': "while() ? 'Loading' : null",
    '[tabIndex]': 'while() ? 0 : -1',
  },
  styles: ':host { position: absolute; }',
})
export class FieldsToComeComponent {
  readonly #app = inject(ApplicationRef);
  protected readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected hasFocus = false;

  readonly while = input(true);
  readonly opened = input(false, { transform: booleanAttribute });

  constructor() {
    const isByFinger = inject(InputModalityDetector).mostRecentModality === 'touch';
    afterNextRender(() => this.opened() && !isByFinger && this.host.focus());
    effect(() => {
      if (!this.while() && this.hasFocus) void this.#leadOn();
    });
  }

  async #leadOn(): Promise<void> {
    // What was typed is chosen once the list is there, and may ask for more.
    await firstValueFrom(this.#app.isStable.pipe(filter(Boolean)));
    if (this.while() || !this.hasFocus) return;
    const isNext = (stop: Element) => this.host.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING;
    (stopsOf(this.host).find(isNext) ?? document.body).focus();
  }
}
