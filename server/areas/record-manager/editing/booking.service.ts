import { may } from '../../../../src/app/core/rights.model.ts';
import { endedStatuses, StayStatus, waitingStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { transactions, writeChanges } from '../../history/history.service.ts';
import { markChanged } from '../../invoices/items/charge-updates.service.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { roomsLeft } from '../../records/room-nights.service.ts';
import { noRoom, ownRooms } from '../../rooms/rooms.service.ts';
import { stayFields, stayStatus } from '../record-fields.ts';
import { checkStillFree, takenRoom } from './availability.service.ts';
import { mayEdit } from './rules.ts';

const confirmed: number[] = [StayStatus.reserved, StayStatus.checkedIn];

/** Whether the confirmation number looks like a generated one (see `confirmationNumberOf`). */
export const isOwnNumber = ({ confirmationNumber }: Stay): boolean => /^C\d{6,}$/.test(confirmationNumber);

/** The confirmation number of a stay. A stay that is booked without one gets a generated number. */
export function confirmationNumberOf(
  store: Store,
  { id, statusFlag, confirmationNumber }: Pick<Stay, 'id' | 'statusFlag' | 'confirmationNumber'>,
): string {
  if (confirmationNumber || !confirmed.includes(statusFlag)) return confirmationNumber;
  let number = 100_000 + id;
  while (stays(store).by('confirmationNumber', `C${number}`).length) number++;
  return `C${number}`;
}

export function changeStatus(call: Call, before: Stay, statusFlag: number, roomId = before.roomId): void {
  const { store } = call;
  const confirmationNumber = confirmationNumberOf(store, { ...before, statusFlag });
  const isBooking = waitingStatuses.includes(before.statusFlag) && confirmed.includes(statusFlag);
  const bookedOn = isBooking ? todayOf(store, before.customerId) : before.bookedOn;
  const endedOn = !endedStatuses.includes(statusFlag) ? null : (before.endedOn ?? todayOf(store, before.customerId));
  const moved = roomsLeft(store, before, { roomId });
  const after = stays(store).update(before.id, { statusFlag, roomId, confirmationNumber, bookedOn, endedOn, ...moved });
  const transaction = writeChanges(call, 'stay', { ...stayFields, statusFlag: stayStatus }, before, after);
  if (transaction) markChanged(store, before, transaction.id);
}

/** Whether somebody has changed the status of the stay after the given time. */
export const hasNewStatus = (store: Store, stayId: number, since: string): boolean =>
  transactions(store)
    .by('subject', `stay ${stayId}`)
    .some(({ at, details }) => at > since && details.some(({ fieldname }) => fieldname === stayStatus.parts.title));

/**
 * Turns a lead into a reservation of this room. If the stay can't be changed so, returns the reason as a sentence. `wasAsked`
 * means that the user has confirmed to book the room although it may be taken.
 */
export function bookRoom(call: Call, stay: Stay, roomId: number, wasAsked: boolean): string | undefined {
  const { store, user } = call;
  const room = ownRooms.nameOf(store, roomId);
  const isMove = roomId !== stay.roomId && room !== noRoom;
  if (!waitingStatuses.includes(stay.statusFlag))
    return isMove
      ? `The stay was not moved to room ${room}, because it is already booked. You can change its room under "Details".`
      : undefined;
  if (!may(user, 'recordManager') || !mayEdit(call))
    return `Room ${room} is not reserved yet. Ask a user who may edit the stay to reserve it.`;
  const after = { ...stay, statusFlag: StayStatus.reserved, roomId: isMove ? roomId : stay.roomId };
  // For an option without a room, nobody has been asked whether the room is taken.
  const isAnswered = wasAsked && room !== noRoom;
  if (isAnswered) checkStillFree(call, stay, after);
  const taken = !isAnswered && takenRoom(call, stay, after);
  const steps = isMove ? 'choose it under Details and change the status' : 'change the status of the stay';
  if (taken) throw new Refusal(400, `${taken}. To book it anyway, ${steps} first.`);
  changeStatus(call, stay, after.statusFlag, after.roomId);
  return undefined;
}
