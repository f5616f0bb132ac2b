import { Component } from '@angular/core';

import { ProgressComponent } from '../page/progress.component';

/** Shown instead of a dialog while its code is loading. */
@Component({
  selector: 'app-empty-frame',
  imports: [ProgressComponent],
  template: '<app-progress aria-label="Loading the dialog" />',
  styles: `
    :host {
      display: block;
      width: min(20rem, 100vw - 2rem);
      padding: 3rem 2rem;
      box-sizing: border-box;
      border-radius: 0.875rem;
      background: var(--mat-sys-surface-container-lowest);
      box-shadow: var(--mat-sys-level4);
    }
  `,
})
export class EmptyFrameComponent {}
