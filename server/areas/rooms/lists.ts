import type { RoomRecord, RoomTypeRecord } from '../../../src/app/rooms/room.model.ts';
import type { Asker } from '../../platform/owned.ts';
import { buildings } from '../labels/labels.service.ts';
import { buildingOf, ownRooms, ownRoomTypes, roomTypes } from './rooms.service.ts';

export const listedRoomTypes = (asker: Asker): RoomTypeRecord[] =>
  ownRoomTypes.list(asker).map(({ id, roomTypeName }) => ({ roomTypeId: id, roomTypeName }));

export function listedRooms(asker: Asker): RoomRecord[] {
  const { store, user } = asker;
  const byId = new Map(buildings(store, user.customerId).map((building) => [building.id, building]));
  return ownRooms.list(asker).map((room) => {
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
