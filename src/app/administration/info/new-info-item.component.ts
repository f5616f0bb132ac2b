/*
 * Creates an information item from a form in a panel. The sub-categories to choose from come from
 * the parent, which also learns through `created` that an item was added. On saving, the editor
 * first passes the chosen picture through `prepare`, then `save` combines its result with the
 * other fields in one request. The chosen kind of media decides which of the two, picture or video
 * link, is sent.
 */
import { Component, inject, input, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map, tap } from 'rxjs';

import type { ListSource } from '../../core/requests/loaded-list';
import { MediaFieldsComponent } from '../../shared/files/media-fields.component';
import { injectStoredPicture } from '../../shared/files/picture';
import { optional, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { panelEditor } from '../../shared/forms/panel-editor';
import { filledIn } from '../../shared/forms/sent-values';
import { AdministrationService } from '../administration.service';
import { infoItemControls } from './info-item-form';
import type { GuestInfoSubCategory } from './info.model';

@Component({
  selector: 'app-new-info-item',
  imports: [formParts, MediaFieldsComponent],
  template: `
    @let field = form.controls;
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      <div class="field-row">
        <app-text-field label="Item Name" [control]="field.itemName" />
        <app-text-field class="long" label="Description" [control]="field.description" />
      </div>
      <app-media-fields videoLabel="Video Embed Link" [media]="field.media" [video]="field.itemVideoLink">
        <app-picture-field [control]="field.itemimage" />
      </app-media-fields>
      <div class="field-row">
        <app-text-field label="URL" [control]="field.url" />
        <app-text-field class="long" label="Address" [control]="field.address" />
      </div>
      <div class="field-row">
        <app-select-field
          label="Sub Category"
          optionValue="customerInfoCategoryId"
          optionText="title"
          [control]="field.customerInfoCategoryId"
          madeIn="add one under Sub-categories"
          [options]="subCategories()"
        />
        <app-select-field
          label="Booking/Reservation Available?"
          [control]="field.bookingAvailable"
          [options]="bookings"
        />
      </div>
      <app-save-bar label="Create" [editor]="editor">
        <button matButton type="button" (click)="editor.startOver()">Reset</button>
      </app-save-bar>
    </form>
  `,
})
export class NewInfoItemComponent {
  readonly #administration = inject(AdministrationService);
  readonly #storedPicture = injectStoredPicture();
  /**
   * The values are texts, which the request type accepts beside numbers.
   */
  protected readonly bookings = [
    { value: '1', text: 'Available' },
    { value: '0', text: 'Not Available' },
  ];

  readonly subCategories = input.required<ListSource<GuestInfoSubCategory>>();
  readonly created = output();

  /**
   * Controls named after the spread replace shared ones of the same name. Here the sub-category is
   * required and the description is optional, the reverse of the form for stored items.
   */
  readonly form = new FormGroup({
    ...infoItemControls(),
    description: optional(),
    customerInfoCategoryId: required<number>(),
    bookingAvailable: optional(),
  });
  readonly editor = panelEditor({
    form: this.form,
    prepare: ({ media, itemimage }) => this.#storedPicture(media === 'image' ? itemimage : null),
    save: ({ media, itemimage: _chosen, itemVideoLink, ...fields }, _stored, image) => {
      // With media 'image', videoLink is null and image is the prepared name, or an empty text
      // without one. With 'video', image is null and the link is sent; a missing link becomes
      // undefined, which JSON leaves out. The media values are added after filledIn, so it doesn't
      // process them.
      const item = {
        ...filledIn(fields),
        image: media === 'video' ? null : (image ?? ''),
        video: null,
        videoLink: media === 'image' ? null : (itemVideoLink ?? undefined),
      };
      // `created` fires after a successful reply, before the editor receives the result of the
      // save. A failed request doesn't fire it.
      return this.#administration.createItem(item).pipe(
        tap(() => this.created.emit()),
        map(() => ''),
      );
    },
  });
}
