import type { InvoiceFilter } from '../../invoices/invoice.model';
import type { LabelFilterRow } from '../../label-filter/label-filter.model';
import type { TaskFilter } from '../../tasks/filter/task-filter.model';

/** The filter of one record view, as it is stored on this device. */
export interface RecordFilter {
  customerrecordviewId?: number | string | null;
  /** The statuses to list. If it is absent or empty, the record view's default statuses are listed. */
  guestStatus?: number[] | null;
  /** Excludes stays that need attention. */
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
  loyaltyTypes?: number[] | null;
  roomTypeId?: number | null;
  buildingFilter?: number[];
  labels?: LabelFilterRow[];
  /** A preset of the server, such as "currentlyStaying". */
  filterBy?: unknown;
  orderBy?: RecordOrder;
  /** The name of the filter, if the user saves it for everybody. */
  FilterName?: string;
  lnksavedguestfilterId?: number | null;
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
  labels?: LabelFilterRow[];
  task?: TaskFilter | null;
  invoice?: InvoiceFilter | null;
}

export type RecordOrder = 'lastName' | 'firstName' | 'arrival' | 'departure' | 'locationNumber';
export type OrderType = 'ASC' | 'DESC';

/** The search and the order of the list of stays. They are the same in all record views. */
export interface RecordQuickFilter {
  nameSearch: string;
  confirmationNum: string;
  orderBy: RecordOrder;
  orderType: OrderType;
  /** Whether to search in all statuses of the view, instead of only its default statuses. */
  allStatuses?: boolean;
}

export interface ContactQuickFilter {
  contactName: string;
  /** Orders by last name or by first name. */
  orderBy: RecordOrder;
  orderType: OrderType;
}
