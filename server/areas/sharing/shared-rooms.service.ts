/*
 * Shares rooms with related customers and keeps the copies in step. offeredRoom states what the
 * original has to give in the receiving customer's own ids, deliveredRoom does the same after
 * adding what is lacking, and takenChanges turns the chosen part into changes that updateRoom can
 * store. shareRoom runs this with everything chosen when a customer is added; passOnRoom runs it
 * with what was still in step before the change.
 */
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import { customers } from '../../platform/accounts.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { relatedCustomers } from '../core/related-customers.service.ts';
import { writeChanges } from '../history/history.service.ts';
import { buildingLabel } from '../labels/labels.service.ts';
import { buildingOf, findBuilding, noRoom, rooms, roomTypes, type Room } from '../rooms/rooms.service.ts';
import { addRoomType, insertRoom, type RoomChanges, updateRoom } from '../rooms/saving.service.ts';
import { copyOfBuilding, shareBuilding } from './shared-buildings.service.ts';
import { type Choice, inStep, offeredLabels, type Synced, taking } from './synced.ts';

/** The field for the customers with whom a room is shared. */
export const sharedWith = field
  .list(
    field.id().must('a related customer', (id, { store, user }) => {
      const own = customers(store).get(user.customerId)!;
      return relatedCustomers(store, own).some((related) => related.id === id);
    }),
  )
  .map((ids) => [...new Set(ids)])
  .titled('Share with customer', (ids, store) => ids.map((id) => customers(store).get(id)?.name).join(', '))
  .like([]);

/**
 * The keys are the names used for syncing, such as status for TabletStatus. takenChanges turns
 * room and status back, so the two have to change together.
 */
const roomFields = ({ LocationNumber, LocationDescription, roomTypeId, identifier, TabletStatus }: Room) => ({
  room: LocationNumber,
  LocationDescription,
  roomTypeId,
  identifier,
  status: TabletStatus,
});

type Fields = ReturnType<typeof roomFields>;

/** The other customer's room type with the same name. */
function typeFor(store: Store, source: Room, customerId: number) {
  const name = roomTypes(store).get(source.roomTypeId ?? 0)?.roomTypeName;
  const types = roomTypes(store).by('customerId', customerId);
  return { name, id: types.find(({ roomTypeName }) => roomTypeName === name)?.id ?? null };
}

export function offeredRoom(store: Store, source: Room, customerId: number): Synced<keyof Fields> {
  const labels = offeredLabels(store, ModuleId.room, { ...source, values: source.labels }, customerId);
  const tagId = buildingLabel(store, customerId)?.id;
  const building = copyOfBuilding(store, buildingOf(store, source), customerId);
  // This replaces what offeredLabels gave for the building label. If the customer has no copy of
  // the building, the entry stays in the map with undefined as its value.
  if (tagId) labels.set(tagId, building && { tagId, valuelist: building.id });
  return { fields: { ...roomFields(source), roomTypeId: typeFor(store, source, customerId).id }, labels };
}

export const roomInStep = (offered: Synced<keyof Fields>, copy: Room) => inStep(offered, roomFields(copy), copy.labels);

export function takenChanges(copy: Room, offered: Synced<keyof Fields>, chosen: Choice<keyof Fields>): RoomChanges {
  const { fields, values } = taking(offered, chosen, roomFields(copy), copy.labels);
  const { room, status, ...others } = fields as Fields;
  return { ...others, LocationNumber: room, TabletStatus: status, labels: values };
}

/** Like `offeredRoom`, but first adds the room type and the building that the other customer doesn't have. */
export function deliveredRoom(store: Store, source: Room, customerId: number): Synced<keyof Fields> {
  const type = typeFor(store, source, customerId);
  // The type and the building have to be there before offeredRoom looks them up; otherwise it
  // would offer roomTypeId null and no building.
  if (type.name && !type.id) addRoomType(store, customerId, type.name);
  const building = findBuilding(store, source);
  if (building) shareBuilding(store, building, customerId);
  return offeredRoom(store, source, customerId);
}

/** Shares a room with these customers. A customer who loses the room keeps an inactive copy, because its stays refer to it. */
export function shareRoom(asker: Asker, before: Room, customerIds: number[]): void {
  const { store } = asker;
  // An empty list passes both checks, since it shares the room with nobody.
  if (before.sourceId && customerIds.length) throw new Refusal(400, 'Only the owner of this room can share it');
  if (before.LocationNumber === noRoom && customerIds.length)
    throw new Refusal(400, 'The number 0 means "no room yet". You can\'t share it.');
  const source = rooms(store).update(before.id, { sharedWith: customerIds });
  writeChanges(asker, 'room', { sharedWith }, before, source);

  // Copies that were made inactive earlier are found here too, so sharing again with the same
  // customer reuses the old copy.
  const copies = new Map(
    rooms(store)
      .by('sourceId', source.id)
      .map((copy) => [copy.customerId, copy]),
  );
  // If sharedWith goes from [2, 3] to [3, 4], the copy of 2 gets status 0, that of 3 is left
  // alone, and 4 gets a copy below.
  for (const customerId of before.sharedWith ?? []) {
    if (!customerIds.includes(customerId)) updateRoom(store, copies.get(customerId)!, { TabletStatus: 0 });
  }
  for (const customerId of customerIds.filter((id) => !before.sharedWith?.includes(id))) {
    const { id: sourceId, LocationNumber } = source;
    const copy = copies.get(customerId) ?? insertRoom(store, customerId, { sourceId, LocationNumber });
    const offered = deliveredRoom(store, source, customerId);
    // Everything is chosen, so a reused copy loses its own changes to these fields and takes over
    // the status of the original again.
    const all = { fields: Object.keys(offered.fields) as (keyof Fields)[], labels: [...offered.labels.keys()] };
    updateRoom(store, copy, takenChanges(copy, offered, all));
  }
}

/** Passes changes of a room on to its copies, except for fields that the other customer has changed. */
export function passOnRoom(store: Store, before: Room, after: Room): void {
  for (const copy of rooms(store).by('sourceId', after.id)) {
    // Copies of customers who no longer share the room are left alone; passing on the status could
    // make them active again.
    if (!after.sharedWith?.includes(copy.customerId)) continue;
    // The room before the change shows what the copy still follows. If L101 becomes L100, a copy
    // numbered L101 follows, while one with another number keeps it.
    const synced = roomInStep(offeredRoom(store, before, copy.customerId), copy);
    updateRoom(store, copy, takenChanges(copy, deliveredRoom(store, after, copy.customerId), synced));
  }
}
