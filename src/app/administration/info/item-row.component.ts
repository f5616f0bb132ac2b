/*
 * Shows a caption with a value, as markup if `formatted` is set and as plain text otherwise. An
 * empty value takes the plain branch even when formatted, so the fallback text appears. The host's
 * title attribute is removed, which avoids a browser tooltip.
 */
import { Component, input } from '@angular/core';

import { MarkupDirective } from '../../shared/html/markup.directive';

/** A value of an information item with its caption. */
@Component({
  selector: 'item-row',
  imports: [MarkupDirective],
  host: { '[attr.title]': 'null' },
  template: `
    <b>{{ title() }}: </b>
    @if (formatted() && value()) {
      <div [appMarkup]="value()"></div>
    } @else {
      <span>{{ value() || 'Not Avalible' }}</span>
    }
  `,
  styles: `
    :host {
      display: block;
      overflow-wrap: anywhere;
    }
    div ::ng-deep {
      p {
        margin: 0.25rem 0;
      }
      img {
        max-width: 100%;
        height: auto;
      }
    }
  `,
})
export class ItemRowComponent {
  readonly title = input.required<string>();
  readonly value = input.required<string | null>();
  readonly formatted = input(false);
}
