import { asKind, type ExpenseBulkUpdate, type ExpenseJournal, kindOf, targetIds } from '../expense.model';

/**
 * Applies a change for many expenses to one of them. Empty fields change nothing. A new record is set on the first line only.
 */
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
