import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';

import { keepUnsaved } from './may-leave';

/**
 * The button at the end of a field that is saved by itself. While the field is unsaved it stands out, and the page isn't
 * left without a question; the field says it in words, with a hint of the class `unsaved`.
 */
@Component({
  selector: 'app-own-save',
  imports: [MatIcon, MatIconButton, MatTooltip],
  // A click must not open the field that the button stands in.
  host: { '[class.due]': 'unsaved()', '(click)': '$event.stopPropagation()' },
  template: `
    <button
      type="button"
      matIconButton
      [attr.aria-label]="label()"
      [matTooltip]="label()"
      [disabled]="disabled()"
      (click)="save.emit()"
    >
      <mat-icon [svgIcon]="icon()" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      margin-inline-start: 0.375rem;
    }
    :host(.due) button {
      border-radius: 0.25rem;
      background: var(--mat-sys-primary);
      color: var(--mat-sys-on-primary);
    }
  `,
})
export class OwnSaveComponent {
  readonly label = input.required<string>();
  readonly icon = input('save');
  readonly unsaved = input(false);
  readonly disabled = input(false);
  readonly save = output();

  constructor() {
    keepUnsaved(this.unsaved);
  }
}
