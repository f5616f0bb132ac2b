import { Component, input } from '@angular/core';

import { ForeignHtmlComponent } from '../shared/html/foreign-html.component';

/** Shows the text of a post or a comment. Scripts and videos are removed, because videos belong to the post's media. */
@Component({
  selector: 'app-post-html',
  imports: [ForeignHtmlComponent],
  template: '<app-foreign-html [html]="html()" [adapt]="adapt" />',
  styles: ':host { display: block; }',
})
export class PostHtmlComponent {
  readonly html = input.required<string | null | undefined>();

  protected adapt(content: DocumentFragment): void {
    for (const player of content.querySelectorAll('video, audio')) player.remove();
    for (const picture of content.querySelectorAll('img')) {
      picture.loading = 'lazy';
      // Reserves space for pictures without a height. Otherwise the feed would move when they load.
      if (!picture.hasAttribute('height') && !picture.style.height) {
        Object.assign(picture.style, { height: '15rem', objectFit: 'scale-down' });
      }
    }
    if (content.lastElementChild instanceof HTMLElement) content.lastElementChild.style.marginBottom = '0';
  }
}
