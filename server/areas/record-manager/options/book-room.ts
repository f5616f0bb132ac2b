import { may } from '../../../../src/app/core/session/rights.model.ts';
import { StayStatus, waitingStatuses } from '../../../../src/app/records/stay-status.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Stay } from '../../records/records.service.ts';
import { noRoom, ownRooms } from '../../rooms/rooms.service.ts';
import { checkStillFree, takenRoom } from '../editing/availability.service.ts';
import { changeStay } from '../editing/change-stay.service.ts';
import { mayEdit } from '../editing/rules.ts';

/**
 * Turns a lead into a reservation of this room. If the stay can't be changed so, returns the reason as a sentence. `wasAsked`
 * means that the user has confirmed to book the room although it may be taken.
 */
export function bookRoom(
  server: Server,
  call: Call,
  stay: Stay,
  roomId: number,
  wasAsked: boolean,
): string | undefined {
  const { store, user } = call;
  const room = ownRooms.nameOf(store, roomId);
  const isMove = roomId !== stay.roomId && room !== noRoom;
  if (!waitingStatuses.includes(stay.statusFlag))
    return isMove
      ? `The stay was not moved to room ${room}, because it is already booked. You can change its room under "Details".`
      : undefined;
  if (!may(user, 'recordManager') || !mayEdit(call))
    return `Room ${room} is not reserved yet. Ask a user who may edit the stay to reserve it.`;
  const booked = { statusFlag: StayStatus.reserved, roomId: isMove ? roomId : stay.roomId };
  const after = { ...stay, ...booked };
  // For an option without a room, nobody has been asked whether the room is taken.
  const isAnswered = wasAsked && room !== noRoom;
  if (isAnswered) checkStillFree(call, stay, after);
  const taken = !isAnswered && takenRoom(call, stay, after);
  const steps = isMove ? 'choose it under Details and change the status' : 'change the status of the stay';
  if (taken) throw new Refusal(400, `${taken}. To book it anyway, ${steps} first.`);
  changeStay(server, call, stay, booked);
  return undefined;
}
