import { InputModalityDetector } from '@angular/cdk/a11y';
import { afterNextRender, booleanAttribute, Directive, ElementRef, inject, Injector, input } from '@angular/core';
import { MatExpansionPanel } from '@angular/material/expansion';

import { fields } from '../page/tab-stops';

/**
 * On what a button opens in the page to enter something new: who has pressed it types on in the first field, as in a dialog.
 * On a panel, this is so each time it is opened.
 */
@Directive({ selector: '[appTakesFocus]' })
export class TakesFocusDirective {
  readonly #input = inject(InputModalityDetector);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly appTakesFocus = input(true, { transform: booleanAttribute });

  constructor() {
    const injector = inject(Injector);
    const panel = inject(MatExpansionPanel, { self: true, optional: true });
    // One that is open from the start has not been pressed.
    const follow = () => panel?.opened.subscribe(() => afterNextRender(() => this.#focus(), { injector }));
    afterNextRender(() => (panel ? follow() : this.#focus()));
  }

  #focus(): void {
    if (!this.appTakesFocus() || this.#input.mostRecentModality === 'touch') return;
    // A panel hides what it holds while it begins to unfold.
    const hiding = this.#host.querySelector('.mat-expansion-panel-content')?.getAnimations() ?? [];
    for (const animation of hiding) animation.finish();
    this.#host.querySelector<HTMLElement>(fields)?.focus();
  }
}
