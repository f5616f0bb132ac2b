/*
 * Renders a given text as HTML or as plain text with its line breaks kept, under a short heading.
 */
import { booleanAttribute, Component, input } from '@angular/core';

import { ForeignHtmlComponent } from '../../shared/html/foreign-html.component';

/** Shows the newest version of a text beside the field that the user has edited, for comparison. */
@Component({
  selector: 'app-newest-text',
  imports: [ForeignHtmlComponent],
  template: `
    @if (text(); as now) {
      <strong>The new text without your changes:</strong>
      @if (isHtml()) {
        <app-foreign-html [html]="now" />
      } @else {
        <p>{{ now }}</p>
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 0.25rem;
      padding: 0.5rem 1rem;
      border-left: 3px solid var(--warning);
      font: var(--mat-sys-body-medium);
    }
    :host(:empty) {
      display: none;
    }
    strong {
      color: var(--warning);
      font-weight: 500;
    }
    p {
      margin: 0;
      white-space: pre-wrap;
      overflow-wrap: anywhere;
    }
  `,
})
export class NewestTextComponent {
  /**
   * The input must be bound, but null, undefined and an empty string are all fine: nothing is
   * rendered then, and the `:empty` style hides the border and padding too.
   */
  readonly text = input.required<string | null | undefined>();
  /**
   * The bare attribute is enough to turn this on, because its empty string is read as true.
   */
  readonly isHtml = input(false, { transform: booleanAttribute });
}
