import type { LabelFilterRow } from '../label-filter/label-filter.model';
import type { Label, LabelValue } from '../labels/label.model';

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
  identifier?: string | null;
  excludeocccheck?: number | boolean | null;
  /** The base room of its type. */
  baseRoomId?: number | null;
  /** Only where one room is asked for, or all with their labels. */
  assignedLabels?: AssignedLabel[];
  /** Of a copy: the room that it was made from. */
  originalcustomertabletId?: number;
}

/** A label value of a room, with what it takes to show it. */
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

/** A room as its form sends it. */
export interface SavedRoom extends Omit<RoomRecord, 'customerTabletid' | 'TabletStatus'> {
  customerTabletid?: number | null;
  TabletStatus?: ActiveStateCode | boolean | null;
  additionalFields: null;
  fullUpdate: true;
  shareWithCustomer?: number[];
  /** The labels that the form has offered. */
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
  /** The room that stands for the type. */
  roomTypeBaseId?: number | null;
  standardRoomTypeId?: number | null;
  upgradePossible?: number;
  isUpgradePackage?: number;
  packagePerStay?: number;
  roomTypeOrder?: number;
  roomTypeImage?: string | null;
}

/** What another system calls a room type. */
export interface RoomTypeCode {
  roomTypeCodeId: number;
  roomTypeCode: string;
  roomTypeId: number;
}

/** An upgrade from one room type to another; its id is `lnkRoomTypeId`. */
export interface RoomUpgradeOffer {
  lnkRoomTypeId: number;
  nightlyUpgradeRate: number | null;
  /** The loyalty status that it is for; empty for all other guests. */
  description?: string | null;
  gueststatusId?: number | null;
  fromName?: string;
  toName?: string;
  upgradeToRoomTypeId?: number;
  /** The same as `toName`, in the list of one room type. */
  roomTypeName?: string;
  /** 1: the price is for the whole stay. */
  packagePerStay?: number;
}

/** A loyalty status as the pages about rooms and offers get it. */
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

/** The customers that a room is shared with, and those that it can be shared with. */
export interface RoomSharingInfo {
  roomSharedCustomer?: number[];
  allDestinationCustomer?: { customerId: number; customerName: string }[];
}

export interface LeaseRateType {
  leaseratetypeId: number;
  leaseratetypeName: string;
}

/** What the rooms pages narrow their list by. */
export interface RoomFilter {
  roomNum?: string;
  roomTypeId?: number | null;
  TabletStatus?: 0 | 1 | null;
  labels?: LabelFilterRow[];
  buildingFilter?: number[];
  filterBy?: string;
  orderBy?: string;
}
