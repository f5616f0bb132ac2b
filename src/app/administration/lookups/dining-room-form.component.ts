/*
 * Adds, changes or removes a dining room. The input decides between adding and changing, and the
 * Remove button appears just for a stored room. The editor prepares the banner picture before
 * `save` builds the record. The requests go through the service, which also updates the shared
 * list, so this form doesn't reload anything.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { injectStoredPicture, type Picture } from '../../shared/files/picture';
import { optional, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { panelEditor } from '../../shared/forms/panel-editor';
import { editedRow } from '../../shared/forms/edited-row';
import { filledIn } from '../../shared/forms/sent-values';
import { DiningRoomsService } from './dining-rooms.service';
import type { DiningRoomRecord } from './lookup.model';

@Component({
  selector: 'dining-room-form',
  imports: [formParts],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      <div class="field-row">
        <app-text-field label="Dining Room Name" [control]="form.controls.diningRoomName" />
        <app-text-field class="long" label="Dining Room Description" [control]="form.controls.diningRoomDescription" />
      </div>
      <app-picture-field [control]="form.controls.bannerImage" />
      <app-save-bar label="Submit" [editor]="editor">
        @if (room(); as stored) {
          <button matButton class="warn" type="button" (click)="remove(stored)">Remove</button>
        }
      </app-save-bar>
    </form>
  `,
})
export class DiningRoomFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(DiningRoomsService);
  readonly #storedPicture = injectStoredPicture();

  /** Undefined for a new dining room. */
  readonly room = input<DiningRoomRecord>();

  readonly form = new FormGroup({
    diningRoomName: required(),
    diningRoomDescription: required(),
    bannerImage: optional<Picture>(),
  });
  readonly editor = panelEditor({
    form: this.form,
    ...editedRow<DiningRoomRecord>(this.room, 'diningRoomId', () => this.#service.rooms.newest()),
    name: this.form.controls.diningRoomName,
    prepare: ({ bannerImage }) => this.#storedPicture(bannerImage),
    // The chosen picture is left out of the texts because the record needs its file name, or an
    // empty text if there is none.
    save: ({ bannerImage: _chosen, ...texts }, stored, fileName) => {
      const room = { ...filledIn(texts), bannerImage: fileName ?? '' };
      // The stored record is spread first, so its id and fields without a control survive. That
      // matters beyond the request: the service puts this same record into the list in place of
      // the old row.
      return stored ? this.#service.editDiningRoom({ ...stored, ...room }) : this.#service.addDiningRoom(room);
    },
  });

  protected async remove({ diningRoomId, diningRoomName }: DiningRoomRecord): Promise<void> {
    if (!(await this.#dialogs.confirm({ message: `Remove "${diningRoomName}"?` }))) return;
    // Just the id is sent. No text is given to `outcome` here, unlike in other calls, as the
    // service's request emits "Dining room removed" itself. The row then leaves the shared list,
    // and its panel goes with it.
    this.#service.removeDiningRoom({ diningRoomId }).subscribe(this.#notices.outcome());
  }
}
