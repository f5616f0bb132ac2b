import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { RunningSaves } from '../../core/requests/running-saves';
import type { AvailabilityRequest } from '../open-record.model';
import { OpenRecordService } from '../open-record.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';

/**
 * Creates a function that checks whether a room is free in a period. If it is taken, the user is asked whether to use it
 * anyway.
 */
export function injectRoomCheck(): (request: AvailabilityRequest, question?: string) => Promise<boolean> {
  const dialogs = injectDialogs();
  const openRecord = inject(OpenRecordService);
  const runningSaves = inject(RunningSaves);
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
    // The check counts as a pending change. So leaving the page waits for it, and the save that follows isn't lost.
    const asked = runningSaves.track(openRecord.checkReservationAvailable(request));
    const answer = await firstValueFrom(asked, { defaultValue: undefined });
    // No answer, or a list instead of an object, means that the session has expired.
    if (!answer || Array.isArray(answer)) return false;
    return answer.status !== 1 || dialogs.confirm({ message: answer.message || question! });
  };
}
