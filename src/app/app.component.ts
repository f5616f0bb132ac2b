import { Component, DOCUMENT, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';

@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  template: '<router-outlet />',
})
export class AppComponent {
  readonly title = 'app';

  constructor() {
    inject(DOCUMENT).addEventListener('wheel', leaveNumber, { passive: true });
  }
}

/** Who scrolls a form over the number typed last means the form: the browser would change the number. */
function leaveNumber({ target }: Event): void {
  if (target instanceof HTMLInputElement && target.type === 'number') target.blur();
}
