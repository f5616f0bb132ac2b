import { inject } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { firstValueFrom } from 'rxjs';

import { ConfirmDialogComponent, type ConfirmDialogData } from '../../shared/confirm-dialog.component';
import type { AvailabilityRequest } from '../open-record.model';
import { OpenRecordService } from '../open-record.service';

/** Gives a question to the server: is the room free in that period, or does the user take it all the same? */
export function injectRoomCheck(): (request: AvailabilityRequest, question?: string) => Promise<boolean> {
  const dialogs = inject(MatDialog);
  const openRecord = inject(OpenRecordService);
  return async ({ SessionStartDate, SessionEndDate, customerTabletid, customerGuestInstanceId }, question) => {
    const request = { SessionStartDate, SessionEndDate, customerTabletid, customerGuestInstanceId };
    const answer = await firstValueFrom(openRecord.checkReservationAvailable(request), { defaultValue: undefined });
    // No answer, or a list in its place: the session has ended.
    if (!answer || Array.isArray(answer)) return false;
    if (answer.status !== 1) return true;
    const data: ConfirmDialogData = { message: question ?? answer.message };
    return (await firstValueFrom(dialogs.open(ConfirmDialogComponent, { data }).afterClosed())) === true;
  };
}
