import { Component, inject } from '@angular/core';

import { NotifyService } from '../../core/notices/notify.service';
import { NotifyItemComponent } from './notify-item.component';

/** The notify cards in the corner of the window. New cards appear above the others. */
@Component({
  selector: 'app-notify-container',
  imports: [NotifyItemComponent],
  template: `
    @for (item of notify.notifyArray; track item.index) {
      <app-notify-item [item]="item" />
    }
  `,
  styles: `
    :host {
      position: fixed;
      bottom: 1rem;
      left: 1rem;
      z-index: 1001;
      display: flex;
      flex-direction: column-reverse;
      gap: 0.5rem;
    }
    /* On a phone, notices and save buttons are at the bottom. */
    @media (width <= 48.125em) {
      :host {
        top: 3.75rem;
        bottom: auto;
      }
    }
  `,
})
export class NotifyContainerComponent {
  readonly notify = inject(NotifyService);
}
