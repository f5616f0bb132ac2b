import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatProgressBar } from '@angular/material/progress-bar';
import { catchError, map, type Observable, of } from 'rxjs';

import type { StayRecord } from '../../records/record.model';
import { FindRecordsService } from '../../records/find-records.service';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { failureText } from '../../core/notices/failure-text';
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
  imports: [ContactRecordComponent, EmptyStateComponent, MatButton, MatDialogModule, MatProgressBar],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h2 mat-dialog-title>Related {{ words().guest }}s</h2>
    <mat-dialog-content>
      @if (answer(); as answer) {
        @for (record of answer.list; track record.customerguestinstanceId) {
          <app-contact-record [record]="record" [linked]="true" />
        } @empty {
          <app-empty-state icon="group_off" heading="None found" [text]="answer.failure" />
        }
      } @else {
        <mat-progress-bar mode="indeterminate" aria-label="Loading" />
      }
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton mat-dialog-close>Close</button>
    </mat-dialog-actions>
  `,
})
export class RecordLinkedInstancesComponent {
  readonly #find = inject(FindRecordsService);
  readonly words = inject(RecordDisplay).words;

  readonly answer = toSignal(
    this.#linkedList(inject<LinkedInstancesData>(MAT_DIALOG_DATA)).pipe(
      map((list) => ({ list, failure: '' })),
      catchError((failure: unknown) => of({ list: [], failure: failureText(failure) })),
    ),
  );

  #linkedList(data: LinkedInstancesData): Observable<StayRecord[]> {
    if (data.getRelatedGuest) return this.#find.getRelatedGuestList(data);
    if (data.customertabletId) return this.#find.getRelatesGuestsByRoomId(data).pipe(map(({ guestInfo }) => guestInfo));
    return this.#find.getInstancesForContact(data);
  }
}
