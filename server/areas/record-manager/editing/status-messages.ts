import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { shownDay, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import { tellUnbilled, tellVoid, uncheckedEnd } from '../../invoices/changed-stays/cancelled-stay.service.ts';
import { chargeLeavingGuest, tellWhatIsOpen } from '../../invoices/changed-stays/leaving-guest.service.ts';
import { pointSettled } from '../../journey/open-points.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { isBooked, type Stay, stayRights } from '../../records/records.service.ts';
import { lastDay } from '../../records/room-nights.service.ts';
import { mayEdit } from './rules.ts';

/** Tells the user what is not billed, or billed for too many days, after the status of a stay has changed. */
export function tellAboutStatus(server: Server, call: Call, before: Stay, stay: Stay): void {
  pointSettled(server, 'stay', stay.id, uncheckedEnd);
  if (before.statusFlag === StayStatus.cancelled && isBooked(stay)) tellVoid(server, call, stay);
  if (stay.statusFlag === StayStatus.cancelled) tellUnbilled(server, call, stay);
  if (stay.statusFlag === StayStatus.checkedOut) {
    chargeLeavingGuest(server, stay);
    tellWhatIsOpen(server, call, stay.id);
  }
  if (!mayEdit(call)) tellBilledDays(server, call, stay);
}

/** For users who can't edit the stay: its booked days are still billed. All others are asked whether to change the days. */
function tellBilledDays(server: Server, call: Call, stay: Stay): void {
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
