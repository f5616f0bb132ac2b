import { Component, effect, input, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { AnyEditor } from './editor';

/** In milliseconds: an answer that comes sooner is worth no word. */
const patience = 2000;

/**
 * Stands beside a field that saves itself, for an entry that isn't stored: a colleague has saved another, it is invalid, or the
 * server hasn't answered yet.
 */
@Component({
  selector: 'app-unsaved-entry',
  imports: [MatButton],
  template: `
    @if (isTold()) {
      <span class="unsaved" role="status">
        @if (editor().clashes(); as name) {
          Somebody else has just saved "{{ name }}".
        }
        Not saved yet
      </span>
    }
    @if (editor().waits()) {
      @let names = editor().unsaved();
      <button type="button" matButton [attr.aria-label]="'Save ' + names" (click)="editor().save()">Save</button>
      <button
        type="button"
        matButton
        [attr.aria-label]="'Show what is stored for ' + names"
        (click)="editor().giveUp()"
      >
        Show what is stored
      </button>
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
  /** Once it is told, it stays until the entry is stored. */
  protected readonly isTold = signal(false);

  constructor() {
    effect((onCleanup) => {
      const { saving, waits } = this.editor();
      if (waits() || !saving()) return this.isTold.set(waits());
      const late = setTimeout(() => this.isTold.set(true), patience);
      onCleanup(() => clearTimeout(late));
    });
  }
}
