import type { Location } from '../../../src/app/dashboard/dashboard.model.ts';
import { compareNames } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import { labelTest } from '../labels/label-filter.service.ts';
import { buildingLabel, listValues } from '../labels/labels.service.ts';
import { stays } from '../records/records.service.ts';
import { type House, isInHouse } from '../records/room-nights.service.ts';
import { noRoom, ownRooms, type Room, roomsInTickedBuildings } from '../rooms/rooms.service.ts';
import { findPlace, milesBetween } from './places.ts';
import type { RoomFilter } from './requests.ts';

export interface Unit {
  room: Room;
  buildingName: string;
  distance?: number;
}

/**
 * The units that match the filter, in its order. With an address, the nearest come first. An inactive unit counts as active
 * while somebody is in it.
 */
export function findUnits(asker: Asker, house: House, request: RoomFilter): Unit[] {
  const { filter, labels, buildingFilter, locationFilter } = request;
  const { store, user } = asker;
  const structure = buildingLabel(store, user.customerId)?.id;
  const [chosen, hasLabels] = [new Set(filter.customerTabletId), labelTest(labels)];
  const inBuildings = roomsInTickedBuildings(asker, buildingFilter);
  const { lat = null, long = null } = (locationFilter?.locationProvided && locationFilter.data) || {};
  const from: Location | undefined = lat === null || long === null ? undefined : { lat, long };

  const units = ownRooms.list(asker).flatMap((room): Unit | [] => {
    const building = listValues(store).get(room.labels.find(({ tagId }) => tagId === structure)?.valuelist ?? 0);
    const buildingStatus = Number(building?.active ?? 1);
    const isInUse = () =>
      stays(store)
        .by('roomId', room.id)
        .some((stay) => isInHouse(house, stay));
    const fits =
      room.LocationNumber !== noRoom &&
      (!chosen.size || chosen.has(room.id)) &&
      (!filter.roomType.length || filter.roomType.includes(room.roomTypeId ?? 0)) &&
      (filter.roomStatus === null ||
        Boolean(filter.roomStatus) === Boolean(room.TabletStatus) ||
        (filter.roomStatus === 1 && isInUse())) &&
      (!filter.buildingStatus.length ||
        filter.buildingStatus.some((status) => status === buildingStatus) ||
        (!buildingStatus && filter.buildingStatus.includes(1) && isInUse())) &&
      (!buildingFilter.length || inBuildings.has(room.id)) &&
      (hasLabels?.(room.labels) ?? true);
    if (!fits) return [];
    const place = from && findPlace(store, building?.address);
    return { room, buildingName: building?.valuename ?? '', distance: place && milesBetween(from, place) };
  });

  const far = Number.MAX_SAFE_INTEGER;
  return units.sort(
    (one, other) =>
      (one.distance ?? far) - (other.distance ?? far) ||
      (filter.sort === 1 &&
        one.buildingName !== other.buildingName &&
        compareNames(one.buildingName, other.buildingName)) ||
      compareNames(one.room.LocationNumber, other.room.LocationNumber),
  );
}

export const narrowsUnits = ({ filter, labels, buildingFilter }: RoomFilter): boolean =>
  [filter.customerTabletId, filter.roomType, labels, buildingFilter].some(({ length }) => length) ||
  filter.roomStatus === 0;
