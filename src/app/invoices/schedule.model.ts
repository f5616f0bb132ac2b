import type { InvoiceItem } from './invoice-item.model';

export const ScheduleFrequency = { daily: 1, weekly: 2, biWeekly: 3, monthly: 4, once: 5, custom: 6 } as const;
export const ScheduleDate = { fixed: 1, ofStay: 2, label: 3 } as const;

/** When and how often items are made from a template. Values that a choice hides stay in it, and mean nothing. */
export interface InvoiceItemSchedule {
  invoiceitemscheduleId?: number;
  invoiceitemschedulename: string;
  invoiceitemschedulefrequencyId: number;
  custominvoiceitemschedulefrequency?: number | null;
  refinvoiceitemschedulefrequencytypeId?: number | null;
  paymenttermId: number;
  /** It begins after the last charge for its rate type, also where days before that are not charged. */
  createfollowingii?: boolean;
  groupcharges?: boolean;
  /** Periods that were over when it was linked are billed too. */
  createinpast?: boolean;
  proratelabelId?: number | null;
  /** Monthly periods end with the calendar's months. Asked only without a label. */
  prorate?: boolean | null;
  /** An item is due to be made so many days after its period begins. */
  offsetdays: number;
  startdateconfigId: number;
  startDate?: string | null;
  startdatelabelId?: number | null;
  enddateconfigId?: number | null;
  endDate?: string | null;
  enddatelabelId?: number | null;
}

/** A template and a schedule, linked to one record. */
export interface ScheduledTemplate {
  lnkinvoiceiteminvoiceitemscheduleId: number;
  invoiceitemtemplateId: number;
  invoiceitemtemplatename: string;
  invoiceitemscheduleId: number;
  invoiceitemschedulename: string;
  validation?: Record<string, ScheduledTemplateCheck> | null;
}

/** What the server makes of a link's next charge, with the fields of the item that it would create. */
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

/** A template and a schedule that are to be linked to a record. */
export interface NewScheduledTemplate extends BilledRecord {
  invoiceitemtemplateId: number;
  invoiceitemscheduleId: number;
  assignedguestinstanceId: number | null;
}

/** What a new link charges at once: from the first to the last day, and the sum of the prices without tax. */
export interface ChargesAtOnce {
  count: number;
  /** If nothing is charged at once, these three tell of the first charge. They are missing if there is none. */
  startdate?: string | null;
  enddate?: string | null;
  price?: number;
  /** The day on which the next charge is made. */
  createdOn?: string | null;
  /** Why the schedule can't go on. */
  err?: string;
}

/** Exactly one of the two is set. */
export interface BilledRecord {
  customerguestinstanceId: number | null;
  guestmasterId: number | null;
}

export interface DefaultPayee {
  defaultpayeeId: number | null;
  paymenttermId: number | null;
}
