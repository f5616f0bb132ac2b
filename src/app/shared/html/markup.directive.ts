import { Directive, input } from '@angular/core';

import { asMarkup } from './typed-text';

/**
 * A few lines that somebody else has written, as markup or typed, in the console's own look: sanitised, kept inside their
 * box, links in a new tab.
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
