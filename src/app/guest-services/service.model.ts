import type { LabelFilterRow } from '../label-filter/label-filter.model';

/** One service that can be ordered, as the list has it. The list is sorted by type, category and stored place. */
export interface ServiceItem {
  ServiceItemID: number;
  ServiceName: string;
  ServiceDesc: string;
  refServiceId: number;
  ServType: string;
  refServiceCategoryId: number | null;
  ServCat: string | null;
  /** A name in the file store: an uploaded icon, or one of `predefinedIcons`. */
  serviceIcon: string;
  serviceImage: string | null;
  serviceVideoLink: string | null;
  /** Null is "market value". */
  ServiceValue: number | null;
  /** Their UTC hour and minute, on today's date, are the time of day. */
  serviceStartTime: string;
  serviceEndTime: string;
  /**
   * The same as hours of the customer's day, from the local server only: on a day when the clocks change, one hour has no UTC
   * time.
   */
  startHour?: number;
  endHour?: number;
  /** Day numbers, joined by ",". */
  daysAvailable: string | null;
  /** The statuses of the stays that it is offered to; an empty list leaves none out. */
  gueststatusId: number[];
  IsSpecial: 0 | 1;
  deliveryTimePadding: number;
  /** Minutes. */
  alert: number | null;
  customerMessageId: number | null;
  customerEventId: number | null;
  orderOverdueSettingId: number | null;
  orderOverdueMessageId: number | null;
  /** 0 is any number. */
  maxSelectedOptions: number;
  createinvoiceitem: 0 | 1;
  departmentId: number | null;
  ServiceAvailability: 0 | 1;
  activateTextbox: 0 | 1;
  textboxRequired: 0 | 1;
  optionsRequired: 0 | 1;
}

/** What the requests that create and change an item have in common. */
export interface ServiceItemRequest {
  serviceName: string | null;
  serviceDesc: string | null;
  serviceIcon: string | null;
  serviceImage: string | null;
  serviceVideoLink: string | null;
  serviceValue: number | string | null;
  /** The hour of the customer's day, written as that hour of 1970-01-01 in UTC. */
  serviceStartTime: string;
  serviceEndTime: string;
  availableDays: string | null;
  guestStatus: string | null;
  isSpecial: string;
  deliveryTimePadding: string;
  serviceAvailability: number;
  serviceType: string;
  refServiceCategoryId: string;
  departmentId: string;
  orderOverdueSettingId: string | null;
  orderOverdueMessageId: number | string | null;
  alert: string;
  messageId: number | null;
  eventId: number | null;
  maxSelectedOptions: string;
  createinvoiceitem: number;
  activateTextbox?: boolean;
  serviceItemOptions: object[];
  tagFilterLines: LabelFilterRow[];
}

export interface ServiceType {
  refServiceId: number;
  Description: string;
}

export interface ServiceCategory {
  refServiceCategoryId: number;
  categoryName: string;
  categoryImage: string | null;
}

/** A named group of items inside one type. */
export interface ServiceFamily extends ServiceType {
  customerServiceFamilyId: number;
  familyName: string;
}

export interface ServiceItemFamilyLink {
  /** The link's own id. */
  serviceFamilyId: number;
  customerServiceFamilyId: number;
  familyName: string;
}

export interface ServiceDepartment {
  refDepartmentid: number;
  Description: string;
  showInTaskManager?: number;
}

/** An entry of the catalogue of options, which many items use. */
export interface ServiceOption {
  option: number;
  title: string;
}

/** An option on one item, with that item's price for it. */
export interface ServiceItemOption {
  /** The link's own id; an item that isn't created yet has none. */
  serviceItemOptionId?: number;
  refServiceItemOptionId: number;
  name: string;
  value: number;
  selectLimit: number | string | null;
  isOptionAvailable: number | string | null;
}

export interface ServiceChoice {
  value: number;
  title: string;
  selected?: boolean;
  eventId?: number;
}

/** Among the options this id stands for one that is yet to be made; no real option has it. */
export const newOptionId = 72;
