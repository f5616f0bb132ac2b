/*
 * Fills gaps in a stored room filter, supplies the filter of an empty form, and puts the active
 * conditions into words. The three functions share one idea of the default: building status 1 and
 * sort order 1.
 */
import { listedIds } from '../core/stored-values.model';
import { type DashboardRoomFilter, type RoomConditions, showRoomsChoices } from './dashboard.model';

/** Completes a filter from the device, the server or a saved view with default values. Invalid values are replaced. */
export function withDefaults(kept: Partial<DashboardRoomFilter>): DashboardRoomFilter {
  // A copy, so that the caller's conditions aren't changed.
  const filter: Partial<RoomConditions> = { ...kept.filter };
  const buildingStatus = listedIds(filter.buildingStatus);
  return {
    ...kept,
    filter: { ...filter, buildingStatus: buildingStatus.length ? buildingStatus : [1], sort: Number(filter.sort) || 1 },
    roomLabels: { labels: kept.roomLabels?.labels ?? [] },
    buildingStructure: [],
  };
}

/**
 * A function rather than a constant, so each caller gets its own arrays and objects to edit.
 */
export const noConditions = (): Pick<DashboardRoomFilter, 'filter' | 'roomLabels' | 'labels' | 'buildingFilter'> => ({
  filter: { guestFilter: { labels: [], companyId: null, payeeId: null }, buildingStatus: [1], sort: 1 },
  roomLabels: { labels: [] },
  labels: [],
  buildingFilter: [],
});

/** Describes the active conditions in a few words. Empty if there are none. */
export function conditionsInWords({ filter, labels, buildingFilter }: DashboardRoomFilter, room: string): string {
  const stays = filter.guestFilter ?? {};
  // Pairs a condition with its words, in the order in which they are read. The building status is
  // compared as text: `[1]` becomes "1" and isn't named, while `[1, 2]` becomes "1,2" and is.
  const named: [isSet: unknown, words: string | undefined][] = [
    [filter.showRooms !== 'all', showRoomsChoices.find(({ value }) => value === filter.showRooms)?.text],
    [filter.customerTabletId?.length, `${room} Number`],
    [filter.roomType?.length, `${room} Type`],
    [filter.roomStatus, 'Room Status'],
    [buildingFilter?.length, 'Building'],
    [String(filter.buildingStatus) !== '1', 'Building Status'],
    [labels?.length || stays.labels?.length, 'Labels'],
    [stays.guestStatus?.length, 'Status'],
    [stays.instanceTypeId, 'Type'],
    [stays.payeeId, 'Payee'],
    [stays.companyId, 'Company'],
  ];
  // Both parts must be truthy. A missing `showRooms` differs from "all" but matches no choice, so
  // it has no words and is dropped.
  return named.flatMap(([isSet, words]) => (isSet && words ? words : [])).join(', ');
}
