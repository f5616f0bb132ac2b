import { Component, input } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { AnyEditor } from './editor';

/** Stands beside a field that saves itself, for an entry that waits: a colleague has saved another, or it is invalid. */
@Component({
  selector: 'app-unsaved-entry',
  imports: [MatButton],
  template: `
    @if (editor().waits()) {
      <span class="unsaved" role="status">
        @if (editor().clashes(); as name) {
          Somebody else has just saved "{{ name }}".
        }
        Not saved yet
      </span>
      <button type="button" matButton (click)="editor().save()">Save</button>
      <button type="button" matButton (click)="editor().giveUp()">Show what is stored</button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
    }
    :host(:empty) {
      display: none;
    }
    span {
      margin-inline-end: 0.5rem;
    }
  `,
})
export class UnsavedEntryComponent {
  readonly editor = input.required<AnyEditor>();
}
