/*
 * Shows the console's terms in one panel per group, with a text field for each term, and saves the
 * replacements. Loading first creates a control per term key, then fills the controls from the
 * same groups. Saving writes the words back into copies of the loaded groups, so the request has
 * the same structure as the response.
 */
import { Component, inject } from '@angular/core';
import { type FormControl, FormRecord, Validators } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { type TranslationGroup, TranslationService } from '../../core/translation.service';
import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';

/**
 * Needed because the form is one flat record, while the terms arrive nested in groups.
 */
const entriesOf = (groups: TranslationGroup[]) => groups.flatMap(({ items }) => items);

/** Lets the customer replace terms of the console, e.g. "Resident" for "Guest". */
@Component({
  selector: 'app-translate',
  imports: [formParts, MatExpansionModule],
  template: `
    <app-page heading="Translate" detail="Your words hold from the next sign-in" [loading]="editor.loading()">
      <form [formGroup]="form" [appForm]="editor">
        <mat-accordion class="panels" displayMode="flat">
          @for (group of editor.stored(); track group.group) {
            <mat-expansion-panel [expanded]="$first">
              <mat-expansion-panel-header
                ><mat-panel-title>{{ group.group }}</mat-panel-title></mat-expansion-panel-header
              >
              <div class="field-row">
                @for (item of group.items; track item.key) {
                  <app-text-field [label]="item.description || item.key" [control]="form.controls[item.key]!" />
                }
              </div>
            </mat-expansion-panel>
          }
        </mat-accordion>
        <app-save-bar label="Submit" [editor]="editor" />
      </form>
    </app-page>
  `,
  styles: `
    .field-row {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(15rem, 100%), 1fr));
      padding-top: 0.375rem;
    }
  `,
})
export class TranslateComponent {
  readonly #notices = inject(NoticeService);
  readonly #translate = inject(TranslationService);

  readonly form = new FormRecord<FormControl<string>>({});
  readonly editor = new Editor({
    form: this.form,
    // The fields are added in tap, before the groups reach the editor. The template asserts that a
    // control exists for each key and would otherwise bind to undefined.
    load: () => this.#translate.getGrouped().pipe(tap((groups) => this.#addFields(groups))),
    // Keys share one namespace across the groups. If two groups had the same key, they would share
    // a control and the later value would fill it.
    values: (groups: TranslationGroup[]) => Object.fromEntries(entriesOf(groups).map(({ key, value }) => [key, value])),
    // Copies groups and items instead of changing the loaded ones. Other fields of an item are
    // sent as they came, and without loaded groups the list is empty.
    save: (words, groups = []) =>
      this.#translate.saveTranslate(
        groups.map((group) => ({ ...group, items: group.items.map((item) => ({ ...item, value: words[item.key]! })) })),
      ),
    saved: () => this.#notices.show('Translations Saved'),
  });

  #addFields(groups: TranslationGroup[]): void {
    for (const { key } of entriesOf(groups)) {
      // A key that is already present keeps its control on a later load, so the text field bound
      // to it stays connected. A word of 100 characters is valid, one of 101 is not.
      if (!this.form.contains(key)) this.form.addControl(key, preset('', Validators.maxLength(100)));
    }
  }
}
