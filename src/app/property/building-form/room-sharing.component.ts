/*
 * Loads a room's sharing settings and offers its possible customers in a select field with the
 * current ones ticked. When the user finishes with the field, the editor is told to leave it, and
 * its callbacks check and save the chosen ids. The same settings supply both the options and the
 * stored ticks.
 */
import { Component, effect, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map } from 'rxjs';

import { BuildingService } from '../../buildings/building.service';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { injectClosingCheck } from '../../rooms/closing-check';
import { injectRoomWord } from '../../rooms/room-word';
import type { RoomSharingInfo } from '../../rooms/room.model';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { preset } from '../../shared/forms/controls';
import { FieldEditor } from '../../shared/forms/field-editor';
import { ticksDraft } from '../../shared/forms/ticks-draft';
import { UnsavedEntryComponent } from '../../shared/forms/unsaved-entry.component';

/** Chooses the customers with whom a room is shared. Each change is saved immediately. */
@Component({
  selector: 'app-room-sharing',
  imports: [SelectFieldComponent, UnsavedEntryComponent],
  template: `
    @if (customers.rows().length || customers.failure()) {
      <app-select-field
        multiple
        label="Share with customer"
        optionValue="customerId"
        optionText="customerName"
        [control]="shared"
        [options]="customers"
        (finished)="editor.leave()"
      />
      <app-unsaved-entry [editor]="editor" />
    }
  `,
  styles: 'app-select-field { width: 12.5rem; margin-block: 0.375rem; }',
})
export class RoomSharingComponent {
  readonly #mayClose = injectClosingCheck();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BuildingService);
  readonly #word = injectRoomWord();

  readonly roomId = input.required<number>();

  /** The stored sharing settings, as a list with one row. */
  readonly #info = new LoadedList((id: number) => this.#service.getSharingCustomerInfo(id).pipe(map((info) => [info])));
  /**
   * Until the settings arrive there is no row, so the options are empty and the template shows
   * nothing. A failed load does show the field, so that the failure can be seen.
   */
  protected readonly customers = withRows(this.#info, () => this.#info.rows()[0]?.allDestinationCustomer ?? []);
  protected readonly shared = preset<number[]>([]);
  protected readonly editor = new FieldEditor({
    form: new FormGroup({ shared: this.shared }),
    derived: ['shared'],
    drafts: [ticksDraft(this.shared, ({ roomSharedCustomer }: RoomSharingInfo) => roomSharedCustomer ?? [])],
    // Reads the row that the list already holds, whereas load sends a request of its own for the
    // room.
    shown: () => this.#info.rows()[0],
    load: () => this.#service.getSharingCustomerInfo(this.roomId()),
    prepare: ({ shared }, stored): boolean | Promise<boolean> => {
      // Finds the customers who would lose the room. Stored [4, 7] and chosen [7, 9] give [4],
      // which has to be confirmed. Stored [7] and chosen [7, 9] give an empty list, so merely
      // adding a customer passes without a question.
      const endsSharingWith = (stored?.roomSharedCustomer ?? []).filter((id) => !shared.includes(id));
      const place = { customerTabletid: this.roomId(), endsSharingWith };
      return !endsSharingWith.length || this.#mayClose(place, `this ${this.#word().toLowerCase()}`);
    },
    // Sends the version of the stored settings along with the complete list of chosen ids, not
    // just the difference.
    save: ({ shared }, stored) => this.#service.updateRoomSharing(shared, this.roomId(), versionOf(stored)),
    saved: () => this.#notices.show('Room sharing updated.'),
  });

  constructor() {
    effect(() => this.#info.load(this.roomId()));
  }
}
