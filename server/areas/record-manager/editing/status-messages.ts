import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { shownDay, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { type Stay, stayRights } from '../../records/records.service.ts';
import { lastDay } from '../../records/room-nights.service.ts';
import { mayEdit } from './rules.ts';

/**
 * After a change of its status, a stay is still billed for its booked days. Tells this to users who can't edit them. All others are
 * asked whether to change them.
 */
export function tellBilledDays(server: Server, call: Call, stay: Stay): void {
  if (mayEdit(call)) return;
  const { id, customerId, arrival, departure, statusFlag } = stay;
  const today = todayOf(call.store, customerId);
  const isOver = statusFlag === StayStatus.checkedOut;
  const billed =
    (statusFlag === StayStatus.checkedIn && arrival > today && `billed from ${shownDay(arrival)} only`) ||
    (isOver && departure > lastDay(stay, today) && `still billed until ${shownDay(departure)}`) ||
    (isOver && departure < today && `billed until ${shownDay(departure)} only`);
  if (!billed) return;
  const text = `The stay is ${billed}. If this is wrong, ask a user who may edit the stay to change its ${isOver ? 'departure' : 'arrival'}.`;
  tellWarnings(server, call, stayRights, id, 'payments', [text]);
}
