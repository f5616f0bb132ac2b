/*
 * Stores a change of a stay's status together with what follows from it: its room, confirmation
 * number and end date. bookRoom decides whether a waiting stay may be reserved and leaves the
 * storing to changeStatus. It answers with a sentence where the stay is left as it was but the
 * caller may go on, and throws where the room can't be had.
 */
import { may } from '../../../../src/app/core/rights.model.ts';
import { endedStatuses, StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { writeChanges } from '../../history/history.service.ts';
import { markChanged } from '../../invoices/items/charge-updates.service.ts';
import { noRoom, ownRooms } from '../../rooms/rooms.service.ts';
import { stayFields, stayStatus } from '../record-fields.ts';
import { stays, type Stay } from '../records.service.ts';
import { takenRoom } from './availability.service.ts';
import { isLocked } from './rules.ts';

const waiting: number[] = [StayStatus.lead, StayStatus.waitlist];
const confirmed: number[] = [StayStatus.reserved, StayStatus.checkedIn];

/** A lead that becomes a stay is given a confirmation number, unless it has one. */
export function changeStatus(call: Call, before: Stay, statusFlag: number, roomId = before.roomId): void {
  const { store } = call;
  const isBooking = waiting.includes(before.statusFlag) && confirmed.includes(statusFlag);
  const confirmationNumber = before.confirmationNumber || (isBooking ? unusedNumber(store, before) : '');
  // A stay that goes from one ended status to another keeps its first end date; one that is opened
  // again loses it.
  const endedOn = !endedStatuses.includes(statusFlag) ? null : (before.endedOn ?? todayOf(store, before.customerId));
  const after = stays(store).update(before.id, { statusFlag, roomId, confirmationNumber, endedOn });
  // Compares the stay as it was with what the update gave back, so `before` has to be read ahead
  // of the change.
  const transaction = writeChanges(call, 'stay', { ...stayFields, statusFlag: stayStatus }, before, after);
  if (transaction) markChanged(store, before, transaction.id);
}

/** Reserves the room for a lead. Where the stay doesn't follow, gives a sentence that says so. */
export function bookRoom(call: Call, stay: Stay, roomId: number): string | undefined {
  const { store, user } = call;
  const room = ownRooms.nameOf(store, roomId);
  // Asking for the room that the stay already has, or for the placeholder room, is no move: the
  // stay then keeps its own room.
  const isMove = roomId !== stay.roomId && room !== noRoom;
  if (!waiting.includes(stay.statusFlag))
    return isMove ? `The stay is no lead, so it was not moved to room ${room}. Its room is under Details.` : undefined;
  if (!may(user, 'recordManager') || !may(user, 'updateRecord') || isLocked(call))
    return `Room ${room} is not reserved yet: that takes somebody who may edit the stay.`;
  const after = { ...stay, statusFlag: StayStatus.reserved, roomId: isMove ? roomId : stay.roomId };
  const taken = takenRoom(call, stay, after);
  // Only the page of the stay can ask whether two are to share a room.
  const steps = isMove ? 'choose it under Details and change the status' : 'change the status of the stay';
  if (taken) throw new Refusal(400, `${taken}. To book it anyway, ${steps} first.`);
  // Comes after all the checks, so a refusal leaves the stay a lead.
  changeStatus(call, stay, after.statusFlag, after.roomId);
  return undefined;
}

function unusedNumber(store: Store, { id }: Stay): string {
  // Stay 42 tries C100042 first, then C100043 and so on, until no stay in the store has the
  // number.
  let number = 100_000 + id;
  while (stays(store).by('confirmationNumber', `C${number}`).length) number++;
  return `C${number}`;
}
