/*
 * Shows a number as a small badge, cut to '999+' above 999, while its label for screen readers
 * keeps the exact value.
 */
import { Component, input } from '@angular/core';

/** The number of things that wait for the user in an area. */
@Component({
  selector: 'app-count',
  host: { '[attr.aria-label]': 'value() + " waiting"', role: 'img' },
  template: `{{ value() > 999 ? '999+' : value() }}`,
  styles: `
    :host {
      min-width: 1.125rem;
      padding: 0 0.3125rem;
      box-sizing: border-box;
      border-radius: 1rem;
      color: var(--warning);
      background: var(--warning-container);
      font: var(--mat-sys-label-small);
      font-weight: 700;
      line-height: 1.125rem;
      text-align: center;
    }
  `,
})
export class CountComponent {
  /**
   * Zero is shown as 0, so a parent that wants no badge then must leave the element out, as the
   * bottom bar does.
   */
  readonly value = input.required<number>();
}
