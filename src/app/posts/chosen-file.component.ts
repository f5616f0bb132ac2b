import { Component, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { previewOf } from '../shared/files/chosen-file';

/** Shows a chosen file with its name, and as a picture if it is one. The content of this element appears after the name. */
@Component({
  selector: 'app-chosen-file',
  imports: [MatIcon],
  template: `
    @if (preview()) {
      <img alt="" [src]="preview()" />
    }
    <mat-icon svgIcon="attachment" />
    <b>{{ file().name }}</b>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 0.5rem;
    }
    img {
      width: 5rem;
      height: 3.75rem;
      border-radius: 0.375rem;
      object-fit: cover;
    }
    mat-icon {
      flex: none;
    }
    b {
      min-width: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class ChosenFileComponent {
  readonly file = input.required<File>();
  protected readonly preview = previewOf(this.file);
}
