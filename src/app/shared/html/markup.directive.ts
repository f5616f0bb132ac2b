import { Directive, input } from '@angular/core';

import { asMarkup } from './typed-text';

/**
 * Shows a short text of other people, which may contain HTML, in the console's own style. It is sanitised, stays inside its
 * box, and its links open a new tab.
 */
@Directive({
  selector: '[appMarkup]',
  host: {
    '[innerHTML]': 'appMarkup()',
    style: 'contain: paint; overflow-wrap: anywhere',
    '(click)': 'openApart($event)',
  },
})
export class MarkupDirective {
  readonly appMarkup = input.required({ transform: asMarkup });

  protected openApart({ target }: Event): void {
    const link = (target as Element).closest('a');
    if (link) Object.assign(link, { target: '_blank', rel: 'noopener noreferrer' });
  }
}
