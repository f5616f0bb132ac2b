import {
  asKind,
  type ExpenseTarget,
  type ExpenseTemplate,
  kindOf,
  targetIds,
} from '../../../src/app/expenses/expense.model.ts';
import { hangsOn, inField } from '../../platform/dependents.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Collection, Store, Stored } from '../../platform/store.ts';
import { ofOwnCompany } from '../invoices/invoices.service.ts';
import { type BilledDays, oncePerSchedule, type Scheduled } from '../invoices/schedules/billed-days.service.ts';
import { bookedIn } from '../invoices/setup/setup.service.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';
import { stays } from '../records/records.service.ts';

export type Target = Required<ExpenseTarget>;

/** Days are "YYYY-MM-DD". */
export interface Expense extends OwnedRecord, Target {
  entryStatusId: number;
  vendorId: number;
  vendorcontactId: number | null;
  paymentmethodId: number | null;
  paymentDate: string | null;
  dueDate: string | null;
  /** The sum of its lines, which `storeExpense` alone writes. */
  totalAmt: number;
  entryComment: string | null;
  createdDate: string;
  qbId?: number;
  review?: { userId: number; date: string } | null;
  /** Of one that a schedule made: the link, and the days for which it did so. */
  linkId?: number;
  madeFor?: BilledDays;
}

export interface ExpenseLine extends Stored, Target {
  journalId: number;
  startDate: string | null;
  endDate: string | null;
  entryDetails: string;
  ratetypeId: number;
  amount: number;
  tax: number | null;
  journalEntryNote: string | null;
  financiallist: number[];
}

export type StoredTemplate = OwnedRecord & Omit<ExpenseTemplate, 'expensetemplateId' | 'priceFrom'>;

/** A template on a schedule, kept at one record. Its expenses are for that one, or for the one that is assigned. */
export interface ExpenseLink extends OwnedRecord, Target, Scheduled {
  expensetemplateId: number;
  scheduleId: number;
  assignedStayId: number | null;
  assignedRoomId: number | null;
  linkedOn: string;
}

/** Who is limited to a company reaches only what is for the stays of its people. */
export const reachesTarget = (asker: Asker) =>
  ofOwnCompany<Target>(
    asker,
    (target) => stays(asker.store).get(target.customerguestinstanceId ?? 0)?.contactId ?? null,
  );

export const expenses = (store: Store) => store.collection<Expense>('expenses');
export const ownExpenses = new Owned<Expense>('expense', expenses, { reach: reachesTarget });
hangsOn('contact', expenses, inField('vendorcontactId'), 'let go');

export const expenseLines = (store: Store) => store.collection<ExpenseLine>('expenseLines');
bookedIn(expenseLines);

function holdsTarget<T extends Stored & Target>(collection: (store: Store) => Collection<T>): void {
  hangsOn('stay', collection, inField('customerguestinstanceId'), { refuse: 'This stay has expenses' });
  hangsOn('room', collection, inField('customerTabletid'), { refuse: 'This room has expenses' });
}
holdsTarget(expenses);
holdsTarget(expenseLines);

export const expenseTemplates = (store: Store) => store.collection<StoredTemplate>('expenseTemplates');
export const ownExpenseTemplates = new Owned('expense template', expenseTemplates);
bookedIn(expenseTemplates);
holdsPlaceholders(expenseTemplates, ({ expensetemplatename }) => `the expense template "${expensetemplatename}"`);
hangsOn('contact', expenseTemplates, inField('vendorcontactId'), 'let go');
for (const label of ['pricelabelId', 'pricetypelabelId'] as const)
  hangsOn('label value', expenseTemplates, inField(label), { refuse: 'An expense template uses this label' });

export const expenseLinks = (store: Store) => store.collection<ExpenseLink>('expenseLinks');
export const ownExpenseLinks = new Owned<ExpenseLink>('scheduled template', expenseLinks, { reach: reachesTarget });
/** They are kept for the days that they have billed. */
export const removedExpenseLinks = (store: Store) => store.collection<ExpenseLink>('removedExpenseLinks');
for (const field of ['assignedStayId', 'customerguestinstanceId'] as const)
  hangsOn('stay', removedExpenseLinks, inField(field), 'remove');
for (const field of ['assignedRoomId', 'customerTabletid'] as const)
  hangsOn('room', removedExpenseLinks, inField(field), 'remove');
// First, so that two for the same stay are known as such.
hangsOn('stay', expenseLinks, inField('assignedStayId'), 'remove');
hangsOn('stay', expenseLinks, oncePerSchedule<ExpenseLink>('customerguestinstanceId', isSameExpenseSchedule), 'remove');
hangsOn('room', expenseLinks, inField('customerTabletid'), 'remove');
hangsOn('room', expenseLinks, inField('assignedRoomId'), 'remove');

type Linked = Omit<ExpenseLink, 'id' | 'customerId' | 'linkedOn' | keyof Scheduled>;

/** For whom the expenses of a link are. */
export function assignedBy(link: Linked): Target & { moduleId: number } {
  const assigned = { customerguestinstanceId: link.assignedStayId, customerTabletid: link.assignedRoomId };
  const moduleId = kindOf(assigned);
  return {
    ...(moduleId ? asKind(assigned, moduleId) : asKind(link, link.moduleId)),
    moduleId: moduleId ?? link.moduleId!,
  };
}

export const isFor = (target: Target, one: Target): boolean =>
  targetIds.every(([, name]) => one[name] === target[name]);

export function isSameExpenseSchedule(one: Linked, other: Linked): boolean {
  const isOfOneKind = one.expensetemplateId === other.expensetemplateId && one.scheduleId === other.scheduleId;
  return isOfOneKind && isFor(assignedBy(one), assignedBy(other));
}
