import { Component, effect, ElementRef, inject, input } from '@angular/core';

import { safeFragment } from './safe-html';

const baseStyles = `
  img { max-width: 100%; object-fit: contain; }
  pre { white-space: pre-wrap; }
  blockquote { margin: 0.5em 0; padding-left: 1em; border-left: 2px solid #ccc; }
  style + p { margin-top: 0; }
`;

/**
 * Shows a mail, a document or other HTML with its own styles. It is sanitised and stands in a shadow tree, so its styles don't
 * affect the console. It can't draw outside of its box, and scrolls if it is too wide. For a few words use `appMarkup`.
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
  /** Changes the sanitised HTML before it is shown, for example to insert elements of the console. */
  readonly adapt = input<(content: DocumentFragment) => void>();

  constructor() {
    // The styles in a shadow tree can change its host element (`:host`). So a child holds the tree, and this element limits it.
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
