/*
 * Fills the store with sample data for sharing: a second customer with an administrator, a
 * building and up to three rooms. The building and rooms already exist for customer 1; the code
 * creates the originals afterwards and turns the existing records into copies by setting their
 * sourceId. The new customer comes first, then its building label and building, because the rooms
 * refer to them by id.
 */
import { customers, users } from '../../platform/accounts.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { addBuilding } from '../buildings/buildings.service.ts';
import { allRights } from '../core/lists.service.ts';
import { buildingLabel, buildings, labels, listValues } from '../labels/labels.service.ts';
import { buildingOf, rooms, roomTypes } from '../rooms/rooms.service.ts';
import { addRoomType, insertRoom } from '../rooms/saving.service.ts';
import { blankUser } from '../staff/staff.service.ts';

/** Adds a related customer who owns the Boathouse and shares three of its rooms. */
export function addSampleSharing({ store }: Server, { password }: SampleStart): void {
  // The id is taken out so that the new customer, who starts from the same fields, doesn't carry
  // it.
  const { id, ...master } = customers(store).get(1)!;
  customers(store).update(id, { config: { ...master.config, ROOM_SHARING: 1 } });
  const { id: customerId } = customers(store).insert({
    ...master,
    name: 'Harbour Suites',
    masterCustomerId: id,
    config: { ROOM_SHARING: 1 },
  });

  users(store).insert({
    ...blankUser,
    customerId,
    username: 'admin@suites.test',
    password,
    firstName: 'Signe',
    lastName: 'Halloran',
    mobile: '+1 212 555 0150',
    roleId: 2,
    tfaActive: 1,
    tfaEmail: 'admin@suites.test',
    security: Object.fromEntries(allRights.map((name) => [name, 1])),
  });

  // Rooms point to their building through this label, so the new customer needs one of its own.
  const structure = { ...buildingLabel(store, id)!, id: undefined, tagGroupId: null, customerId };
  const tagId = labels(store).insert(structure).id;
  const boathouse = buildings(store, id).find(({ valuename }) => valuename === 'Boathouse')!;
  const original = addBuilding(store, customerId, { valuename: 'Boathouse', address: boathouse.address });
  listValues(store).update(boathouse.id, { sourceId: original.id });

  const shared = rooms(store).filter((room) => buildingOf(store, room) === boathouse.id);
  for (const { id: copyId, LocationNumber, LocationDescription, roomTypeId, TabletStatus } of shared.slice(0, 3)) {
    const type = addRoomType(store, customerId, roomTypes(store).get(roomTypeId!)!.roomTypeName);
    // The original of B102 gets another description than its copy, so that field counts as
    // overridden there. sharedWith has to name customer 1, or the copy would not be matched with
    // its source.
    const source = insertRoom(store, customerId, {
      LocationNumber,
      LocationDescription: LocationNumber === 'B102' ? 'Corner room over the slipway' : LocationDescription,
      TabletStatus,
      roomTypeId: type.id,
      labels: [{ tagId, valuelist: original.id }],
      sharedWith: [id],
    });
    rooms(store).update(copyId, { sourceId: source.id });
  }
}
