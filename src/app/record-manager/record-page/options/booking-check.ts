import { inject } from '@angular/core';

import { bookedOption, type Deal, isSameRecord } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { injectRoomCheck } from '../../../records/record-form/room-check';
import { StayStatus, waitingStatuses } from '../../../records/stay-status.model';

type Asked = Pick<Deal, 'roomWasAsked'>;

/**
 * Creates a function that checks a room before its option is set to "Booked", because the lead then gets the room. If the room
 * is taken, the user is asked whether to share it. It returns the additional fields for the save, or `false` if the user says
 * no.
 */
export function injectBookingCheck() {
  const mayTakeRoom = injectRoomCheck();
  const openRecord = inject(OpenRecordService);
  const record = openRecord.record();
  return (option: { [K in keyof Deal]?: unknown }, stored?: Deal): Asked | Promise<Asked | false> => {
    // If the user has left the record, nobody can be asked. The server then refuses a room that is taken.
    const stay = isSameRecord(record, openRecord.record()) ? openRecord.data() : undefined;
    const isSame = (['dealStatusId', 'customerTabletId'] as const).every((name) => option[name] === stored?.[name]);
    const isLead = record?.kind === 'stay' && waitingStatuses.includes(stay?.statusFlag ?? 0);
    if (option.dealStatusId !== bookedOption || isSame || !stay || !isLead) return {};
    const request = {
      SessionStartDate: stay.SessionStartDate!,
      SessionEndDate: stay.SessionEndDate!,
      customerTabletid: option.customerTabletId as number,
      customerGuestInstanceId: record.stayId,
      statusflag: StayStatus.reserved,
    };
    return mayTakeRoom(request).then((may) => may && { roomWasAsked: true });
  };
}
