import { inject } from '@angular/core';

import { bookedOption, type Deal } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { injectRoomCheck } from '../../../records/record-form/room-check';
import { StayStatus, waitingStatuses } from '../../../records/stay-status.model';

type Asked = Pick<Deal, 'roomWasAsked'>;

/**
 * With a booked option, a lead takes the room: asks before that whether the lead is to share it. Gives what the save has to
 * bring along, or `false` for a "No".
 */
export function injectBookingCheck() {
  const mayTakeRoom = injectRoomCheck();
  const openRecord = inject(OpenRecordService);
  return (option: { [K in keyof Deal]?: unknown }, stored?: Deal): Asked | Promise<Asked | false> => {
    const { SessionStartDate, SessionEndDate, statusFlag = 0 } = openRecord.data() ?? {};
    const isSame = (['dealStatusId', 'customerTabletId'] as const).every((name) => option[name] === stored?.[name]);
    const isLead = openRecord.record()?.kind === 'stay' && waitingStatuses.includes(statusFlag);
    if (option.dealStatusId !== bookedOption || isSame || !isLead) return {};
    const request = {
      SessionStartDate: SessionStartDate!,
      SessionEndDate: SessionEndDate!,
      customerTabletid: option.customerTabletId as number,
      customerGuestInstanceId: openRecord.record()!.stayId,
      statusflag: StayStatus.reserved,
    };
    return mayTakeRoom(request).then((may) => may && { roomWasAsked: true });
  };
}
