import { CdkTrapFocus } from '@angular/cdk/a11y';
import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialog } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { Router } from '@angular/router';

import type { NewRecordDialogData, NewStayResult } from '../../records/new-record/new-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import type { StayRecord } from '../../records/record.model';
import { RecordsService } from '../../records/records.service';
import { RecordDisplay } from './record-display.service';

/** What can be made from a listed stay. */
@Component({
  selector: 'app-stay-actions',
  imports: [CdkTrapFocus, MatButton, MatIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div role="dialog" aria-label="Actions" cdkTrapFocus cdkTrapFocusAutoCapture>
      @if (display.takesSubTenants(stay())) {
        <button matButton (click)="addChildRecord()"><mat-icon svgIcon="person_add" />Add sub tenants</button>
      }
      @if (records.activeRecordViewId) {
        <button matButton (click)="copyreservation()"><mat-icon svgIcon="file_copy" />Copy Reservation</button>
      }
    </div>
  `,
  styles: `
    div {
      display: grid;
      padding: 0.5rem;
      border-radius: 0.75rem;
      background: var(--mat-sys-surface-container);
      box-shadow: var(--mat-sys-level2);
    }
    button {
      justify-content: start;
    }
  `,
})
export class StayActionsComponent {
  readonly #dialogs = inject(MatDialog);
  readonly #openRecord = inject(OpenRecordService);
  readonly #router = inject(Router);
  readonly records = inject(RecordsService);
  readonly display = inject(RecordDisplay);

  readonly stay = input.required<StayRecord>();
  readonly done = output<void>();

  async addChildRecord(): Promise<void> {
    const { customerguestinstanceId: parentId, firstName: parentName } = this.stay();
    this.done.emit();
    const { NewRecordComponent } = await import('../../records/new-record/new-record.component');
    const data: NewRecordDialogData = { isDialog: true, isChild: true, parentId, parentName };
    const dialog = this.#dialogs.open<unknown, NewRecordDialogData, NewStayResult>(NewRecordComponent, {
      data,
      maxHeight: '90vh',
    });
    dialog.afterClosed().subscribe((result) => {
      if (result?.refresh) this.records.getRecords({ customerrecordviewId: this.records.activeRecordViewId });
    });
  }

  copyreservation(): void {
    this.done.emit();
    this.#openRecord.reservationCopyData = {
      customerguestinstanceId: this.stay().customerguestinstanceId,
      iscopyreservation: 1,
    };
    void this.#router.navigate(['/main/records', this.records.activeRecordViewId, 'list', 'new']);
  }
}
