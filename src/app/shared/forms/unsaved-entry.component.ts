import { Component, output } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { keepUnsaved } from './may-leave';

/** Stands beside a field that saves itself while its entry isn't stored. */
@Component({
  selector: 'app-unsaved-entry',
  imports: [MatButton],
  template: `
    <span class="unsaved" role="status">Not saved yet</span>
    <button type="button" matButton (click)="save.emit()">Save</button>
    <button type="button" matButton (click)="takeStored.emit()">Show what is stored</button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
    }
    span {
      margin-inline-end: 0.5rem;
    }
  `,
})
export class UnsavedEntryComponent {
  readonly save = output();
  readonly takeStored = output();

  constructor() {
    keepUnsaved(() => true);
  }
}
