import { Component, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { AnyEditor } from './editor';

/** Warns of an edit conflict: it names the fields that a colleague has just saved while the user was changing them. */
@Component({
  selector: 'app-clash',
  imports: [MatButton],
  template: `
    @let names = editor().clashes();
    <span role="status">
      @if (names) {
        Somebody else has just saved {{ names }}. Your entries are still here.
      }
    </span>
    @if (names) {
      <button type="button" matButton (click)="editor().takeStored()">Show what is stored</button>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    span {
      padding-block: 0.25rem;
      color: var(--warning);
    }
    /* An empty status must stay in the page for screen readers, but takes no space. */
    span:empty {
      position: absolute;
    }
  `,
})
export class ClashComponent {
  readonly editor = input.required<AnyEditor>();
}
