import { Component, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { AnyEditor } from './editor';

/** Says which of the user's entries would replace what a colleague has just saved. */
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
    /* It has no place beside its neighbours, and is heard all the same. */
    span:empty {
      position: absolute;
    }
  `,
})
export class ClashComponent {
  readonly editor = input.required<AnyEditor>();
}
