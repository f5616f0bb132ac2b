import type { LabelFilterRow } from '../label-filter/label-filter.model';

/** A service that guests can order. The server sorts the list by type, category and position. */
export interface ServiceItem {
  ServiceItemID: number;
  ServiceName: string;
  ServiceDesc: string;
  refServiceId: number;
  ServType: string;
  refServiceCategoryId: number | null;
  ServCat: string | null;
  /** The name of a file on the server: an uploaded icon, or one of `predefinedIcons`. */
  serviceIcon: string;
  serviceImage: string | null;
  serviceVideoLink: string | null;
  /** The price. Null means "market value". */
  ServiceValue: number | null;
  /**
   * The start and the end of the time in which the service is available. Only the time of day counts, which is in UTC for
   * today's date.
   */
  serviceStartTime: string;
  serviceEndTime: string;
  /**
   * The same times as hours in the customer's time zone. Only the local server sends them. They are needed because on a day
   * when daylight saving time begins, one hour has no UTC time.
   */
  startHour?: number;
  endHour?: number;
  /** The numbers of the days on which the service is available, comma-separated. */
  daysAvailable: string | null;
  /** The statuses of stays that can order the service. An empty list means all. */
  gueststatusId: number[];
  IsSpecial: 0 | 1;
  deliveryTimePadding: number;
  /** The time in minutes after which an open order of this service counts as overdue. */
  alert: number | null;
  customerMessageId: number | null;
  customerEventId: number | null;
  orderOverdueSettingId: number | null;
  orderOverdueMessageId: number | null;
  /** The maximum number of options. 0 means unlimited. */
  maxSelectedOptions: number;
  createinvoiceitem: 0 | 1;
  departmentId: number | null;
  ServiceAvailability: 0 | 1;
  activateTextbox: 0 | 1;
  textboxRequired: 0 | 1;
  optionsRequired: 0 | 1;
}

/** The fields that the requests to create and to change a service have in common. */
export interface ServiceItemRequest {
  serviceName: string | null;
  serviceDesc: string | null;
  serviceIcon: string | null;
  serviceImage: string | null;
  serviceVideoLink: string | null;
  serviceValue: number | string | null;
  /** The hour in the customer's time zone, sent as that hour on 1970-01-01 in UTC. */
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

/** A named group of services of the same type. */
export interface ServiceFamily extends ServiceType {
  customerServiceFamilyId: number;
  familyName: string;
}

export interface ServiceItemFamilyLink {
  /** The id of the record that links the service to the family. */
  serviceFamilyId: number;
  customerServiceFamilyId: number;
  familyName: string;
}

export interface ServiceDepartment {
  refDepartmentid: number;
  Description: string;
  showInTaskManager?: number;
}

/** An option in the catalogue. Several services can use it. */
export interface ServiceOption {
  option: number;
  title: string;
}

/** An option of a service, with its price there. */
export interface ServiceItemOption {
  /** The id of the record that links the option to the service. Undefined if the service is new. */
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

/** The id that stands for "create a new option" in the list of options. No real option has it. */
export const newOptionId = 72;
