/*
 * Creates a sub-category, or changes the title and picture of a stored one, depending on whether
 * the input holds a row. The editor gets the stored row through editedRow, prepares the picture
 * and calls `save`, which leaves the choice between the two requests to `#send`. Both kinds of
 * reply are reduced to a single row, which `saved` passes to the parent.
 */
import { Component, inject, input, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map, type Observable, tap } from 'rxjs';

import { basedOn } from '../../core/requests/version.model';
import { injectStoredPicture, type Picture } from '../../shared/files/picture';
import { optional, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { panelEditor } from '../../shared/forms/panel-editor';
import { editedRow } from '../../shared/forms/edited-row';
import { AdministrationService } from '../administration.service';
import { type GuestInfoSubCategory, infoCategories } from './info.model';

@Component({
  selector: 'app-sub-category-form',
  imports: [formParts],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      @if (subCategory(); as stored) {
        <b>Category : {{ stored.category }}</b>
      } @else {
        <span
          >After creating a new sub-category, a dummy item will be created. Please return to the "View Info" tab to edit
          it and add more items to the section.</span
        >
      }
      <div class="field-row">
        <app-text-field label="Title" [control]="form.controls.title" />
        @if (!subCategory()) {
          <app-select-field label="Category" [control]="form.controls.category" [options]="categories" />
        }
      </div>
      <app-picture-field plain [control]="form.controls.titleimage" />
      <app-save-bar [label]="subCategory() ? 'Update' : 'Create'" [editor]="editor">
        @if (!subCategory()) {
          <button matButton type="button" (click)="editor.startOver()">Reset</button>
        }
      </app-save-bar>
    </form>
  `,
})
export class SubCategoryFormComponent {
  readonly #administration = inject(AdministrationService);
  readonly #storedPicture = injectStoredPicture();
  protected readonly categories = infoCategories;

  /** Undefined for a new sub-category. */
  readonly subCategory = input<GuestInfoSubCategory>();
  readonly saved = output<GuestInfoSubCategory>();

  /**
   * The category is required even while editing, when the template shows it as text without a
   * field. The control then depends on the value from the stored row.
   */
  readonly form = new FormGroup({ title: required(), category: required(), titleimage: optional<Picture>() });
  readonly editor = panelEditor({
    form: this.form,
    ...editedRow<GuestInfoSubCategory>(this.subCategory, 'customerInfoCategoryId', () =>
      this.#administration.getInfoTitles(),
    ),
    name: this.form.controls.title,
    // A text in titleimage is not a newly chosen picture, so null is passed on in its place. If
    // the prepared result is null or undefined, `save` sends an empty titleImage.
    prepare: ({ titleimage }) => this.#storedPicture(typeof titleimage === 'string' ? null : titleimage),
    // The parent is told just when the reply contains a row. The category goes to `#send`
    // separately because an update doesn't send it.
    save: ({ title, category }, stored, image) =>
      this.#send({ title: title!, titleImage: image ?? '' }, category!, stored).pipe(
        tap((reply) => reply && this.saved.emit(reply)),
        map(() => (stored ? 'Title Updated' : '')),
      ),
  });

  #send(
    fields: { title: string; titleImage: string },
    category: string,
    stored?: GuestInfoSubCategory,
  ): Observable<GuestInfoSubCategory | undefined> {
    // An update sends the stored row's id and no category. Creating replies with an array, of
    // which the first entry is taken; an empty array gives undefined, and `saved` then stays
    // silent.
    return stored
      ? this.#administration.updateTitleInfo(
          basedOn(stored, { ...fields, customerInfoCategoryId: stored.customerInfoCategoryId }),
        )
      : this.#administration.createSubCategory({ ...fields, category }).pipe(map(([created]) => created));
  }
}
