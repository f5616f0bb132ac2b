import type { InvoiceItem } from './invoice-item.model';

export const ScheduleFrequency = { daily: 1, weekly: 2, biWeekly: 3, monthly: 4, once: 5, custom: 6 } as const;
export const ScheduleDate = { fixed: 1, ofStay: 2, label: 3 } as const;

/** When and how often items are created from a template. Values of hidden fields stay stored, but have no effect. */
export interface InvoiceItemSchedule {
  invoiceitemscheduleId?: number;
  invoiceitemschedulename: string;
  invoiceitemschedulefrequencyId: number;
  custominvoiceitemschedulefrequency?: number | null;
  refinvoiceitemschedulefrequencytypeId?: number | null;
  paymenttermId: number;
  /** A period begins after the last charge of the same rate type, even if earlier days have not been charged. */
  createfollowingii?: boolean;
  groupcharges?: boolean;
  /** Also bill the periods that had already ended when the schedule was linked to the record. */
  createinpast?: boolean;
  proratelabelId?: number | null;
  /** Whether monthly periods end with the calendar month. The form asks only if no `proratelabelId` is chosen. */
  prorate?: boolean | null;
  /** The number of days between the beginning of a period and the creation of its item. */
  offsetdays: number;
  startdateconfigId: number;
  startDate?: string | null;
  startdatelabelId?: number | null;
  enddateconfigId?: number | null;
  endDate?: string | null;
  enddatelabelId?: number | null;
}

/** The link between a record, a template and a schedule. */
export interface ScheduledTemplate {
  lnkinvoiceiteminvoiceitemscheduleId: number;
  invoiceitemtemplateId: number;
  invoiceitemtemplatename: string;
  invoiceitemscheduleId: number;
  invoiceitemschedulename: string;
  validation?: Record<string, ScheduledTemplateCheck> | null;
}

/** A preview of a link's next charge: the item that would be created, and any problem with it. */
export interface ScheduledTemplateCheck extends Partial<InvoiceItem> {
  valid: boolean;
  finished: number | boolean;
  err?: string;
  warn?: boolean;
  warntext?: string;
  payee?: string;
  assignedRecord?: string;
  ratetypename?: string;
  nextinvoiceitemcreatedate?: string;
  nextinvoicedate?: string;
  nextinvoiceenddate?: string;
  estimatedPrice?: number;
}

/** A template and a schedule that the user wants to link to a record. */
export interface NewScheduledTemplate extends BilledRecord {
  invoiceitemtemplateId: number;
  invoiceitemscheduleId: number;
  assignedguestinstanceId: number | null;
}

/**
 * A preview of a new link: the number of charges that are created immediately, their whole period, and their price without tax.
 */
export interface ChargesAtOnce {
  count: number;
  /** If nothing is charged immediately, these three fields describe the first charge. They are missing if there is none. */
  startdate?: string | null;
  enddate?: string | null;
  price?: number;
  /** The day on which the next charge will be created. */
  createdOn?: string | null;
  /** Why the schedule can't create any further charges. */
  err?: string;
}

/** The stay or contact that is billed. Exactly one of the two ids is set. */
export interface BilledRecord {
  customerguestinstanceId: number | null;
  guestmasterId: number | null;
}

export interface DefaultPayee {
  defaultpayeeId: number | null;
  paymenttermId: number | null;
}
