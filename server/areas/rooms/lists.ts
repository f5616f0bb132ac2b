import type { RoomRecord, RoomTypeRecord } from '../../../src/app/rooms/room.model.ts';
import type { Store } from '../../platform/store.ts';
import { buildings } from '../labels/labels.service.ts';
import { buildingOf, rooms, roomTypes } from './rooms.service.ts';

export const listedRoomTypes = (store: Store, customerId: number): RoomTypeRecord[] =>
  roomTypes(store)
    .by('customerId', customerId)
    .map(({ id, roomTypeName }) => ({ roomTypeId: id, roomTypeName }));

export function listedRooms(store: Store, customerId: number): RoomRecord[] {
  const byId = new Map(buildings(store, customerId).map((building) => [building.id, building]));
  return rooms(store)
    .by('customerId', customerId)
    .map((room) => {
      const building = byId.get(buildingOf(store, room) ?? 0);
      return {
        customerTabletid: room.id,
        LocationNumber: room.LocationNumber,
        LocationDescription: room.LocationDescription,
        roomTypeId: room.roomTypeId,
        roomTypeName: roomTypes(store).get(room.roomTypeId)?.roomTypeName ?? null,
        TabletStatus: room.TabletStatus,
        tagvalueId: building?.id ?? null,
        buildingName: building?.valuename ?? null,
        city: building?.address?.city ?? null,
        state: building?.address?.state ?? null,
        alert: room.alert,
      };
    });
}
