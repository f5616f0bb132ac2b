import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { shownDay, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { tellUnbilled } from '../../invoices/items/cancelled-stay.service.ts';
import { tellUnbilledLeaving } from '../../invoices/items/leaving-guest.service.ts';
import { announceChange, tellResults } from '../../records/announce.service.ts';
import { stayRights, type Stay } from '../../records/records.service.ts';
import { lastDay } from '../../records/room-nights.service.ts';
import { followRoom } from '../../rates/unbilled-rooms.service.ts';
import { followStay } from '../../tasks/planning/following.service.ts';
import { checkStillFree, tellWhoKeepsRoom } from './availability.service.ts';
import { changeStatus } from './booking.service.ts';
import { mayEdit } from './rules.ts';

/** Changes the status of a stay and updates its room, tasks and charges. */
export function setStayStatus(server: Server, call: Call, before: Stay, statusFlag: number): void {
  checkStillFree(call, before, { ...before, statusFlag });
  changeStatus(call, before, statusFlag);
  followStay(server, call, before);
  if (before.statusFlag !== statusFlag) {
    if (statusFlag === StayStatus.cancelled) tellUnbilled(server, call, before);
    tellBilledDays(server, call, before, statusFlag);
    tellUnbilledLeaving(server, call, before.id);
  }
  tellWhoKeepsRoom(server, call, before);
  followRoom(server, before);
  announceChange(server, [before], { by: call.user });
}

/**
 * Tells users who can't edit the stay that its booked days are still billed. All others are asked whether to change the days.
 */
function tellBilledDays(server: Server, call: Call, stay: Stay, statusFlag: number): void {
  if (mayEdit(call)) return;
  const { id, customerId, arrival, departure } = stay;
  const today = todayOf(call.store, customerId);
  const isOver = statusFlag === StayStatus.checkedOut;
  const billed =
    (statusFlag === StayStatus.checkedIn && arrival > today && `billed from ${shownDay(arrival)} only`) ||
    (isOver && departure > lastDay(stay, today) && `still billed until ${shownDay(departure)}`);
  if (!billed) return;
  const text = `The stay is ${billed}. If this is wrong, ask a user who may edit the stay to change its ${isOver ? 'departure' : 'arrival'}.`;
  tellResults(server, call, stayRights, id, [{ notificationtypeId: 2, icon: 'payments', text }]);
}
