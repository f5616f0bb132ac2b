import type { Availability } from '../../../../src/app/records/open-record.model.ts';
import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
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

/** Whether another stay holds the room in that period. One may arrive on the day on which the other departs. */
export function availability(call: Call<typeof wantedRoom>): Availability {
  const { store } = call;
  const { roomId, from, to, stayId } = call.sent;
  const room = ownRooms.find(call, roomId);
  if (!room || room.LocationNumber === noRoom || !from || !to) return free;
  const other = stays(store)
    .by('roomId', room.id)
    .find(
      (stay) =>
        stay.id !== stayId && !endedStatuses.includes(stay.statusFlag) && stay.arrival < to && from < stay.departure,
    );
  if (!other) return free;
  // That the room is taken concerns everybody who books it; by whom does not.
  const period = [other.arrival, other.departure].map(shownDay).join(' - ');
  const by = ownStays.find(call, other.id) ? ` by ${personName(contactOf(store, other))}, ${period}` : '';
  return { status: 1, message: `Room ${room.LocationNumber} is taken${by}. Do you want to continue?` };
}
