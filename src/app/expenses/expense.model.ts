import type { DateFilterOption } from '../shared/dates/date-filter.model';

export const EntryStatus = { open: 1, paid: 2 } as const;

/** The stay, room or building to which an expense belongs. `moduleId` tells which of the three ids is used. */
export interface ExpenseTarget {
  moduleId?: number | null;
  customerguestinstanceId?: number | null;
  customerTabletid?: number | null;
  tagvalueId?: number | null;
}

/** The name of the id field for each `ModuleId`. */
export const targetIds = [
  [1, 'customerguestinstanceId'],
  [3, 'customerTabletid'],
  [8, 'tagvalueId'],
] as const;

/** The kind of record: that of the first id that is set, or else `moduleId`. */
export const kindOf = (target: ExpenseTarget): number | null =>
  targetIds.find(([, id]) => target[id])?.[0] ?? target.moduleId ?? null;

/** Removes the ids that don't belong to this kind of record. */
export const asKind = (target: ExpenseTarget, moduleId: number | null): Required<ExpenseTarget> => ({
  moduleId,
  customerguestinstanceId: (moduleId === 1 && target.customerguestinstanceId) || null,
  customerTabletid: (moduleId === 3 && target.customerTabletid) || null,
  tagvalueId: (moduleId === 8 && target.tagvalueId) || null,
});

/** An expense: money that the customer has spent, or owes to a vendor. */
export interface ExpenseJournal extends ExpenseTarget {
  journalId?: number;
  customerId?: number;
  /** Always 1. The expense type that users see is `ratetypeId` of a line. */
  expensetypeId?: number;
  entryStatusId?: number;
  vendorId?: number | null;
  vendorcontactId?: number | null;
  paymentmethodId?: number | null;
  paymentAccount?: unknown;
  paymentDate?: string | null;
  dueDate?: string | null;
  /** An amount that the user has typed is sent as text. */
  totalAmt?: number | string | null;
  entryComment?: string | null;
  rateTypeId?: number;
  /** For a new expense from a schedule's preview: the link's id. With it, the local server doesn't create the expense again. */
  lnkexpensetemplatescheduleId?: number;
  /** Set together with the link's id: the period of the schedule, even if the user changes the expense's dates. */
  nextexpensedate?: string | null;
  nextexpenseenddate?: string | null;
  lineItems: JournalLineItem[];

  // Set by the server.
  qbId?: number | string | null;
  reviewUserId?: number | null;
  reviewDate?: string | null;
  username?: string | null;
  createdDate?: string;
  journalstatusname?: string;
  companyname?: string;
  payeename?: string;
  paymentmethodname?: string;
  journalRecordType?: string;
  expenseRecord?: string;
}

export interface JournalLineItem extends ExpenseTarget {
  customerId?: number;
  startDate?: string | null;
  endDate?: string | null;
  entryDetails?: string | null;
  ratetypeId?: number | null;
  amount?: number | string | null;
  tax?: number | null;
  lineTotalAmount?: number | string | null;
  journalEntryNote?: string | null;
  financiallist?: number[] | null;
  index?: number;

  // Set by the server.
  ratetypename?: string;
  journalEntryForName?: string;
  lineItemRecord?: { guestName?: string; LocationNumber?: string; valuename?: string } | null;
}

export const assignedName = ({ lineItemRecord: record }: JournalLineItem): string | undefined =>
  record?.guestName || record?.LocationNumber || record?.valuename;

export interface JournalMeta {
  paymentMethod: { paymentmethodId: number; paymentmethodname: string }[];
  journalEntryFor: { journalEntryForId: number; entryFor: string; moduleId: number }[];
  journalStatus: { journalstatusId: number; journalstatusname: string }[];
  expenseType: { expenseTypeId: number; expenseTypeName: string }[];
  refExpenseType: { typeId: number; typeName: string }[];
}

export const filteredDates = ['dueDate', 'paymentDate', 'startDate', 'endDate'] as const;

export interface ExpenseFilter
  extends ExpenseTarget, Partial<Record<(typeof filteredDates)[number], DateFilterOption | null>> {
  entrystatusId?: number | null;
  ratetypeId?: number | null;
  expensetypeId?: null;
  vendorId?: number | null;
}

export interface ExpenseBulkUpdate extends ExpenseTarget {
  paymentDate?: string | null;
  paymentmethodId?: number | null;
}

export type ExpenseBulkResult = { type: 'review' } | { type: 'update'; data: ExpenseBulkUpdate };

/** A template with values for similar expenses. The three texts may contain placeholders. */
export interface ExpenseTemplate {
  expensetemplateId?: number;
  expensetemplatename: string;
  vendorId: number;
  vendorcontactId?: number | null;
  paymentmethodId?: number | null;
  typeId: number;
  expensenotes?: string | null;
  description: string;
  ratetypeId: number;
  financiallist?: number[];
  lineitemnotes?: string | null;
  /**
   * The source of the price: the field `price`, the label `pricelabelId`, or the record's rate of the type `priceratetypeId`.
   */
  priceFrom?: 'fixed' | 'label' | 'rate' | null;
  price?: number | null;
  pricelabelId?: number | null;
  priceratetypeId?: number | null;
  pricetypeId?: number | null;
  pricetypelabelId?: number | null;
}

export function priceSourceOf(template: Partial<ExpenseTemplate>): ExpenseTemplate['priceFrom'] {
  if ((template.price ?? null) !== null) return 'fixed';
  if (template.pricelabelId) return 'label';
  return template.priceratetypeId ? 'rate' : null;
}

/** The ids of the record. In requests about schedules, the room's id is called `customertabletId`. */
export interface ExpenseRecordIds {
  customerguestinstanceId?: number | null;
  customertabletId?: number | null;
  tagvalueId?: number | null;
}

export type ExpenseScheduleLink =
  | { unlink: true; lnkexpensetemplatescheduleId: number }
  | (ExpenseRecordIds & {
      expensetemplateId: number | null;
      scheduleId: number | null;
      assignToSelf: boolean;
      assignedcustomerguestinstanceId?: number | null;
      assignedcustomertabletId?: number | null;
      assignedtagvalueId?: number | null;
    });

/** The link between a record, an expense template and a financial schedule. */
export interface ScheduledExpense {
  lnkexpensetemplatescheduleId: number;
  expensetemplateId: number;
  expensetemplatename: string;
  scheduleId: number;
  invoiceitemschedulename: string;
  validation: ScheduledExpenseCheck;
}

/** A preview of a schedule's next expense, and any problem with it. */
export interface ScheduledExpenseCheck
  extends
    ExpenseRecordIds,
    Pick<ExpenseJournal, 'customerId' | 'moduleId' | 'vendorId' | 'vendorcontactId' | 'paymentmethodId' | 'dueDate'> {
  valid: boolean;
  finished: number | boolean;
  err?: string;
  warn?: boolean;
  warntext?: string;
  assignedRecord?: string;
  ratetypeId?: number;
  ratetypename?: string;
  baseprice?: number;
  expensestartdate?: string | null;
  expenseenddate?: string | null;
  nextexpensecreatedate?: string | null;
  nextexpensedate?: string | null;
  nextexpenseenddate?: string | null;
  quantity?: number;
  estimatedPrice?: number;
  price?: number;
  description?: string;
  expensenotes?: string;
  financiallist?: number[];
}
