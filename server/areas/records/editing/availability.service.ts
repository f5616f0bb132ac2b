import type { Availability } from '../../../../src/app/records/open-record.model.ts';
import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { isOpenUnit } from '../../dashboard/unit-availability.service.ts';
import { noRoom, ownRooms } from '../../rooms/rooms.service.ts';
import { contactOf, ownStays, personName, stays, type Stay } from '../records.service.ts';

const free: Availability = { status: 0, message: '' };

export const wantedRoom = {
  roomId: field.id().optional().sentAs('customerTabletid'),
  from: field.day().optional().sentAs('SessionStartDate'),
  to: field.day().optional().sentAs('SessionEndDate'),
  /** The stay that wants it, unless that is new. */
  stayId: field.id().optional().sentAs('customerGuestInstanceId'),
};

/** Another stay that holds the room on these days. One may arrive on the day on which the other departs. */
export const holderOf = (
  store: Store,
  roomId: number,
  { id, arrival, departure }: { id: number | null; arrival: string; departure: string },
) =>
  stays(store)
    .by('roomId', roomId)
    .find(
      (stay) =>
        stay.id !== id &&
        !endedStatuses.includes(stay.statusFlag) &&
        stay.arrival < departure &&
        arrival < stay.departure,
    );

/** For each user, the room and the days that they were last told are free. */
const toldFree = new WeakMap<Store, Map<number, string>>();

export function availability(call: Call<typeof wantedRoom>): Availability {
  const { store, user } = call;
  const { roomId, from, to, stayId } = call.sent;
  if (!roomId || !from || !to) return free;
  const wanted = { id: stayId, roomId, arrival: from, departure: to };
  const taken = takenRoom(call, wanted);
  if (!toldFree.has(store)) toldFree.set(store, new Map());
  toldFree.get(store)!.set(user.id, taken ? '' : nameOf(wanted));
  return taken ? { status: 1, message: `${taken}. Do you want to continue?` } : free;
}

/** Two people may have been told so at the same moment: the second one to save hears of it. */
export function checkStillFree(call: Call, stay: Wanted): void {
  if (toldFree.get(call.store)?.get(call.user.id) !== nameOf(stay)) return;
  const taken = takenRoom(call, stay);
  if (taken) throw new Refusal(409, `${taken}, since a moment ago. To book it all the same, save again.`);
}

type Wanted = Pick<Stay, 'roomId' | 'arrival' | 'departure'> & { id: number | null };

const nameOf = ({ roomId, arrival, departure }: Wanted) => [roomId, arrival, departure].join(' ');

const inRoom = (store: Store, roomId: number | null): Stay[] =>
  stays(store)
    .by('roomId', roomId)
    .filter(({ statusFlag }) => !endedStatuses.includes(statusFlag));

function leavesLate({ customer }: Call, { checkouttime }: Stay): boolean {
  const usual = customer.config['SETTINGS_STANDARDCHECKOUTTIME'];
  return Boolean(usual && checkouttime && checkouttime > String(usual));
}

/** That a room is in use concerns everybody who books it; by whom does not. */
const nameFor = (call: Call, { id }: Stay): string => {
  const stay = ownStays.find(call, id);
  return stay ? personName(contactOf(call.store, stay)) : 'Somebody';
};

/** Who comes into the room on the day on which this stay leaves it later than usual, in a sentence. */
export function arrivalBeforeLeaving(call: Call, stay: Stay): string | undefined {
  const room = ownRooms.find(call, stay.roomId);
  if (!room || room.LocationNumber === noRoom || !leavesLate(call, stay)) return undefined;
  const next = inRoom(call.store, room.id).find(({ id, arrival }) => id !== stay.id && arrival === stay.departure);
  return next && `${nameFor(call, next)} arrives in room ${room.LocationNumber} on the day of this late departure`;
}

/** Why the room can't be had on these days, in a sentence: somebody else holds it, or nobody is to stay there. */
export function takenRoom(call: Call, { id, roomId, arrival, departure }: Wanted): string | undefined {
  const { store } = call;
  const room = ownRooms.find(call, roomId);
  if (!room || room.LocationNumber === noRoom) return undefined;
  const other = holderOf(store, room.id, { id, arrival, departure });
  if (!other) {
    const end = departure > arrival ? departure : dayPlus(arrival, { days: 1 });
    if (!isOpenUnit(call, room, { start: arrival, end })) return `Room ${room.LocationNumber} is not available`;
    const late = inRoom(store, room.id).find(
      (one) => one.id !== id && one.departure === arrival && leavesLate(call, one),
    );
    return late && `${nameFor(call, late)} leaves room ${room.LocationNumber} at ${late.checkouttime} that day`;
  }
  // That the room is taken concerns everybody who books it; by whom does not.
  const period = [other.arrival, other.departure].map(shownDay).join(' - ');
  const by = ownStays.find(call, other.id) ? ` by ${personName(contactOf(store, other))}, ${period}` : '';
  return `Room ${room.LocationNumber} is taken${by}`;
}
