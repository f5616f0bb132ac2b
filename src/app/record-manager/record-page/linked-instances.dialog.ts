/*
 * Shows a list of stays in a dialog and loads it once, while the dialog is being created. The data
 * injected from the opener has two roles: its fields decide which of three service methods is
 * called, and the same object is passed to that method as the request. The replies are brought to
 * one shape, an array of stays, so the template needs a single list with its loading, empty and
 * failure states.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { map, type Observable } from 'rxjs';

import type { StayRecord } from '../../records/record.model';
import { FindRecordsService } from '../../records/find-records.service';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { LoadedList } from '../../core/loaded-list';
import { ContactRecordComponent } from '../list/contact-record.component';
import { RecordDisplay } from '../list/record-display.service';

/** Whose stays are listed: those related to a stay, those of a room or those of a contact. It is the request as well. */
export interface LinkedInstancesData {
  getRelatedGuest?: boolean;
  parentId?: number | null;
  guestId?: number;
  customertabletId?: number;
  excludestatus?: number[];
  orderBy?: string;
  orderType?: string;
  guestmasterId?: number;
}

@Component({
  selector: 'app-record-linked-instances',
  imports: [ContactRecordComponent, ListStateComponent, MatButton, MatDialogModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h2 mat-dialog-title>Related {{ words().guest }}s</h2>
    <mat-dialog-content>
      <app-list-state [list]="stays" what="stays" icon="group_off" emptyHeading="None found">
        @for (record of stays.rows(); track record.customerguestinstanceId) {
          <app-contact-record [record]="record" [linked]="true" />
        }
      </app-list-state>
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton mat-dialog-close>Close</button>
    </mat-dialog-actions>
  `,
})
export class RecordLinkedInstancesComponent {
  readonly #find = inject(FindRecordsService);
  readonly words = inject(RecordDisplay).words;

  readonly stays = new LoadedList((data: LinkedInstancesData) => this.#linkedList(data));

  constructor() {
    this.stays.load(inject<LinkedInstancesData>(MAT_DIALOG_DATA));
  }

  /**
   * The order of the tests matters: `getRelatedGuest` wins even if a room id is set too. So `{
   * guestId: 5 }` reaches the last line, and `{ customertabletId: 7 }` asks for the room's stays,
   * whose reply wraps them in `guestInfo`.
   */
  #linkedList(data: LinkedInstancesData): Observable<StayRecord[]> {
    if (data.getRelatedGuest) return this.#find.getRelatedGuestList(data);
    if (data.customertabletId) return this.#find.getRelatesGuestsByRoomId(data).pipe(map(({ guestInfo }) => guestInfo));
    return this.#find.getInstancesForContact(data);
  }
}
