/*
 * Gives the operators' routes a centred column that scrolls on its own, and makes sure that the
 * icons service exists before they are shown.
 */
import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';

import { IconsService } from '../shared/page/icons.service';

/** The layout of the operators' pages. They don't use the console's navigation. */
@Component({
  selector: 'app-operators-frame',
  imports: [RouterOutlet],
  template: '<main><router-outlet /></main>',
  styleUrl: '../main-layout/font.css',
  styles: `
    :host {
      display: block;
      height: 100dvh;
      overflow: auto;
    }
    main {
      max-width: 60rem;
      margin-inline: auto;
    }
  `,
})
export class OperatorsFrameComponent {
  constructor() {
    // The instance isn't kept. Injecting it is enough to have the service created.
    inject(IconsService);
  }
}
