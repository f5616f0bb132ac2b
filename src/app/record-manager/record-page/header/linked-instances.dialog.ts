/*
 * Lists the stays that belong to the opener's stay, room or contact, in a dialog. The dialog's
 * data goes to the list on creation, and the list's loader picks the matching request from the
 * keys that the data holds. The answer reaches the template as rows, while the list's state
 * component covers the empty case. Nothing is reloaded later, so another selection needs a newly
 * opened dialog.
 */
import { Component, inject } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { LoadedList } from '../../../core/requests/loaded-list';
import { LoginService } from '../../../core/session/login.service';
import {
  FindRecordsService,
  type RelatedStaysRequest,
  type StaysOfRoomRequest,
} from '../../../records/find-records.service';
import type { StayRecord } from '../../../records/record.model';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { DialogComponent } from '../../../shared/dialogs/dialog.component';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { RecordDisplay } from '../../list/record-display.service';
import { ContactRecordComponent } from '../../list/rows/contact-record.component';

/**
 * Which stays are listed: those related to a stay, those of a room, or those of a contact. It is also the body of the request.
 */
type LinkedInstancesData = { closeOnNavigation: true } & (
  RelatedStaysRequest | StaysOfRoomRequest | { guestmasterId: number }
);

@Component({
  selector: 'app-record-linked-instances',
  imports: [ContactRecordComponent, DialogComponent, ListStateComponent],
  template: `
    <app-dialog heading="Related {{ words().guest }}s" cancel="Close">
      <app-list-state [list]="stays" what="stays" icon="group_off" emptyHeading="None found" [emptyText]="emptyText">
        @for (record of stays.rows(); track record.customerguestinstanceId) {
          <app-contact-record [record]="record" [linked]="true" />
        }
      </app-list-state>
    </app-dialog>
  `,
})
export class RecordLinkedInstancesComponent {
  readonly #find = inject(FindRecordsService);
  readonly dialog = injectDialog<LinkedInstancesData>();
  readonly words = inject(RecordDisplay).words;
  /** Users with access only to contacts can't see stays, so the empty list tells them why. */
  readonly emptyText = inject(LoginService).may(['recordManager', 'dashboard'])
    ? ''
    : 'You do not have access to stays.';

  /**
   * The loader only gets its data through load(), so creating the list sends nothing yet.
   */
  readonly stays = new LoadedList((data: LinkedInstancesData) => this.#linkedList(data));

  constructor() {
    // Field initialisers run before the constructor body, so both the list and the dialog data
    // exist here.
    this.stays.load(this.dialog.data);
  }

  /**
   * The request types have no common discriminator, so the presence of a key decides. Whatever has
   * neither of the first two keys is narrowed to the contact's request, which means that a new
   * kind of request needs its own check above the last line.
   */
  #linkedList(data: LinkedInstancesData): Observable<StayRecord[]> {
    if ('getRelatedGuest' in data) return this.#find.getRelatedGuestList(data);
    // This answer wraps the stays in guestInfo, so it is unwrapped to give the list plain rows as
    // in the other two cases.
    if ('customertabletId' in data)
      return this.#find.getRelatesGuestsByRoomId(data).pipe(map(({ guestInfo }) => guestInfo));
    return this.#find.getInstancesForContact(data);
  }
}
