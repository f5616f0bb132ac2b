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
      void import('./shared/fields/growing-texts').then(({ growTexts }) => growTexts(injector), console.warn);
  }
}

/**
 * Ignores keys that belong to a word that is still being composed, e.g. in Japanese: there, Enter completes the word and must
 * not send a form. Safari marks the last of these keys only by the code 229.
 */
function leaveToWord(press: KeyboardEvent): void {
  if (press.isComposing || press.keyCode === 229) press.stopImmediatePropagation();
}

/** Takes the focus from a number field when the user scrolls. Otherwise the browser would change the number. */
function leaveNumber({ target }: Event): void {
  if (target instanceof HTMLInputElement && target.type === 'number') target.blur();
}
