import type { LabelFilterRow } from '../label-filter/label-filter.model';
import type { Label, LabelValue } from '../labels/label.model';

/** 1 active, 0 inactive, 2 only for options. */
export type ActiveStateCode = 0 | 1 | 2;

/** A room as the server lists it. */
export interface RoomRecord {
  customerTabletid: number;
  LocationNumber: string;
  LocationDescription?: string | null;
  roomTypeId?: number | null;
  roomTypeName?: string | null;
  TabletStatus?: ActiveStateCode | null;
  /** Set for a room in a building's list, which contains the building's label and the room's state. */
  tagId?: number | null;
  active?: ActiveStateCode | null;
  /** The id of the building. */
  tagvalueId?: number | null;
  buildingName?: string | null;
  city?: string | null;
  state?: string | null;
  alert?: number;
  identifier?: string | null;
  excludeocccheck?: number | boolean | null;
  /** The id of the room type's base room. */
  baseRoomId?: number | null;
  /** Set only if a single room was requested, or all rooms with their labels. */
  assignedLabels?: AssignedLabel[];
  /** Set for a copied room: the id of the original. */
  originalcustomertabletId?: number;
}

/** A room's label value, with all that is needed to display it. */
export interface AssignedLabel
  extends
    LabelValue,
    Pick<Label, 'tagName' | 'tagValueTypeId' | 'updateGuestDisplay' | 'buildingstructure' | 'customerId'> {
  valuename?: string | null;
  userName?: string | null;
  contactName?: string | null;
  companyname?: string | null;
  valueContent?: string | number | null;
}

/** A room as a save request sends it. */
export interface SavedRoom extends Omit<RoomRecord, 'customerTabletid' | 'TabletStatus'> {
  customerTabletid?: number | null;
  TabletStatus?: ActiveStateCode | boolean | null;
  additionalFields: null;
  fullUpdate: true;
  shareWithCustomer?: number[];
  /** The ids of all labels that the form offered. */
  availableTagIds?: (number | '')[];
}

export interface StandardRoomType {
  standardRoomTypeId: number;
  standardRoomTypeName: string;
}

export interface RoomTypeRecord {
  roomTypeId: number;
  roomTypeName: string;
  roomTypeDescription?: string | null;
  /** The id of the type's base room, which represents the type. */
  roomTypeBaseId?: number | null;
  standardRoomTypeId?: number | null;
  upgradePossible?: number;
  isUpgradePackage?: number;
  packagePerStay?: number;
  roomTypeOrder?: number;
  roomTypeImage?: string | null;
}

/** A room type as a save request sends it. A new one has no id. */
export interface SavedRoomType {
  roomTypeId?: number;
  name: string | null;
  desc: string | null;
  standardRoomTypeId: number | null;
  upgrade: number;
  roomTypeOrder: number | null;
  isPackage: number;
  perStay: number;
  roomTypeImage: string | null;
}

/** The code that another system uses for a room type. */
export interface RoomTypeCode {
  roomTypeCodeId: number;
  roomTypeCode: string;
  roomTypeId: number;
}

/** An upgrade from one room type to another; its id is `lnkRoomTypeId`. */
export interface RoomUpgradeOffer {
  lnkRoomTypeId: number;
  nightlyUpgradeRate: number | null;
  /** The loyalty status for which the upgrade is offered. Empty for all other guests. */
  description?: string | null;
  gueststatusId?: number | null;
  fromName?: string;
  toName?: string;
  upgradeToRoomTypeId?: number;
  /** The same as `toName`. The list of a single room type uses this field. */
  roomTypeName?: string;
  /** 1 if the price is for the whole stay, not per night. */
  packagePerStay?: number;
}

/** A loyalty status as the pages about rooms and offers receive it. */
export interface LoyaltyType {
  gueststatusid: number;
  description: string;
  active: number;
}

export interface RateCode {
  rateCodeId: number;
  rateCode: string;
}

export interface RateCodeExclusion {
  rateCodeExclusionId: number;
  rateCode: string;
}

/** The customers with whom a room is shared, and all with whom it can be shared. */
export interface RoomSharingInfo {
  roomSharedCustomer?: number[];
  allDestinationCustomer?: { customerId: number; customerName: string }[];
}

export interface LeaseRateType {
  leaseratetypeId: number;
  leaseratetypeName: string;
}

export interface RoomFilter {
  roomNum?: string;
  roomTypeId?: number | null;
  TabletStatus?: 0 | 1 | null;
  labels?: LabelFilterRow[];
  buildingFilter?: number[];
  filterBy?: string;
  orderBy?: string;
}
