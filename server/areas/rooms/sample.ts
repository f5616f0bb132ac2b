/*
 * Fills the store with room types, rooms, room codes and upgrades for customer 1, and with a small
 * separate set for customer 2. The order matters because the records refer to each other: types
 * come first, then the rooms that name them, and only then can a type name one of its rooms as
 * base room. The labels and buildings must exist beforehand, as they are looked up by name without
 * a fallback.
 */
import type { Server } from '../../platform/server.ts';
import { buildings, labels, listValues } from '../labels/labels.service.ts';
import { roomCodes } from './room-types.ts';
import { type Room, rooms, roomTypes } from './rooms.service.ts';
import { upgrades } from './upgrades.service.ts';

/**
 * The order is shared with `typeDetails`: both lists are matched by position, so a type has to be
 * added at the same place in both.
 */
const typeNames = ['Studio', 'One Bedroom', 'Two Bedroom', 'Loft', 'Shared Room'];

const typeDetails: [description: string, standardRoomTypeId: number, ...codes: string[]][] = [
  ['One room with a kitchenette', 4, 'STU', 'ST-Q'],
  ['Bedroom, living room and kitchen', 5, '1BR'],
  ['Two bedrooms, two baths', 5, '2BR'],
  ['Open plan on two levels', 6, 'LFT'],
  ['A bed in a room for two', 7, 'SHR'],
];

/** For each building: the first letter of its room numbers, the number of floors, and the rooms on each floor. */
const plan: [building: string, prefix: string, floors: number, roomsAFloor: number][] = [
  ['Lighthouse', 'L', 5, 5],
  ['Boathouse', 'B', 2, 6],
  ['Midtown North', 'M', 4, 6],
];

/** The upgrades with their price for all guests. The two highest loyalty statuses pay less. */
const upgradePlan: [from: string, to: string, rate: number][] = [
  ['Studio', 'One Bedroom', 40],
  ['Studio', 'Loft', 180],
  ['One Bedroom', 'Two Bedroom', 60],
];

export function addSampleRooms({ store }: Server): void {
  const customerId = 1;
  const types = typeNames.map((roomTypeName) => roomTypes(store).insert({ customerId, roomTypeName }));
  // Takes the first label with this name, whichever customer it belongs to.
  const label = (name: string) => labels(store).by('tagName', name)[0]!.id;
  const views = listValues(store).by('tagId', label('View'));

  const plain: Pick<Room, 'TabletStatus' | 'alert' | 'labels'> = { TabletStatus: 1, alert: 0, labels: [] };
  // Shared by both customers. It carries no labels, so the placeholder stands in no building.
  const noRoom = { ...plain, LocationNumber: '0', LocationDescription: 'No room yet' };
  rooms(store).insert({ ...noRoom, customerId, roomTypeId: types[0]!.id });
  for (const [name, prefix, floors, roomsAFloor] of plan) {
    const building = buildings(store, customerId).find(({ valuename }) => valuename === name)!;
    for (let floor = 1; floor <= floors; floor++) {
      for (let number = 1; number <= roomsAFloor; number++) {
        // A number that spreads types, views and states over the rooms without randomness. It is
        // unique within a building while a floor has at most 7 rooms. L101 gets 7 + 1 = 8, so its
        // type is 8 % 5 = 3, the Loft. L302 gets 23 and is inactive, L203 gets 17 and is option
        // only, and L205 gets 19 and has an alert.
        const place = floor * 7 + number;
        const view = views[place % views.length]!;
        rooms(store).insert({
          customerId,
          LocationNumber: `${prefix}${floor}${String(number).padStart(2, '0')}`,
          LocationDescription: `Floor ${floor}, ${view.valuename.toLowerCase()} side`,
          roomTypeId: types[place % types.length]!.id,
          TabletStatus: place % 23 === 0 ? 0 : place % 17 === 0 ? 2 : 1,
          alert: place % 19 === 0 ? 1 : 0,
          labels: [
            { tagId: label('Building'), valuelist: building.id },
            { tagId: label('Floor'), valueint: floor },
            { tagId: label('View'), valuelist: view.id },
            ...(number === 1 ? [{ tagId: label('Accessible'), valuebool: 1 }] : []),
          ],
        });
      }
    }
  }

  const typeId = (name: string) => types[typeNames.indexOf(name)]!.id;
  // The 180 for an upgrade to the Loft is thus a price for the whole stay.
  roomTypes(store).update(typeId('Loft'), { isUpgradePackage: 1, packagePerStay: 1 });
  for (const [place, [roomTypeDescription, standardRoomTypeId, ...codes]] of typeDetails.entries()) {
    const roomTypeId = types[place]!.id;
    // Takes the second match. For the Studio, the placeholder room is among the matches too and
    // was inserted before the others. Each type therefore needs at least two rooms.
    const roomTypeBaseId = rooms(store).by('roomTypeId', roomTypeId)[1]!.id;
    roomTypes(store).update(roomTypeId, { roomTypeDescription, standardRoomTypeId, roomTypeBaseId });
    for (const roomTypeCode of codes) roomCodes(store).insert({ customerId, roomTypeId, roomTypeCode });
  }
  for (const [from, to, rate] of upgradePlan) {
    const offer = { customerId, fromId: typeId(from), toId: typeId(to) };
    // A `loyaltyId` of null means all guests. A rate of 40 becomes 30 for status 2 and 20 for
    // status 3.
    upgrades(store).insert({ ...offer, loyaltyId: null, rate });
    upgrades(store).insert({ ...offer, loyaltyId: 2, rate: rate * 0.75 });
    upgrades(store).insert({ ...offer, loyaltyId: 3, rate: rate / 2 });
  }

  // A second customer lets tests check that neither its rooms nor its types show up for customer
  // 1.
  const elsewhere = roomTypes(store).insert({ customerId: 2, roomTypeName: 'Single Apartment' }).id;
  rooms(store).insert({ ...noRoom, customerId: 2, roomTypeId: elsewhere });
  for (const LocationNumber of ['A1', 'A2', 'A3', 'B1', 'B2', 'B3']) {
    rooms(store).insert({
      ...plain,
      customerId: 2,
      roomTypeId: elsewhere,
      LocationNumber,
      LocationDescription: `Apartment ${LocationNumber}`,
    });
  }
}
