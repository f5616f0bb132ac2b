/*
 * Turns stored rooms and room types into the records that clients receive, and searches the rooms.
 * A search first filters the rooms that the asker may reach, and only those that pass are
 * converted, with their type, building and labels looked up in the store.
 */
import { fold } from '../../../src/app/core/fold.model.ts';
import type { AssignedLabel, RoomFilter, RoomRecord, RoomTypeRecord } from '../../../src/app/rooms/room.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { passes, type TestsOf } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import { buildingLabel, labels, listValues } from '../labels/labels.service.ts';
import { valueNames } from '../records/label-values.service.ts';
import { ownRooms, ownRoomTypes, type Room, roomsInBuildings, type RoomType, roomTypes } from './rooms.service.ts';

/**
 * The defaults stand before the spread, so stored values replace them. The customer's id is left
 * out.
 */
export const sentRoomType = ({ id, customerId: _customer, ...type }: RoomType): RoomTypeRecord => ({
  upgradePossible: 1,
  roomTypeOrder: 0,
  ...type,
  roomTypeId: id,
});

/**
 * Sorts the stored records before the defaults are filled in, so a missing order has to count as 0
 * here as well.
 */
export const listedRoomTypes = (asker: Asker): RoomTypeRecord[] =>
  ownRoomTypes
    .list(asker)
    .sort((a, b) => (a.roomTypeOrder ?? 0) - (b.roomTypeOrder ?? 0))
    .map(sentRoomType);

export function listedRooms({ store, user }: Asker, rooms: Room[], withLabels = false): RoomRecord[] {
  const structure = buildingLabel(store, user.customerId);
  return rooms.map((room) => {
    // The building is the room's value for the customer's building label. If none is found, the
    // building's id, name, city and state are null.
    const building = listValues(store).get(room.labels.find(({ tagId }) => tagId === structure?.id)?.valuelist ?? 0);
    const type = roomTypes(store).get(room.roomTypeId ?? 0);
    return {
      customerTabletid: room.id,
      LocationNumber: room.LocationNumber,
      LocationDescription: room.LocationDescription,
      identifier: room.identifier,
      roomTypeId: room.roomTypeId,
      roomTypeName: type?.roomTypeName ?? null,
      baseRoomId: type?.roomTypeBaseId,
      TabletStatus: room.TabletStatus,
      excludeocccheck: room.excludeocccheck,
      tagvalueId: building?.id ?? null,
      buildingName: building?.valuename ?? null,
      city: building?.address?.city ?? null,
      state: building?.address?.state ?? null,
      alert: room.alert,
      assignedLabels: withLabels ? assignedLabels(store, room) : undefined,
    };
  });
}

function assignedLabels(store: Store, room: Room): AssignedLabel[] {
  return room.labels.map((value) => {
    // Every value must belong to an existing label, otherwise this line throws.
    const { tagName, tagValueTypeId, updateGuestDisplay, buildingstructure } = labels(store).get(value.tagId)!;
    const label = { tagName, tagValueTypeId, updateGuestDisplay, buildingstructure };
    // Later spreads win: the value's own fields replace those of the label, and the resolved names
    // replace both.
    return { ...label, ...value, ...valueNames(store, value), customerId: room.customerId, customertabletId: room.id };
  });
}

export const roomSearch = {
  roomNum: field.text().or(''),
  roomTypeId: field.id().optional().sentAs('roomType'),
  TabletStatus: field.wholeNumber().optional(),
  buildingFilter: field.list(field.id()),
  labels: labelFilter,
} satisfies FieldsOf<RoomFilter, 'filterBy' | 'orderBy'>;

export function searchRooms(call: Call<typeof roomSearch>): RoomRecord[] {
  const { roomNum, roomTypeId, TabletStatus, buildingFilter, labels } = call.sent;
  // Worked out once for the whole search, not again for each room.
  const inBuildings = roomsInBuildings(call, buildingFilter);
  const hasLabels = labelTest(labels);

  // A filter that isn't set leaves a falsy entry instead of a function. The comparisons with null
  // matter, because a status of 0 is a real choice and must still filter. An empty room number
  // needs no such case, as every text includes the empty one.
  const tests: TestsOf<typeof roomSearch, (room: Room) => boolean> = {
    roomNum: (room) => fold(room.LocationNumber).includes(fold(roomNum)),
    buildingFilter: buildingFilter.length && ((room) => inBuildings.has(room.id)),
    roomTypeId: roomTypeId !== null && ((room) => room.roomTypeId === roomTypeId),
    TabletStatus: TabletStatus !== null && ((room) => room.TabletStatus === TabletStatus),
    labels: hasLabels && ((room) => hasLabels(room.labels)),
  };
  return listedRooms(call, ownRooms.list(call).filter(passes(tests)));
}
