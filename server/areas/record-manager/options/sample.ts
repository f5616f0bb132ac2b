/*
 * Gives the leads of the sample data their options. For each lead it collects the usable rooms of
 * the same customer that nobody holds on the lead's nights, and offers up to two that are next to
 * each other in that list. Stays, rooms and at least one user per customer must be stored before.
 * The options go straight into the store, without history or announcements.
 */
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { users } from '../../../platform/accounts.ts';
import type { SampleStart } from '../../../platform/area.ts';
import type { Server } from '../../../platform/server.ts';
import { dayAfter, randomNumbers } from '../../core/sample/sample-values.service.ts';
import { options } from '../../records/options.service.ts';
import { stays } from '../../records/records.service.ts';
import { holdersOf, houseOf, nightsHeld } from '../../records/room-nights.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';

/** Offers two rooms to each lead, as far as they are free. The first offer has been sent. */
export function addSampleOptions({ store }: Server, { today }: SampleStart): void {
  const random = randomNumbers(17);
  for (const lead of stays(store).by('statusFlag', StayStatus.lead)) {
    const { id, customerId } = lead;
    const house = houseOf({ store, user: users(store).by('customerId', customerId)[0]! });
    const open = rooms(store)
      .by('customerId', customerId)
      .filter(({ LocationNumber, TabletStatus }) => LocationNumber !== '0' && TabletStatus === 1)
      .filter((room) => !holdersOf(house, { ...lead, roomId: room.id }, nightsHeld(house, lead)).length);
    // Leaves space for two rooms: with 6 open rooms the start is at most 4. With one room or none
    // it is 0, and `slice` returns what there is.
    const first = random.between(0, Math.max(0, open.length - 2));
    // Negative, as the offer was opened 1 to 9 days ago. With -3 it expires 11 days from today, so
    // no sample offer has expired yet.
    const opened = -random.between(1, 9);
    open.slice(first, first + 2).forEach((room, dealIndex) =>
      options(store).insert({
        customerId,
        stayId: id,
        contactId: null,
        roomId: room.id,
        statusId: dealIndex ? 1 : 2,
        openedDate: dayAfter(today, opened),
        expirationDate: dayAfter(today, opened + 14),
        closedDate: null,
        estimatedSize: random.between(28, 64) * 50,
        leaseratetypeId: 1,
        realSize: null,
        reasonUnsuccessful: null,
        reasonRenegotiated: null,
        notes: dealIndex ? 'In case the first is too small.' : null,
        aboutContactId: null,
        dealIndex,
        labels: [],
      }),
    );
  }
}
