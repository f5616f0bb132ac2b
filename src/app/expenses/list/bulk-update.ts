import { asKind, type ExpenseBulkUpdate, type ExpenseJournal, kindOf, targetIds } from '../expense.model';

/** What is left empty changes nothing. A record goes to the first line, which takes its kind. */
export function withBulkUpdate(journal: ExpenseJournal, update: ExpenseBulkUpdate): ExpenseJournal {
  const [first, ...others] = journal.lineItems;
  const assigns = targetIds.some(([, id]) => update[id]);
  return {
    ...journal,
    paymentDate: update.paymentDate ?? journal.paymentDate,
    paymentmethodId: update.paymentmethodId ?? journal.paymentmethodId,
    lineItems: [{ ...first, ...(assigns && asKind(update, kindOf(update))) }, ...others],
  };
}
