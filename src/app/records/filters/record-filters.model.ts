import type { InvoiceFilter } from '../../invoices/invoice.model';
import type { LabelFilterRow } from '../../label-filter/label-filter.model';
import type { TaskFilter } from '../../tasks/filter/task-filter.model';

/** How the list of one record view is filtered on this device. */
export interface RecordFilter {
  customerrecordviewId?: number | string | null;
  /** Absent or empty: the statuses that the record view lists by default. */
  guestStatus?: number[] | null;
  /** Leaves out the stays that need attention. */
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
  /** The name under which the filter is saved for everybody, too. */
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

/** Search and order of the stay list, the same in every record view. */
export interface RecordQuickFilter {
  nameSearch: string;
  confirmationNum: string;
  orderBy: RecordOrder;
  orderType: OrderType;
  /** What is searched for is looked for in all statuses that a view has, not only in those that it lists by default. */
  allStatuses?: boolean;
}

export interface ContactQuickFilter {
  contactName: string;
  /** By last or by first name. */
  orderBy: RecordOrder;
  orderType: OrderType;
}
