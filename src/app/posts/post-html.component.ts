import { Component, input } from '@angular/core';

import { ForeignHtmlComponent } from '../shared/html/foreign-html.component';

/** The text of a post or a comment. Nothing in it runs or plays: videos belong to the post's media. */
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
      // One that doesn't say its height would push the feed down when it comes.
      if (!picture.hasAttribute('height') && !picture.style.height) {
        Object.assign(picture.style, { height: '15rem', objectFit: 'scale-down' });
      }
    }
    if (content.lastElementChild instanceof HTMLElement) content.lastElementChild.style.marginBottom = '0';
  }
}
