/** 1 active, 0 inactive, 2 only for options. */
export type ActiveStateCode = 0 | 1 | 2;

/** One room as the lists carry it. */
export interface RoomRecord {
  customerTabletid: number;
  LocationNumber: string;
  LocationDescription?: string | null;
  roomTypeId?: number | null;
  roomTypeName?: string | null;
  TabletStatus?: ActiveStateCode | null;
  /** A room that comes from a building's list carries its label, and its state in `active`. */
  tagId?: number | null;
  active?: ActiveStateCode | null;
  /** The building. */
  tagvalueId?: number | null;
  buildingName?: string | null;
  city?: string | null;
  state?: string | null;
  alert?: number;
}

export interface RoomTypeRecord {
  roomTypeId: number;
  roomTypeName: string;
}

/** An upgrade from one room type to another; its id is `lnkRoomTypeId`. */
export interface RoomUpgradeOffer {
  lnkRoomTypeId: number;
  nightlyUpgradeRate: number | null;
  [field: string]: unknown;
}

/** What the rooms pages narrow their list by. */
export interface RoomFilter {
  roomNum?: string;
  roomTypeId?: number | null;
  TabletStatus?: 0 | 1 | null;
  [field: string]: unknown;
}
