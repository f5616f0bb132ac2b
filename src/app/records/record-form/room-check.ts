import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { PendingChanges } from '../../core/pending-changes';
import type { AvailabilityRequest } from '../open-record.model';
import { OpenRecordService } from '../open-record.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';

/** Gives a question to the server: is the room free in that period, or does the user take it all the same? */
export function injectRoomCheck(): (request: AvailabilityRequest, question?: string) => Promise<boolean> {
  const dialogs = injectDialogs();
  const openRecord = inject(OpenRecordService);
  const pendingChanges = inject(PendingChanges);
  return async (wanted, question) => {
    const { SessionStartDate, SessionEndDate, customerTabletid, customerGuestInstanceId } = wanted;
    const { statusflag, masterguestinstanceId, guestMasterId } = wanted;
    const request = {
      SessionStartDate,
      SessionEndDate,
      customerTabletid,
      customerGuestInstanceId,
      ...(statusflag && { statusflag }),
      ...(masterguestinstanceId && { masterguestinstanceId }),
      ...(guestMasterId && { guestMasterId }),
    };
    // Whoever goes on to another page waits for it, as the save that follows is not lost.
    const asked = pendingChanges.track(openRecord.checkReservationAvailable(request));
    const answer = await firstValueFrom(asked, { defaultValue: undefined });
    // No answer, or a list in its place: the session has ended.
    if (!answer || Array.isArray(answer)) return false;
    return answer.status !== 1 || dialogs.confirm({ message: answer.message || question! });
  };
}
