/*
 * Answers a request for expenses and turns the stored records into the shape the app reads.
 * Control runs in three steps: candidates gathers expenses through the narrowest key sent, fits
 * tests them against the optional filter, and listed adds names and line items to what is left.
 * Names are looked up at reading time, so a renamed vendor or room shows its current name on old
 * expenses too. The store is read here and not changed.
 */
import {
  assignedName,
  type ExpenseFilter,
  type ExpenseJournal,
  type JournalLineItem,
  targetIds,
} from '../../../src/app/expenses/expense.model.ts';
import { sum } from '../../../src/app/shared/money/money.model.ts';
import { ownUsers } from '../../platform/accounts.ts';
import { dateCondition, meets } from '../../platform/date-condition.ts';
import { atNoon } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type FieldsOf, type Sent } from '../../platform/fields.ts';
import type { Store } from '../../platform/store.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { paymentMethodName } from '../invoices/setup/payment-methods.service.ts';
import { ownListValues } from '../labels/labels.service.ts';
import { contactOf, linkableContacts, personName, stays } from '../records/records.service.ts';
import { ownRooms } from '../rooms/rooms.service.ts';
import { expenseTypeName, journalMeta } from './choices.ts';
import {
  type Expense,
  type ExpenseLine,
  expenseLines,
  expenseLinks,
  ownExpenses,
  type Target,
} from './expenses.service.ts';
import { buildingId, roomId, stayId } from './forms.ts';

/**
 * No collection is given here, unlike the ids from forms.ts, so an id that doesn't exist isn't
 * refused by a lookup; in the filter it simply matches nothing.
 */
const id = field.id().optional();

/**
 * With satisfies, the compiler compares these keys with ExpenseFilter but keeps the exact type of
 * each field, which Sent<typeof filter> in fits depends on.
 */
const filter = {
  entrystatusId: id,
  ratetypeId: id,
  vendorId: id,
  dueDate: dateCondition,
  paymentDate: dateCondition,
  startDate: dateCondition,
  endDate: dateCondition,
  moduleId: id,
  customerguestinstanceId: id,
  customerTabletid: id,
  tagvalueId: id,
} satisfies FieldsOf<ExpenseFilter, 'expensetypeId'>;

/**
 * The ids outside the filter choose where to look, in the order journalId, then a target id, then
 * all. The filter narrows whatever that choice yields, and the same id names may occur in both
 * places.
 */
export const expenseQuery = {
  journalId: id,
  customerguestinstanceId: stayId,
  customerTabletid: roomId,
  tagvalueId: buildingId,
  filter: field.group(filter).optional(),
  all: field.flag(),
};

/** The matching expenses, newest first. */
export function findExpenses(call: Call<typeof expenseQuery>): ExpenseJournal[] {
  const { store, sent } = call;
  // Lines are looked up only if a filter was sent. Since filter returns a new array, the sorting
  // in place can't reorder a list that belongs to the store. The costly step, listed, comes last
  // and so runs for matches only.
  return candidates(call)
    .filter((expense) => !sent.filter || fits(expense, expenseLines(store).by('journalId', expense.id), sent.filter))
    .sort((a, b) => b.id - a.id)
    .map((expense) => listed(store, expense));
}

/** The expenses that concern a record: those for it, those with a line for it, and those that its schedules created. */
function candidates(call: Call<typeof expenseQuery>): Expense[] {
  const { store, sent } = call;
  // One expense or an empty list: flat() removes the inner [] that stands for an id that wasn't
  // found.
  if (sent.journalId) return [ownExpenses.find(call, sent.journalId) ?? []].flat();
  // The first id in the order of targetIds wins. If a stay and a room are both sent, just one of
  // them selects the candidates.
  const name = targetIds.find(([, member]) => sent[member])?.[1];
  // Without an id, the full list must be requested with all; otherwise the answer is empty.
  if (!name) return sent.all ? ownExpenses.list(call) : [];
  // A line stores only the id of its expense, so the expense is looked up for this call, and ?? []
  // drops a line for which none is found.
  const byLine = expenseLines(store)
    .by(name, sent[name])
    .flatMap(({ journalId }) => ownExpenses.find(call, journalId) ?? []);
  const byLink = expenseLinks(store)
    .by(name, sent[name])
    .flatMap((link) => ownExpenses.by(call, 'linkId', link.id));
  // An expense for stay 5 that also has a line for stay 5 turns up twice. The Set compares object
  // identity, so it merges them only where the lookups return the same object.
  return [...new Set([...ownExpenses.by(call, name, sent[name]), ...byLine, ...byLink])];
}

function fits(expense: Expense, lines: readonly ExpenseLine[], asked: Sent<typeof filter>): boolean {
  // A criterion that is null, undefined or 0 counts as not asked and accepts any value.
  const matches = (value: number | null, wanted: number | null) => !wanted || value === wanted;
  // Module and ids must match on one and the same target. If module 1 and stay 5 are asked, a line
  // for stay 5 with module 2 fails, even if the expense itself has module 1.
  const isAssigned = (target: Target) =>
    matches(target.moduleId, asked.moduleId) && targetIds.every(([, name]) => matches(target[name], asked[name]));
  // Type and dates must be met together by a single line, though not necessarily by the line that
  // matched the assignment. An expense without lines fails even an empty filter, because some() is
  // false for an empty list.
  return (
    matches(expense.entryStatusId, asked.entrystatusId) &&
    matches(expense.vendorId, asked.vendorId) &&
    meets(expense.dueDate, asked.dueDate) &&
    meets(expense.paymentDate, asked.paymentDate) &&
    (isAssigned(expense) || lines.some(isAssigned)) &&
    lines.some(
      (line) =>
        matches(line.ratetypeId, asked.ratetypeId) &&
        meets(line.startDate, asked.startDate) &&
        meets(line.endDate, asked.endDate),
    )
  );
}

/**
 * Tries stay, room and building in that order. A stay id whose stay isn't found falls through to
 * the room and then to the building; without any id the result is null.
 */
function recordOf(store: Store, target: Target): JournalLineItem['lineItemRecord'] {
  const stay = target.customerguestinstanceId && stays(store).get(target.customerguestinstanceId);
  if (stay) return { guestName: personName(contactOf(store, stay)) };
  if (target.customerTabletid) return { LocationNumber: ownRooms.nameOf(store, target.customerTabletid) };
  return target.tagvalueId ? { valuename: ownListValues.nameOf(store, target.tagvalueId) } : null;
}

/**
 * Wraps the record as if it were a line item, because assignedName reads the name from there.
 */
export const targetName = (store: Store, target: Target) => assignedName({ lineItemRecord: recordOf(store, target) });

const kindName = (target: Target) =>
  journalMeta.journalEntryFor.find((kind) => kind.moduleId === target.moduleId)?.entryFor;

/** Leaves out empty values, because the loading time of a long list depends on its size. */
function listed(store: Store, expense: Expense): ExpenseJournal {
  const { id: journalId, review, vendorId, vendorcontactId, paymentmethodId, entryStatusId } = expense;
  const { moduleId, customerguestinstanceId, customerTabletid, tagvalueId, totalAmt, entryComment, createdDate, qbId } =
    expense;
  // Null becomes undefined because JSON omits undefined properties but writes null ones. The
  // status name is read by position: status 2 takes index 1, so journalStatus must stay ordered by
  // id from 1 without gaps.
  return {
    journalId,
    moduleId,
    customerguestinstanceId: customerguestinstanceId ?? undefined,
    customerTabletid: customerTabletid ?? undefined,
    tagvalueId: tagvalueId ?? undefined,
    vendorId,
    vendorcontactId: vendorcontactId ?? undefined,
    paymentmethodId: paymentmethodId ?? undefined,
    entryStatusId,
    totalAmt,
    entryComment: entryComment ?? undefined,
    createdDate,
    qbId,
    expensetypeId: 1,
    paymentDate: atNoon(expense.paymentDate) ?? undefined,
    dueDate: atNoon(expense.dueDate) ?? undefined,
    reviewUserId: review?.userId,
    reviewDate: review?.date,
    username: review ? ownUsers.nameOf(store, review.userId) : undefined,
    journalRecordType: kindName(expense),
    expenseRecord: targetName(store, expense),
    companyname: ownCompanies.nameOf(store, vendorId),
    payeename: linkableContacts.nameOf(store, vendorcontactId ?? 0),
    paymentmethodname: paymentmethodId ? paymentMethodName(store, paymentmethodId) : undefined,
    journalstatusname: journalMeta.journalStatus[entryStatusId - 1]!.journalstatusname,
    lineItems: expenseLines(store)
      .by('journalId', journalId)
      .map((line) => listedLine(store, line)),
  };
}

// Each field is copied separately. The spread operator takes several times as long, which is noticeable with 10,000 lines.
const listedLine = (store: Store, line: ExpenseLine): JournalLineItem => ({
  moduleId: line.moduleId,
  customerguestinstanceId: line.customerguestinstanceId ?? undefined,
  customerTabletid: line.customerTabletid ?? undefined,
  tagvalueId: line.tagvalueId ?? undefined,
  startDate: atNoon(line.startDate) ?? undefined,
  endDate: atNoon(line.endDate) ?? undefined,
  entryDetails: line.entryDetails,
  ratetypeId: line.ratetypeId,
  ratetypename: expenseTypeName(line.ratetypeId),
  amount: line.amount,
  tax: line.tax ?? undefined,
  lineTotalAmount: line.tax ? sum([line.amount, line.tax]) : line.amount,
  journalEntryNote: line.journalEntryNote ?? undefined,
  financiallist: line.financiallist,
  journalEntryForName: kindName(line),
  lineItemRecord: recordOf(store, line),
});
