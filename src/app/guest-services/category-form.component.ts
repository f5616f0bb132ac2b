/*
 * Adds a service category or changes an existing one, depending on whether a category is passed
 * in. The form's `editor` drives the process: `prepare` turns the chosen picture into its stored
 * form, and `save` receives the result as `categoryImage` together with the form's values. After a
 * successful request, the service fetches the categories again so that lists show the change.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { EMPTY, map, tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { basedOn } from '../core/requests/version.model';
import { injectStoredPicture, type Picture } from '../shared/files/picture';
import { optional, required } from '../shared/forms/controls';
import { formParts } from '../shared/forms/form-parts';
import { panelEditor } from '../shared/forms/panel-editor';
import { editedRow } from '../shared/forms/edited-row';
import type { ServiceCategory } from './service.model';
import { ServicesService } from './services.service';

@Component({
  selector: 'services-manage-categories-form',
  imports: [formParts],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      <div class="field-row">
        <app-text-field
          label="Category Name"
          hint="A category needs an image too"
          [control]="form.controls.categoryName"
        />
      </div>
      <app-picture-field autoUpload plain removable label="Upload Image" [control]="form.controls.categoryImage" />
      <app-save-bar label="Submit" [editor]="editor" />
    </form>
  `,
})
export class ServicesManageCategoriesFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ServicesService);
  readonly #storedPicture = injectStoredPicture();

  /** The category to edit. Undefined for a new one. */
  readonly categorie = input<ServiceCategory>();

  /**
   * Only the name is required here. A missing image doesn't make the form invalid, but `save`
   * refuses it.
   */
  readonly form = new FormGroup({ categoryName: required(), categoryImage: optional<Picture>() });
  readonly editor = panelEditor({
    form: this.form,
    ...editedRow<ServiceCategory>(this.categorie, 'refServiceCategoryId', () => this.#service.categories.newest()),
    name: this.form.controls.categoryName,
    kept: () => ({ categoryImage: this.form.value.categoryImage }),
    prepare: ({ categoryImage }) => this.#storedPicture(categoryImage),
    save: ({ categoryName }, stored, categoryImage) => {
      // Without an image, no request is sent. `EMPTY` completes without a value, and returning
      // here also skips the new fetch of the categories.
      if (!categoryImage) {
        void this.#notices.show('No New File - Process Form');
        return EMPTY;
      }
      const category = { categoryName: categoryName!, categoryImage, providerId: null };
      // A stored row means an update: its id is added, and `basedOn` receives the row that the
      // change started from. Otherwise the category is added, and the reply is reduced to its
      // message.
      const saving = stored
        ? this.#service.updateServiceItemCategory(
            basedOn(stored, { ...category, refServiceCategoryId: stored.refServiceCategoryId }),
          )
        : this.#service.addServiceItemCategory(category).pipe(map(({ message }) => message));
      // The fetch is inside `tap`, so it runs when the request delivers a value and not when it
      // fails.
      return saving.pipe(tap(() => this.#service.fetchServiceCategoriesByProvider()));
    },
  });
}
