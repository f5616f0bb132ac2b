import { afterEveryRender, Component, DOCUMENT, ElementRef, inject } from '@angular/core';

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
    /* On a phone, notices and save buttons are at the bottom. The newest card is above them. There is no room for the others. */
    @media (width <= 48.125em) {
      :host {
        bottom: calc(var(--foot) + var(--notice-height) + 0.5rem);
      }
      app-notify-item:not(:last-child) {
        display: none;
      }
    }
  `,
})
export class NotifyContainerComponent {
  readonly notify = inject(NotifyService);

  constructor() {
    const document = inject(DOCUMENT);
    const { style } = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // While a card is shown, its progress bar is rendered several times a second. So the cards soon follow a change of the notice.
    afterEveryRender({
      earlyRead: () => document.querySelector('mat-snack-bar-container')?.clientHeight ?? 0,
      write: (height) => style.setProperty('--notice-height', `${height}px`),
    });
  }
}
