import type { LabelFilter } from '../label-filter/label-filter.model';
import type { AddressRecord, LabelListValue } from '../labels/label.model';
import type { ActiveStateCode } from '../rooms/room.model';

/** A building is one value of the label flagged `buildingstructure`; `parenttagvalueId` makes them a tree. */
export type BuildingRecord = LabelListValue;

export interface BuildingSearchFilter {
  name?: string;
  active?: ActiveStateCode[];
  /** Leaves out what only groups others: a city, a quarter. */
  onlyShowBuildings?: boolean;
  buildings?: number[];
  labels?: LabelFilter;
  address?: AddressRecord;
}
