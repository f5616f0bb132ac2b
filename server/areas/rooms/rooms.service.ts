import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import type { RoomTypeRecord, StandardRoomType } from '../../../src/app/rooms/room.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { numbered } from '../../platform/lists.ts';
import { type Asker, Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { buildingLabel, buildingWithParts, listValues, type StoredListValue } from '../labels/labels.service.ts';
import { holdsLabelValues } from '../labels/value-holders.service.ts';

export interface Room extends Stored {
  customerId: number;
  /** The room number, or `noRoom`. */
  LocationNumber: string;
  LocationDescription: string;
  roomTypeId: number | null;
  identifier?: string | null;
  excludeocccheck?: 0 | 1;
  /** 1 active, 0 inactive, 2 option only. */
  TabletStatus: 0 | 1 | 2;
  alert: 0 | 1;
  labels: LabelValue[];
  /** The customers with whom the room is shared. Each has a copy of it. */
  sharedWith?: number[];
  /** For a copy of a shared room: the id of the original. */
  sourceId?: number;
}

export interface RoomType extends Stored, Omit<RoomTypeRecord, 'roomTypeId'> {
  customerId: number;
  /** 1: the price of an upgrade to this type is for the whole stay, not for each night. */
  packagePerStay?: 0 | 1;
}

/** The number of the placeholder room for stays that have no room yet. */
export const noRoom = '0';

export const rooms = (store: Store) => store.collection<Room>('rooms');
export const ownRooms = new Owned('room', rooms, { name: ({ LocationNumber }) => LocationNumber });
holdsLabelValues(rooms);

export const roomTypes = (store: Store) => store.collection<RoomType>('roomTypes');
export const ownRoomTypes = new Owned('room type', roomTypes, { name: ({ roomTypeName }) => roomTypeName });
foreignKey('room', roomTypes, inField('roomTypeBaseId'), 'set null');

export const standardRoomTypes: StandardRoomType[] = numbered('standardRoomTypeId', 'standardRoomTypeName', [
  'Single',
  'Double',
  'Twin',
  'Studio',
  'Apartment',
  'Suite',
  'Shared',
]);

/** The room of a stay. Undefined if it has none, or only the placeholder room. */
export function realRoom(store: Store, { roomId }: { roomId: number | null }): Room | undefined {
  const room = roomId ? rooms(store).get(roomId) : undefined;
  return room?.LocationNumber === noRoom ? undefined : room;
}

/** The type of a stay's room, or the requested type while it has no room. */
export const roomTypeOf = (store: Store, stay: { roomId: number | null; roomTypeId: number | null }): number | null =>
  realRoom(store, stay)?.roomTypeId ?? stay.roomTypeId;

/** The building that a room stands in. */
export function buildingOf(store: Store, room: Room): number | null {
  const structure = buildingLabel(store, room.customerId);
  return room.labels.find(({ tagId }) => tagId === structure?.id)?.valuelist ?? null;
}

export const findBuilding = (store: Store, room: Room | undefined): StoredListValue | undefined =>
  room && listValues(store).get(buildingOf(store, room) ?? 0);

/** Whether a room can be booked: the room and its building are active. "Option only" rooms count as active. */
export const isActiveRoom = (store: Store, room: Room): boolean =>
  room.TabletStatus !== 0 && room.LocationNumber !== noRoom && findBuilding(store, room)?.active !== 0;

/** The ids of all rooms in these buildings and their parts. */
export const roomsInBuildings = (asker: Asker, named: number[]): Set<number> =>
  roomsDirectlyIn(
    asker,
    named.flatMap((id) => buildingWithParts(asker.store, asker.user.customerId, id)),
  );

/**
 * The ids of all rooms in the buildings that a user has ticked in the tree. Ticking a building also ticks its parts, and the
 * user may have unticked some of them. If none of its parts is in the list, the building stands for all of them.
 */
export const roomsInTickedBuildings = (asker: Asker, ticked: number[]): Set<number> =>
  roomsDirectlyIn(
    asker,
    ticked.flatMap((id) => {
      const whole = buildingWithParts(asker.store, asker.user.customerId, id);
      return whole.some((part) => part !== id && ticked.includes(part)) ? [id] : whole;
    }),
  );

function roomsDirectlyIn(asker: Asker, buildings: number[]): Set<number> {
  const { store, user } = asker;
  const ids = new Set(buildings);
  const structure = buildingLabel(store, user.customerId);
  const isInside = ({ tagId, valuelist }: LabelValue) => tagId === structure?.id && ids.has(valuelist ?? 0);
  const found = ids.size ? ownRooms.list(asker).filter((room) => room.labels.some(isInside)) : [];
  return new Set(found.map(({ id }) => id));
}
