/** How the list of one record view is filtered on this device. */
export interface RecordFilter {
  customerrecordviewId?: number | string | null;
  /** Absent or empty: the statuses that the record view lists by default. */
  guestStatus?: number[];
  excludeAttention?: boolean;
  instanceTypeId?: number | null;
  arriveType?: DayComparison | null;
  arriveDate?: string | null;
  arriveDateTo?: string | null;
  departType?: DayComparison | null;
  departDate?: string | null;
  departDateTo?: string | null;
  companyId?: number | null;
  payeeId?: number | null;
  loyaltyTypes?: unknown[];
  roomTypeId?: number | null;
  buildingFilter?: number[];
  /** The rows of a label filter. */
  labels?: unknown[];
  filterBy?: unknown;
  orderBy?: RecordOrder;
  FilterName?: string;
  lnksavedguestfilterId?: number;
  customerId?: number;
  userId?: number;
}

export type DayComparison = 'before' | 'on' | 'after' | 'between';

export interface ContactFilter {
  contactStatus?: number[] | null;
  contactType?: number[] | null;
  contactActiveStatus?: 0 | 1;
  contactId?: number | number[] | null;
  messageChanneId?: number[];
  companyId?: number | null;
  labels?: unknown[];
  task?: object | null;
  invoice?: object | null;
}

export type RecordOrder = 'lastName' | 'firstName' | 'arrival' | 'departure' | 'locationNumber';
export type OrderType = 'ASC' | 'DESC';

/** Search and order of the stay list, the same in every record view. */
export interface RecordQuickFilter {
  nameSearch: string;
  confirmationNum: string;
  orderBy: RecordOrder;
  orderType: OrderType;
}

export interface ContactQuickFilter {
  contactName: string;
  /** By last or by first name. */
  orderBy: RecordOrder;
  orderType: OrderType;
}
