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
 * Holds the keyboard focus while further fields are loading (`while`), so that the Tab key doesn't skip them. When they appear,
 * the focus moves to the first one. Put it after the select field that decides which fields follow. In the `@loading` block of
 * a form that a button opens, add the attribute `opened`: it then takes the focus at once.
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
    // Text typed into the select field is applied when its list has loaded. This can load more fields.
    await firstValueFrom(this.#app.isStable.pipe(filter(Boolean)));
    if (this.while() || !this.hasFocus) return;
    const isNext = (stop: Element) => this.host.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING;
    (stopsOf(this.host).find(isNext) ?? document.body).focus();
  }
}
