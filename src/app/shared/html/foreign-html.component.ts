import { Component, effect, ElementRef, inject, input } from '@angular/core';

import { safeFragment } from './safe-html';

const baseStyles = `
  img { max-width: 100%; object-fit: contain; }
  pre { white-space: pre-wrap; }
  blockquote { margin: 0.5em 0; padding-left: 1em; border-left: 2px solid #ccc; }
  style + p { margin-top: 0; }
`;

/**
 * A mail, a document or any other HTML that brings its own look. Nothing in it runs, its styles and the console's don't
 * meet, and it can't draw outside this box; what is too wide scrolls. For a line of markup there is `appMarkup`.
 */
@Component({
  selector: 'app-foreign-html',
  template: '',
  styles: `
    :host {
      display: block;
      overflow: auto;
      overflow-wrap: break-word;
      contain: content;
      isolation: isolate;
    }
  `,
})
export class ForeignHtmlComponent {
  readonly html = input.required<string | null | undefined>();
  /** Puts the host's own elements into the HTML, after it has been sanitised. */
  readonly adapt = input<(content: DocumentFragment) => void>();

  constructor() {
    // The content can style the element that holds its shadow tree; so that is not the one that confines it.
    const holder = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.appendChild(document.createElement('div'));
    const tree = holder.attachShadow({ mode: 'open' });
    const base = Object.assign(document.createElement('style'), { textContent: baseStyles });
    effect(() => {
      const content = safeFragment(this.html() ?? '');
      this.adapt()?.(content);
      tree.replaceChildren(base, content);
    });
  }
}
