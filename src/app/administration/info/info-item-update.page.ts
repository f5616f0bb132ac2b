/*
 * Edits one stored information item, including its picture or video. The editor loads the item by
 * its id and turns it into form values; a save first prepares the picture, then sends the request
 * and hands the resulting values to `saved`. Removing the image takes a separate path: after a
 * confirmation it goes to the server at once, without a save, and the form and the editor are
 * updated afterwards.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { basedOn } from '../../core/requests/version.model';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { MediaFieldsComponent, mediaOf } from '../../shared/files/media-fields.component';
import { injectStoredPicture } from '../../shared/files/picture';
import { optional, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { asMarkup } from '../../shared/html/typed-text';
import { AdministrationService } from '../administration.service';
import { infoItemControls } from './info-item-form';
import type { GuestInfoItem } from './info.model';

@Component({
  selector: 'app-info-item-update',
  imports: [formParts, MediaFieldsComponent],
  templateUrl: './info-item-update.page.html',
  styles: 'section > app-text-field { margin: 0.375rem 0 0.875rem; }',
})
export class InfoItemUpdateComponent {
  readonly #administration = inject(AdministrationService);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #storedPicture = injectStoredPicture();

  readonly infoId = input.required<string>();

  protected readonly subCategories = new LoadedList(() => this.#administration.getInfoTitles());
  readonly form = new FormGroup({
    ...infoItemControls(),
    description: required(),
    customerInfoCategoryId: optional<number>(),
  });
  readonly editor = new Editor<typeof this.form, GuestInfoItem, Partial<GuestInfoItem>, string | null>({
    form: this.form,
    // A required input throws when it is read before it has a value, so infoId is read inside this
    // function and not during construction.
    load: () => this.#administration.getSingleCustomerInformation(this.infoId()),
    values: (item: GuestInfoItem) => ({
      ...item,
      description: asMarkup(item.description),
      media: mediaOf(item.itemimage, item.itemVideoLink, this.form.controls.media.value),
    }),
    captions: () => ({ description: 'Description', media: 'Media' }),
    prepare: ({ media, itemimage }) => this.#storedPicture(media === 'video' ? null : itemimage),
    // The picture in the request is `image`, the result of `prepare`, so the form's own itemimage
    // is taken out of the fields. With media 'image' the videoLink becomes null; with 'video' the
    // link is sent and `prepare` has received null instead of a picture. bookingAvailable is
    // copied from the loaded item, which must therefore exist by now.
    save: ({ media, itemimage: _chosen, itemVideoLink, ...fields }, stored, image) => {
      const videoLink = media === 'image' ? null : itemVideoLink;
      const { customerinformationid: customerInfoId, bookingAvailable } = stored!;
      // The server's reply is dropped. What was sent goes on to `saved`, under the names that the
      // form uses.
      return this.#administration
        .updateItem(basedOn(stored, { ...fields, customerInfoId, bookingAvailable, image, video: null, videoLink }))
        .pipe(map(() => ({ ...fields, itemimage: image, itemVideoLink: videoLink }) as Partial<GuestInfoItem>));
    },
    saved: (item): void => {
      // Saving gives a new file its name, and removes the kind of media that wasn't chosen. The form takes over both.
      this.editor.learn(item);
      void this.#notices.show('Updated');
    },
  });

  constructor() {
    this.subCategories.load();
  }

  protected readonly removeImage = async (): Promise<void> => {
    if (!(await this.#dialogs.confirm({ message: 'Remove the image?' }))) return;
    this.#administration
      .deleteImage({ customerInfoId: Number(this.infoId()) })
      .pipe(
        tap(() => {
          // This runs after a successful reply, so a failed request leaves the picture in the
          // form.
          this.form.controls.itemimage.setValue(null);
          this.editor.learn({ itemimage: null });
        }),
      )
      .subscribe(this.#notices.outcome('Image removed'));
  };
}
