import { Component, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

/** An icon with a meaning. The text is its tooltip and its name for screen readers. It is light enough for long lists. */
@Component({
  selector: 'app-mark',
  imports: [MatIcon],
  host: { role: 'img', '[title]': 'text()' },
  template: `<mat-icon [svgIcon]="icon()" aria-hidden="true" />`,
  styles: `
    :host {
      display: inline-flex;
      vertical-align: middle;
    }
    mat-icon {
      width: 1.125rem;
      height: 1.125rem;
      overflow: visible;
    }
  `,
})
export class MarkComponent {
  readonly icon = input.required<string>();
  readonly text = input.required<string>();
}
