import { isOn } from '../../../src/app/core/stored-values.model.ts';
import { asKind, EntryStatus, kindOf } from '../../../src/app/expenses/expense.model.ts';
import { sum } from '../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { may } from '../../../src/app/core/rights.model.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { linkableContacts, linkableStays } from '../records/records.service.ts';
import {
  type Expense,
  type ExpenseLine,
  expenseLines,
  expenses,
  expenseTemplates,
  ownExpenseLinks,
  ownExpenses,
  reachesTarget,
} from './expenses.service.ts';
import { journalForm } from './forms.ts';
import { originOf } from './next-expense.ts';

export type Journal = Sent<typeof journalForm>;

const expense = field.record(ownExpenses).sentAs('journalId');
const mostAtOnce = 100;

export function addJournals(server: Server): void {
  /** The preview of a scheduled expense says which schedule it is from. */
  const made = {
    ...journalForm,
    link: field.record(ownExpenseLinks).optional().sentAs('lnkexpensetemplatescheduleId'),
    /** The first day of the period that it showed. */
    startAsSeen: field.day().optional().sentAs('nextexpensedate'),
  };
  server.post('/accountPayable/createExpenses', 'invoices', made, (call) => {
    const { link, startAsSeen, ...journal } = call.sent;
    checkNamed(call, journal, expenseTemplates(call.store).get(link?.expensetemplateId ?? 0));
    const origin = link && originOf(server, call, link, journal, startAsSeen);
    return { journalId: storeExpense(call, journal, undefined, origin ?? undefined).id };
  });

  const changed = { expense, ...journalForm };
  const update = (asker: Asker, { expense: stored, ...journal }: Sent<typeof changed>) => {
    checkNamed(asker, journal, stored, expenseLines(asker.store).by('journalId', stored.id));
    storeExpense(asker, journal, stored);
    return { journalId: stored.id };
  };
  server.post('/accountPayable/updateExpenses', 'invoices', changed, (call) => update(call, call.sent));
  server.post(
    '/accountPayable/bulkUpdateExpenses',
    'invoices',
    { expenseList: field.list(changed, mostAtOnce) },
    (call) => call.sent.expenseList.map((one) => update(call, one)),
  );

  server.post('/accountPayable/deleteExpenses', 'invoices', { expense }, ({ store, sent }) => {
    removeLines(store, sent.expense.id);
    expenses(store).remove(sent.expense.id);
    return { journalId: sent.expense.id };
  });

  server.post('/accountPayable/reviewExpense', 'expenseReview', { expense }, (call) => review(call, call.sent.expense));
  server.post(
    '/accountPayable/bulkReviewExpenses',
    'expenseReview',
    { journals: field.list({ expense }, mostAtOnce) },
    (call) => call.sent.journals.map((one) => review(call, one.expense)),
  );
}

type Vendor = Partial<Pick<Expense, 'vendorId' | 'vendorcontactId'>>;

/** `before` and `lines` are what the form started with. */
function checkNamed(asker: Asker, journal: Journal, before: Vendor = {}, lines: readonly ExpenseLine[] = []): void {
  ownCompanies.checkChoice(asker, journal.vendorId, before.vendorId);
  linkableContacts.checkChoice(asker, journal.vendorcontactId, before.vendorcontactId);
  const known = lines.map((line) => line.customerguestinstanceId);
  for (const line of journal.lineItems) linkableStays.checkChoice(asker, line.customerguestinstanceId, ...known);
}

/**
 * Makes an expense, or changes the stored one, which keeps its record. The total follows from the lines. `origin` says which
 * schedule makes it.
 */
export function storeExpense(
  asker: Asker,
  { lineItems, ...journal }: Journal,
  stored?: Expense,
  origin?: Partial<Expense>,
): Expense {
  const { store, user } = asker;
  const target = asKind(stored ?? journal, kindOf(stored ?? journal));
  if (!reachesTarget(asker)(target))
    throw new Refusal(403, 'You can enter expenses only for the stays of your company');
  if (lineItems.some(({ startDate, endDate }) => startDate && endDate && endDate < startDate))
    throw new Refusal(400, 'The end date of a line is before its start date');

  const totalAmt = sum(lineItems.flatMap(({ amount, tax }) => [amount, tax]));
  const values = { ...origin, ...journal, ...target, totalAmt };
  // Nobody has reviewed another amount or vendor, and only what is paid is reviewed.
  const staysReviewed = (['totalAmt', 'vendorId', 'entryStatusId'] as const).every(
    (name) => stored?.[name] === values[name],
  );
  const saved = stored
    ? expenses(store).update(stored.id, { ...values, ...(!staysReviewed && { review: null }) })
    : expenses(store).insert({ ...values, customerId: user.customerId, createdDate: new Date().toISOString() });

  removeLines(store, saved.id);
  for (const line of lineItems)
    expenseLines(store).insert({ ...line, ...asKind(line, kindOf(line)), journalId: saved.id });
  return saved;
}

function removeLines(store: Store, journalId: number): void {
  for (const { id } of [...expenseLines(store).by('journalId', journalId)]) expenseLines(store).remove(id);
}

/** With an accounting system, the expense also gets its number there. */
function review({ store, user, customer }: Call, { id, entryStatusId }: Expense) {
  if (!may(user, 'invoices')) throw new Refusal(403, 'You need the right for invoicing to review expenses');
  if (entryStatusId !== EntryStatus.paid) throw new Refusal(409, 'Only paid expenses can be reviewed');
  expenses(store).update(id, {
    review: { userId: user.id, date: new Date().toISOString() },
    ...(isOn(customer.config['QB_ACCESS']) && { qbId: 7000 + id }),
  });
  return { journalId: id };
}
