import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';

/** An icon that says something by itself: its text is the tooltip and, unless there is a `label`, the accessible name. */
@Component({
  selector: 'app-mark',
  imports: [MatIcon],
  hostDirectives: [{ directive: MatTooltip, inputs: ['matTooltip: text'] }],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'img', '[attr.aria-label]': 'label() || text()' },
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
  readonly label = input('');
}
