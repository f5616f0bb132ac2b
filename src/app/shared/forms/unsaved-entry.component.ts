import { Component, effect, input, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';

import type { AnyFieldEditor } from './field-editor';

/** "Not saved yet" is shown only if the answer takes longer than this. In milliseconds. */
const patience = 2000;

/**
 * Put it beside a field that saves itself. It says that the value isn't saved yet: because it is invalid, because a colleague
 * has changed it too, or because the server hasn't answered. In the first two cases, it has buttons to save or discard the
 * value.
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
  readonly editor = input.required<AnyFieldEditor>();
  /** Whether the message is shown. It stays until the value is saved or discarded. */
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
