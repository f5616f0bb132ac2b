import { Component, input } from '@angular/core';

/**
 * A thin progress bar. Give it an `aria-label`. Angular Material's progress bar is much larger, and this one is needed on the
 * first page.
 */
@Component({
  selector: 'app-progress',
  host: { role: 'progressbar', '[attr.aria-valuenow]': 'value()', '[style.--done]': '(value() ?? 40) / 100' },
  template: '',
  styles: `
    :host {
      display: block;
      width: 100%;
      height: 0.25rem;
      overflow: hidden;
      color: var(--progress-color, var(--mat-sys-primary));
      background: color-mix(in srgb, currentColor 20%, transparent);
    }
    :host::before {
      content: '';
      display: block;
      height: 100%;
      background: currentColor;
      transform: scaleX(var(--done));
      transform-origin: left;
      transition: transform 250ms;
    }
    :host(:not([aria-valuenow]))::before {
      animation: pass 1.4s ease-in-out infinite;
    }
    @keyframes pass {
      from {
        translate: -40%;
      }
      to {
        translate: 100%;
      }
    }
  `,
})
export class ProgressComponent {
  /** In percent. Without a value, the bar only shows that something is loading. */
  readonly value = input<number | null>();
}
