import {
  asKind,
  type ExpenseTarget,
  type ExpenseTemplate,
  kindOf,
  targetIds,
} from '../../../src/app/expenses/expense.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Collection, Store, Stored } from '../../platform/store.ts';
import { ofOwnCompany } from '../invoices/invoices.service.ts';
import { type BilledDays, oncePerSchedule, type Scheduled } from '../invoices/schedules/billed-days.service.ts';
import { schedules, type StoredSchedule } from '../invoices/schedules/schedules.service.ts';
import { bookedIn } from '../invoices/setup/setup.service.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';
import { stays } from '../records/records.service.ts';

export type Target = Required<ExpenseTarget>;

/** An expense. Days are "YYYY-MM-DD". */
export interface Expense extends OwnedRecord, Target {
  entryStatusId: number;
  vendorId: number;
  vendorcontactId: number | null;
  paymentmethodId: number | null;
  paymentDate: string | null;
  dueDate: string | null;
  /** The sum of the lines. Only `storeExpense` may write it. */
  totalAmt: number;
  entryComment: string | null;
  createdDate: string;
  qbId?: number;
  review?: { userId: number; date: string } | null;
  /** Set if a schedule created the expense: the link's id, and the days for which it was created. */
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

/** An expense template on a schedule, linked to a record. The expenses are for that record or for the assigned one. */
export interface ExpenseLink extends Target, Scheduled {
  expensetemplateId: number;
  scheduleId: number;
  assignedStayId: number | null;
  assignedRoomId: number | null;
}

/** Users who are limited to a company can access only expenses for stays of its guests. */
export const reachesTarget = (asker: Asker) =>
  ofOwnCompany<Target>(
    asker,
    (target) => stays(asker.store).get(target.customerguestinstanceId ?? 0)?.contactId ?? null,
  );

export const expenses = (store: Store) => store.collection<Expense>('expenses');
export const ownExpenses = new Owned<Expense>('expense', expenses, { reach: reachesTarget });
foreignKey('contact', expenses, inField('vendorcontactId'), 'set null');

export const expenseLines = (store: Store) => store.collection<ExpenseLine>('expenseLines');
bookedIn(expenseLines);

function holdsTarget<T extends Stored & Target>(collection: (store: Store) => Collection<T>): void {
  foreignKey('stay', collection, inField('customerguestinstanceId'), { refuse: 'This stay has expenses' });
  foreignKey('room', collection, inField('customerTabletid'), { refuse: 'This room has expenses' });
}
holdsTarget(expenses);
holdsTarget(expenseLines);

export const expenseTemplates = (store: Store) => store.collection<StoredTemplate>('expenseTemplates');
export const ownExpenseTemplates = new Owned('expense template', expenseTemplates);
bookedIn(expenseTemplates);
holdsPlaceholders(expenseTemplates, ({ expensetemplatename }) => `the expense template "${expensetemplatename}"`);
foreignKey('contact', expenseTemplates, inField('vendorcontactId'), 'set null');
for (const label of ['pricelabelId', 'pricetypelabelId'] as const)
  foreignKey('label value', expenseTemplates, inField(label), { refuse: 'An expense template uses this label' });

type Named = Pick<ExpenseLink, 'expensetemplateId' | 'scheduleId'>;
export const templateOf = (store: Store, { expensetemplateId }: Named): StoredTemplate =>
  expenseTemplates(store).get(expensetemplateId)!;
export const scheduleOf = (store: Store, { scheduleId }: Named): StoredSchedule => schedules(store).get(scheduleId)!;

export const expenseLinks = (store: Store) => store.collection<ExpenseLink>('expenseLinks');
export const ownExpenseLinks = new Owned<ExpenseLink>('scheduled template', expenseLinks, { reach: reachesTarget });
/** Removed links are kept, because the days that they have billed still count. */
export const removedExpenseLinks = (store: Store) => store.collection<ExpenseLink>('removedExpenseLinks');
for (const field of ['assignedStayId', 'customerguestinstanceId'] as const)
  foreignKey('stay', removedExpenseLinks, inField(field), 'remove');
for (const field of ['assignedRoomId', 'customerTabletid'] as const)
  foreignKey('room', removedExpenseLinks, inField(field), 'remove');
// This must come first, so that two schedules for the same stay are recognised as duplicates in a merge.
foreignKey('stay', expenseLinks, inField('assignedStayId'), 'remove');
foreignKey(
  'stay',
  expenseLinks,
  oncePerSchedule<ExpenseLink, Expense>('customerguestinstanceId', isSameExpenseSchedule, expenses),
  'remove',
);
foreignKey('room', expenseLinks, inField('customerTabletid'), 'remove');
foreignKey('room', expenseLinks, inField('assignedRoomId'), 'remove');

type Linked = Omit<ExpenseLink, keyof Scheduled>;

/** The record that gets the expenses of a link: the assigned one, or else the one to which the schedule is linked. */
export function assignedBy(link: Linked): Target & { moduleId: number } {
  const assigned = { customerguestinstanceId: link.assignedStayId, customerTabletid: link.assignedRoomId };
  const moduleId = kindOf(assigned);
  return {
    ...(moduleId ? asKind(assigned, moduleId) : asKind(link, link.moduleId)),
    moduleId: moduleId ?? link.moduleId!,
  };
}

export const isFor = (target: Target, other: Target): boolean =>
  targetIds.every(([, name]) => other[name] === target[name]);

export function isSameExpenseSchedule(a: Linked, b: Linked): boolean {
  const isOfOneKind = a.expensetemplateId === b.expensetemplateId && a.scheduleId === b.scheduleId;
  return isOfOneKind && isFor(assignedBy(a), assignedBy(b));
}
