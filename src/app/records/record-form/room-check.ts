import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import type { AvailabilityRequest } from '../open-record.model';
import { OpenRecordService } from '../open-record.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';

/** Gives a question to the server: is the room free in that period, or does the user take it all the same? */
export function injectRoomCheck(): (request: AvailabilityRequest, question?: string) => Promise<boolean> {
  const dialogs = injectDialogs();
  const openRecord = inject(OpenRecordService);
  return async ({ SessionStartDate, SessionEndDate, customerTabletid, customerGuestInstanceId }, question) => {
    const request = { SessionStartDate, SessionEndDate, customerTabletid, customerGuestInstanceId };
    const answer = await firstValueFrom(openRecord.checkReservationAvailable(request), { defaultValue: undefined });
    // No answer, or a list in its place: the session has ended.
    if (!answer || Array.isArray(answer)) return false;
    return answer.status !== 1 || dialogs.confirm({ message: answer.message || question! });
  };
}
