import type { Availability } from '../../../../src/app/records/open-record.model.ts';
import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Store } from '../../../platform/store.ts';
import { noRoom, ownRooms } from '../../rooms/rooms.service.ts';
import { contactOf, ownStays, personName, stays } from '../records.service.ts';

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

export function availability(call: Call<typeof wantedRoom>): Availability {
  const { store } = call;
  const { roomId, from, to, stayId } = call.sent;
  const room = ownRooms.find(call, roomId);
  if (!room || room.LocationNumber === noRoom || !from || !to) return free;
  const other = holderOf(store, room.id, { id: stayId, arrival: from, departure: to });
  if (!other) return free;
  // That the room is taken concerns everybody who books it; by whom does not.
  const period = [other.arrival, other.departure].map(shownDay).join(' - ');
  const by = ownStays.find(call, other.id) ? ` by ${personName(contactOf(store, other))}, ${period}` : '';
  return { status: 1, message: `Room ${room.LocationNumber} is taken${by}. Do you want to continue?` };
}
