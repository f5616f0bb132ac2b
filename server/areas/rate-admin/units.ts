/*
 * Groups the units of one type by the value of their building label. Units without this label come
 * under undefined, where no building id finds them.
 */
import type { Asker } from '../../platform/owned.ts';
import { buildingLabel } from '../labels/labels.service.ts';
import { ownRooms, type Room } from '../rooms/rooms.service.ts';

export function unitsByBuilding(asker: Asker, roomTypeId: number): Map<number | null | undefined, Room[]> {
  const structure = buildingLabel(asker.store, asker.user.customerId)?.id;
  return Map.groupBy(
    ownRooms.by(asker, 'roomTypeId', roomTypeId),
    ({ labels }) => labels.find(({ tagId }) => tagId === structure)?.valuelist,
  );
}
