/*
 * Finds the units that a dashboard request asks for. `findUnits` builds one test from the request,
 * runs it over the asker's rooms, and adds the building name and distance to those that pass. The
 * building's status comes from the room's own label, so it is handed to the test along with the
 * room.
 */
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
  /**
   * Undefined if the request has no address or no place is found for the building.
   */
  distance?: number;
}

/**
 * Returns a test whether a unit matches the filter. An inactive unit, or a unit in an inactive building, also counts as active
 * while somebody is in it.
 */
function unitTest(asker: Asker, house: House, { filter, labels, buildingFilter }: RoomFilter) {
  const { customerTabletId: chosen, roomType, roomStatus, buildingStatus } = filter;
  const isChosen = new Set(chosen);
  const hasLabels = labelTest(labels);
  const inBuildings = roomsInTickedBuildings(asker, buildingFilter);
  const isInUse = ({ id }: Room) =>
    stays(asker.store)
      .by('roomId', id)
      .some((stay) => isInHouse(house, stay));
  // With `roomStatus` 1, a room with `TabletStatus` 0 passes only while it is in use. With 0, such
  // a room passes in either case.
  const hasStatus = (room: Room) =>
    roomStatus === null || Boolean(roomStatus) === Boolean(room.TabletStatus) || (roomStatus === 1 && isInUse(room));
  // An empty list means no restriction. For a building with status 0 and the wanted list [1], the
  // room passes only while somebody is in it.
  const buildingHasStatus = (room: Room, status: number) =>
    !buildingStatus.length ||
    buildingStatus.some((wanted) => wanted === status) ||
    (!status && buildingStatus.includes(1) && isInUse(room));

  return (room: Room, statusOfBuilding: number): boolean => {
    if (room.LocationNumber === noRoom) return false;
    if (isChosen.size && !isChosen.has(room.id)) return false;
    // A room without a type is compared as type 0.
    if (roomType.length && !roomType.includes(room.roomTypeId ?? 0)) return false;
    if (buildingFilter.length && !inBuildings.has(room.id)) return false;
    if (hasLabels && !hasLabels(room.labels)) return false;
    // The status comes last because it may have to search the room's stays.
    return hasStatus(room) && buildingHasStatus(room, statusOfBuilding);
  };
}

/** The units that match the filter, in its order. With an address, the nearest come first. */
export function findUnits(asker: Asker, house: House, request: RoomFilter): Unit[] {
  const { filter, locationFilter } = request;
  const { store, user } = asker;
  const structure = buildingLabel(store, user.customerId)?.id;
  const fits = unitTest(asker, house, request);
  const { lat = null, long = null } = (locationFilter?.locationProvided && locationFilter.data) || {};
  // Compared with null, because 0 is a valid coordinate.
  const from: Location | undefined = lat === null || long === null ? undefined : { lat, long };

  const units = ownRooms.list(asker).flatMap((room): Unit | [] => {
    // A room without a building label looks up id 0. If no building is found, it counts as active
    // and its name is empty.
    const building = listValues(store).get(room.labels.find(({ tagId }) => tagId === structure)?.valuelist ?? 0);
    if (!fits(room, Number(building?.active ?? 1))) return [];
    const place = from && findPlace(store, building?.address);
    return { room, buildingName: building?.valuename ?? '', distance: place && milesBetween(from, place) };
  });

  // Puts units without a distance last. If no address was sent, they all tie and the names decide.
  const far = Number.MAX_SAFE_INTEGER;
  return units.sort(
    (a, b) =>
      (a.distance ?? far) - (b.distance ?? far) ||
      (filter.sort === 1 && a.buildingName !== b.buildingName && compareNames(a.buildingName, b.buildingName)) ||
      compareNames(a.room.LocationNumber, b.room.LocationNumber),
  );
}

/**
 * Asking for active units, a building status or an address doesn't count as narrowing, but asking
 * for inactive units does.
 */
export const narrowsUnits = ({ filter, labels, buildingFilter }: RoomFilter): boolean =>
  [filter.customerTabletId, filter.roomType, labels, buildingFilter].some(({ length }) => length) ||
  filter.roomStatus === 0;
