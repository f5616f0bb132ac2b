import type { LabelFilter } from '../label-filter/label-filter.model';
import type { AddressRecord, LabelListValue } from '../labels/label.model';
import type { ActiveStateCode } from '../rooms/room.model';

/** A building is a value of the label with the flag `buildingstructure`. `parenttagvalueId` links buildings to a tree. */
export type BuildingRecord = LabelListValue;

export interface BuildingSearchFilter {
  name?: string;
  active?: ActiveStateCode[];
  /** Leaves out entries that only group buildings, e.g. a city or a district. */
  onlyShowBuildings?: boolean;
  buildings?: number[];
  labels?: LabelFilter;
  address?: AddressRecord;
}
