import { customers } from '../../../platform/accounts.ts';
import { shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { ownListValues } from '../../labels/labels.service.ts';
import { companyLimit } from '../../record-views/record-view.service.ts';
import { contactOf, linkableStays, personName, type Stay, stays } from '../../records/records.service.ts';
import { houseOf, isInHouse, nightsHeld } from '../../records/room-nights.service.ts';
import { buildingOf, ownRooms, type Room, rooms } from '../../rooms/rooms.service.ts';

export const closedPlace = {
  room: field.record(ownRooms).optional().sentAs('customerTabletid'),
  building: field.record(ownListValues).optional().sentAs('tagvalueId'),
  /** The day after which the room or building closes. Stays that end by then aren't concerned. */
  until: field.day().optional(),
  /** Set if the room stays open but is no longer shared with these other customers. */
  customerIds: field.list(field.id()).sentAs('endsSharingWith'),
};

/** The present and future guests of a room or of a building's rooms. The user who closes the place is warned about them. */
export function bookedGuests(call: Call<typeof closedPlace>): string[] {
  const { store, sent } = call;
  const inBuilding = sent.building
    ? ownRooms.list(call).filter((room) => buildingOf(store, room) === sent.building!.id)
    : [];
  const closed = [sent.room ?? [], inBuilding].flat();
  const elsewhere = guestsElsewhere(call, closed);
  if (sent.customerIds.length) return elsewhere;
  const own = closed
    .flatMap(({ id }) => linkableStays.by(call, 'roomId', id))
    .filter(isConcerned(call, sent.until))
    .sort((a, b) => a.arrival.localeCompare(b.arrival))
    .map((stay) => {
      const place = sent.room ? '' : `${ownRooms.nameOf(store, stay.roomId!)}, `;
      return `${personName(contactOf(store, stay))} (${place}${shownDay(stay.arrival)} - ${shownDay(stay.departure)})`;
    });
  return [...own, ...elsewhere];
}

function isConcerned(asker: Asker, until: string | null): (stay: Stay) => boolean {
  const house = houseOf(asker);
  const goesBeyond = (stay: Stay, day: string) => nightsHeld(house, stay).some(({ end }) => end > day);
  return (stay) => (isInHouse(house, stay) || goesBeyond(stay, house.today)) && (!until || goesBeyond(stay, until));
}

/** A shared room closes for the other customers too. Their guests are counted, not named. */
function guestsElsewhere({ store, user, sent }: Call<typeof closedPlace>, closed: Room[]): string[] {
  if (companyLimit({ store, user })) return [];
  const copies = closed.flatMap(({ id, sharedWith = [] }) =>
    rooms(store)
      .by('sourceId', id)
      .filter(({ customerId }) => sharedWith.includes(customerId)),
  );
  return [...Map.groupBy(copies, ({ customerId }) => customerId)].flatMap(([customerId, shared]) => {
    if (sent.customerIds.length && !sent.customerIds.includes(customerId)) return [];
    const concerned = isConcerned({ store, user: { ...user, customerId } }, sent.until);
    const count = shared.flatMap(({ id }) => stays(store).by('roomId', id).filter(concerned)).length;
    return count ? `${count} ${count === 1 ? 'guest' : 'guests'} of ${customers(store).get(customerId)!.name}` : [];
  });
}
