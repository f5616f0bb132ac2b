import { shownDay } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { ownListValues } from '../labels/labels.service.ts';
import { buildingOf, ownRooms } from '../rooms/rooms.service.ts';
import { contactOf, linkableStays, personName } from './records.service.ts';
import { houseOf, isInHouse, nightsHeld } from './room-nights.service.ts';

export const closedPlace = {
  room: field.record(ownRooms).optional().sentAs('customerTabletid'),
  building: field.record(ownListValues).optional().sentAs('tagvalueId'),
  until: field.day().optional(),
};

/**
 * Who is in a room or in the rooms of a building, or is still to come: what concerns whoever closes it. Where that is only
 * after a day, those who leave until then don't count.
 */
export function bookedGuests(call: Call<typeof closedPlace>): string[] {
  const { store, sent } = call;
  const house = houseOf(call);
  const inBuilding = sent.building
    ? ownRooms.list(call).filter((room) => buildingOf(store, room) === sent.building!.id)
    : [];
  return [sent.room ?? [], inBuilding]
    .flat()
    .flatMap(({ id }) => linkableStays.by(call, 'roomId', id))
    .filter((stay) => isInHouse(house, stay) || nightsHeld(house, stay).some(({ end }) => end > house.today))
    .filter((stay) => !sent.until || nightsHeld(house, stay).some(({ end }) => end > sent.until!))
    .sort((one, other) => one.arrival.localeCompare(other.arrival))
    .map((stay) => {
      const place = sent.room ? '' : `${ownRooms.nameOf(store, stay.roomId!)}, `;
      return `${personName(contactOf(store, stay))} (${place}${shownDay(stay.arrival)} - ${shownDay(stay.departure)})`;
    });
}
