/*
 * Offers what can be created from one listed stay: sub tenants, or a copy of the reservation. Both
 * actions first close the popover. Adding opens a dialog and reloads the list afterwards, while
 * copying stores the source stay in `OpenRecordService` and moves on to the form for a new stay.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';

import { NoticeService } from '../../../core/notices/notice.service';
import { OpenRecordService } from '../../../records/open-record.service';
import type { StayRecord } from '../../../records/record.model';
import { RecordsService } from '../../../records/records.service';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { PopoverComponent } from '../../../shared/dialogs/popover.component';
import { buttonParts } from '../../../shared/page/button-parts';
import { RecordDisplay } from '../record-display.service';

const newRecordDialog = lazyDialog(() => import('../../../records/new-record/new-record.component'));

/** The menu of a listed stay, with what can be created from it. */
@Component({
  selector: 'app-stay-actions',
  imports: [buttonParts, PopoverComponent],
  template: `
    <app-popover heading="Actions">
      @if (display.takesSubTenants(dialog.data)) {
        <button matButton (click)="addChildRecord()"><mat-icon svgIcon="person_add" />Add sub tenants</button>
      }
      @if (records.activeRecordViewId) {
        <button matButton (click)="copyreservation()"><mat-icon svgIcon="file_copy" />Copy Reservation</button>
      }
    </app-popover>
  `,
})
export class StayActionsComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #router = inject(Router);
  readonly records = inject(RecordsService);
  readonly display = inject(RecordDisplay);

  /**
   * Its data is the stay of the row, which `StayRecordComponent` passes when it opens the popover.
   */
  readonly dialog = injectDialog<StayRecord>();

  async addChildRecord(): Promise<void> {
    const { customerguestinstanceId: parentId, firstName: parentName } = this.dialog.data;
    this.dialog.close();
    const data = { isDialog: true, isChild: true, parentId, parentName, parent: this.dialog.data };
    // An empty result means that nothing was added, so there is neither a notice nor a reload.
    if (!(await this.#dialogs.open(newRecordDialog, data))) return;
    void this.#notices.show('Sub tenant added');
    // Requests the list again with the view that is active now, which may have changed while the
    // dialog was open.
    this.records.getRecords({ customerrecordviewId: this.records.activeRecordViewId });
  }

  copyreservation(): void {
    this.dialog.close();
    // The address carries only the view, so the stay to copy is handed over through the service.
    // It is set before the navigation starts, so that it is in place when the form opens.
    this.#openRecord.reservationCopyData = {
      customerguestinstanceId: this.dialog.data.customerguestinstanceId,
      iscopyreservation: 1,
    };
    // The view id is a segment of this path. The template therefore offers the button only while a
    // view is active.
    void this.#router.navigate(['/main/records', this.records.activeRecordViewId, 'list', 'new']);
  }
}
