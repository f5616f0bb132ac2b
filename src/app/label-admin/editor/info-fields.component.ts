/*
 * Shows a button for each additional text of a label and one more for adding a text. Both kinds
 * open the same dialog through setAddInfo, and the dialog does the saving. The buttons are derived
 * from the label input, so they change when the parent passes in an updated label.
 */
import { Component, computed, input } from '@angular/core';

import type { AdditionalInfoField, Label } from '../../labels/label.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { byText } from '../../shared/lists/by-text';
import { buttonParts } from '../../shared/page/button-parts';

/**
 * The import inside the function keeps the dialog's code out of this module until it is needed.
 */
const infoFieldDialog = lazyDialog(() => import('./info-field.dialog'));

/** Edits the list of additional texts that each value of a label can have. */
@Component({
  selector: 'app-info-fields',
  imports: [buttonParts],
  template: `
    <section>
      <h2>Texts for Messages</h2>
      <p class="note">Each value can have texts for messages, for example directions or a door code.</p>
      <div class="buttons">
        @for (field of fields(); track field.lnktagadditionalinfoId) {
          <button matButton="tonal" type="button" (click)="setAddInfo(field)">
            <mat-icon svgIcon="edit" />{{ field.infolabel }}
          </button>
        }
        <button matButton="outlined" type="button" (click)="setAddInfo({})"><mat-icon svgIcon="add" />Add Text</button>
      </div>
    </section>
  `,
  styleUrl: './editor.scss',
  styles: '.buttons { display: flex; flex-wrap: wrap; gap: 0.5rem; }',
})
export class InfoFieldsComponent {
  readonly #dialogs = injectDialogs();

  readonly label = input.required<Label>();

  /**
   * The array is copied first because sort works in place and would change the label that the
   * parent owns.
   */
  readonly fields = computed(() => [...(this.label().addInfo ?? [])].sort(byText(({ infolabel }) => infolabel)));

  setAddInfo(field: AdditionalInfoField): void {
    // An empty field gives the dialog only a tagId, which it treats as a new text.
    void this.#dialogs.open(infoFieldDialog, { ...field, tagId: this.label().tagId });
  }
}
