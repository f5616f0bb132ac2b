import type { Availability } from '../../../../src/app/records/open-record.model.ts';
import { shownDay } from '../../../platform/days.ts';
import { optionalDay, optionalNumber } from '../../../platform/read.ts';
import type { RequestCall } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { contacts, personName, stays } from '../records.service.ts';
import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';

const free: Availability = { status: 0, message: '' };

/** Whether another stay holds the room in that period. One may arrive on the day on which the other departs. */
export function availability(store: Store, { body, customer }: RequestCall): Availability {
  const room = rooms(store).get(optionalNumber(body['customerTabletid'], 'customerTabletid') ?? 0);
  const [from, to] = [
    optionalDay(body['SessionStartDate'], 'SessionStartDate'),
    optionalDay(body['SessionEndDate'], 'SessionEndDate'),
  ];
  if (!room || room.customerId !== customer.id || room.LocationNumber === '0' || !from || !to) return free;
  const own = optionalNumber(body['customerGuestInstanceId'], 'customerGuestInstanceId');
  const other = stays(store)
    .by('roomId', room.id)
    .find(
      (stay) =>
        stay.id !== own && !endedStatuses.includes(stay.statusFlag) && stay.arrival < to && from < stay.departure,
    );
  if (!other) return free;
  const guest = personName(contacts(store).get(other.contactId)!);
  const period = [other.arrival, other.departure].map(shownDay).join(' - ');
  return {
    status: 1,
    message: `Room ${room.LocationNumber} is taken by ${guest}, ${period}. Do you want to continue?`,
  };
}
