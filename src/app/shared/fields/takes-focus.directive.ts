import { InputModalityDetector } from '@angular/cdk/a11y';
import { afterNextRender, booleanAttribute, Directive, ElementRef, inject, Injector, input } from '@angular/core';
import { MatExpansionPanel } from '@angular/material/expansion';

import { fields } from '../page/tab-stops';

/**
 * Focuses the first field of a form that a button opens in the page, as in a dialog. On an expansion panel, it does so each
 * time the panel is opened. Not on a touch screen, where the keyboard would cover the form.
 */
@Directive({ selector: '[appTakesFocus]' })
export class TakesFocusDirective {
  readonly #input = inject(InputModalityDetector);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly appTakesFocus = input(true, { transform: booleanAttribute });

  constructor() {
    const injector = inject(Injector);
    const panel = inject(MatExpansionPanel, { self: true, optional: true });
    // A panel that is open from the start must not take the focus, because the user hasn't opened it.
    const follow = () => panel?.opened.subscribe(() => afterNextRender(() => this.#focus(), { injector }));
    afterNextRender(() => (panel ? follow() : this.#focus()));
  }

  #focus(): void {
    if (!this.appTakesFocus() || this.#input.mostRecentModality === 'touch') return;
    // Fields can't be focused while the panel is opening, so finish its animation.
    const hiding = this.#host.querySelector('.mat-expansion-panel-content')?.getAnimations() ?? [];
    for (const animation of hiding) animation.finish();
    this.#host.querySelector<HTMLElement>(fields)?.focus();
  }
}
