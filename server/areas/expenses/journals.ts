/*
 * Registers the routes that create, change, delete and review expenses. Single and bulk routes
 * share update and review, so both apply the same checks. Creating and updating run checkNamed
 * before anything is stored. Deleting goes through correctExpenses, because removing a scheduled
 * expense affects the days that its schedule and others have to cover.
 */
import { isOn } from '../../../src/app/core/stored-values.model.ts';
import { may } from '../../../src/app/core/session/rights.model.ts';
import { EntryStatus } from '../../../src/app/expenses/expense.model.ts';
import { todayOf } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { waive } from '../invoices/schedules/billed-days.service.ts';
import { linkableContacts, linkableStays } from '../records/records.service.ts';
import {
  type Expense,
  type ExpenseLine,
  expenseLines,
  expenses,
  expenseTemplates,
  ownExpenseLinks,
  ownExpenses,
} from './expenses.service.ts';
import { journalForm } from './forms.ts';
import { correctExpenses, expenseBooks, makePreviewed } from './next-expense.service.ts';
import { type Journal, removeLines, storeExpense } from './store-expense.ts';

/**
 * The request sends an id as journalId, and the handlers receive the stored expense in its place.
 */
const expense = field.record(ownExpenses).sentAs('journalId');
const mostAtOnce = 100;

export function addJournals(server: Server): void {
  /** An expense that was saved from a schedule's preview also contains the schedule's id. */
  const made = {
    ...journalForm,
    link: field.record(ownExpenseLinks).optional().sentAs('lnkexpensetemplatescheduleId'),
    /** The period that the preview showed. */
    start: field.day().optional().sentAs('nextexpensedate'),
    end: field.day().optional().sentAs('nextexpenseenddate'),
  };
  server.post('/accountPayable/createExpenses', 'invoices', made, (call) => {
    // Link and previewed period are split off, so that journal holds only the fields of the
    // expense itself.
    const { link, start, end, ...journal } = call.sent;
    // The vendor of the link's template counts as the earlier value, so a scheduled expense can
    // keep it even if it couldn't be newly chosen. Without a link, an undefined result lets
    // `before` default to an empty object.
    checkNamed(call, journal, expenseTemplates(call.store).get(link?.expensetemplateId ?? 0));
    // With a link, the schedule is calculated again and may refuse because the period has been
    // made meanwhile. An expense by hand is stored directly.
    const made = link ? makePreviewed(server, call, link, journal, { start, end }) : storeExpense(call, journal);
    return { journalId: made.id };
  });

  const changed = { expense, ...journalForm };
  // Checks against the stored vendor and lines, which must be read before storeExpense replaces
  // them.
  const update = (asker: Asker, { expense: stored, ...journal }: Sent<typeof changed>) => {
    checkNamed(asker, journal, stored, expenseLines(asker.store).by('journalId', stored.id));
    storeExpense(asker, journal, stored);
    return { journalId: stored.id };
  };
  server.post('/accountPayable/updateExpenses', 'invoices', changed, (call) => update(call, call.sent));
  const manyChanged = { expenseList: field.list(changed, mostAtOnce) };
  // Entries are handled in order, and the first refusal ends the loop.
  server.post('/accountPayable/bulkUpdateExpenses', 'invoices', manyChanged, (call) =>
    call.sent.expenseList.map((expense) => update(call, expense)),
  );

  server.post('/accountPayable/deleteExpenses', 'invoices', { expense }, (call) => {
    const { id, linkId = 0, madeFor, customerId } = call.sent.expense;
    const { store } = call;
    const books = expenseBooks(store, call.sent.expense);
    // The change is passed as a function, because daysFreedBy has to run it itself to find out
    // which days it frees.
    correctExpenses(server, call, call.sent.expense, () => {
      removeLines(store, id);
      expenses(store).remove(id);
      // Only an expense with a link and a madeFor has days to waive. One by hand, or one whose
      // link isn't found any more, is just removed.
      const link = books.links.get(linkId);
      if (link && madeFor) waive(books, link, [madeFor], todayOf(store, customerId));
    });
    return { journalId: id };
  });

  server.post('/accountPayable/reviewExpense', 'expenseReview', { expense }, (call) => review(call, call.sent.expense));
  const manyReviewed = { journals: field.list({ expense }, mostAtOnce) };
  server.post('/accountPayable/bulkReviewExpenses', 'expenseReview', manyReviewed, (call) =>
    call.sent.journals.map((journal) => review(call, journal.expense)),
  );
}

/**
 * Partial, so that a stored expense, a template or an empty object can serve as the earlier state.
 */
type Vendor = Partial<Pick<Expense, 'vendorId' | 'vendorcontactId'>>;

/** Checks the vendor and the records. Unchanged values are accepted; `before` and `lines` are the stored ones. */
function checkNamed(asker: Asker, journal: Journal, before: Vendor = {}, lines: readonly ExpenseLine[] = []): void {
  ownCompanies.checkChoice(asker, journal.vendorId, before.vendorId);
  linkableContacts.checkChoice(asker, journal.vendorcontactId, before.vendorcontactId);
  // Stays of all stored lines count for each new line, so lines can be reordered or split. If
  // stays 4 and 9 are stored, a new second line for 4 is accepted as unchanged.
  const known = lines.map((line) => line.customerguestinstanceId);
  for (const line of journal.lineItems) linkableStays.checkChoice(asker, line.customerguestinstanceId, ...known);
}

/** Marks an expense as reviewed. If an accounting system is connected, the expense also gets its number there. */
function review({ store, user, customer }: Call, { id, entryStatusId }: Expense) {
  // The routes are registered under expenseReview. This second right is checked here, so that it
  // holds for the single and the bulk route.
  if (!may(user, 'invoices')) throw new Refusal(403, 'You need the right for invoicing to review expenses');
  if (entryStatusId !== EntryStatus.paid) throw new Refusal(409, 'Only paid expenses can be reviewed');
  // Spreading false adds nothing, so without the connection qbId isn't touched. With it, expense
  // 12 gets 7012. Another review replaces user and date.
  expenses(store).update(id, {
    review: { userId: user.id, date: new Date().toISOString() },
    ...(isOn(customer.config['QB_ACCESS']) && { qbId: 7000 + id }),
  });
  return { journalId: id };
}
