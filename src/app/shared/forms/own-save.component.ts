import { Component, inject, input } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { buttonParts } from '../page/button-parts';
import type { AnyEditor } from './editor';

/**
 * A "Save" button at the end of a field that has its own `Editor`. It is highlighted while the field is unsaved. The field
 * itself should say so too, in a hint with the class `unsaved`.
 */
@Component({
  selector: 'app-own-save',
  imports: [buttonParts],
  // A click on the button must not open the select field around it.
  host: { '[class.unsaved-input]': 'editor().changed()', '(click)': '$event.stopPropagation()' },
  template: `
    <button
      type="button"
      matIconButton
      [attr.aria-label]="label()"
      [matTooltip]="label()"
      [disabled]="editor().invalid()"
      (click)="save()"
    >
      <mat-icon [svgIcon]="icon()" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      margin-inline-start: 0.375rem;
    }
    :host(.unsaved-input) button {
      border-radius: 0.25rem;
      background: var(--mat-sys-primary);
      color: var(--mat-sys-on-primary);
    }
  `,
})
export class OwnSaveComponent {
  readonly #notices = inject(NoticeService);

  readonly label = input.required<string>();
  readonly icon = input('save');
  readonly editor = input.required<AnyEditor>();

  protected save(): void {
    if (this.editor().changed()) void this.editor().save();
    else void this.#notices.show('Nothing has changed');
  }
}
