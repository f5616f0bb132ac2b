import { Component, DOCUMENT, inject, Injector } from '@angular/core';
import { RouterOutlet } from '@angular/router';

import { noteLeaving } from './core/routing/failed-navigation';

@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  template: '<router-outlet />',
})
export class AppComponent {
  readonly title = 'app';

  constructor() {
    noteLeaving();
    const document = inject(DOCUMENT);
    document.addEventListener('wheel', leaveNumber, { passive: true });
    document.defaultView!.addEventListener('keydown', leaveToWord, { capture: true });
    const injector = inject(Injector);
    if (!CSS.supports('field-sizing', 'content'))
      void import('./shared/forms/growing-texts').then(({ growTexts }) => growTexts(injector), console.warn);
  }
}

/**
 * While a word is being composed, as in Japanese, its keys are not the console's: Enter ends the word and sends nothing. Of
 * the last one, Safari says so by this code alone.
 */
function leaveToWord(press: KeyboardEvent): void {
  if (press.isComposing || press.keyCode === 229) press.stopImmediatePropagation();
}

/** Who scrolls a form over the number typed last means the form: the browser would change the number. */
function leaveNumber({ target }: Event): void {
  if (target instanceof HTMLInputElement && target.type === 'number') target.blur();
}
