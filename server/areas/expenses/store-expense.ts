import { asKind, kindOf } from '../../../src/app/expenses/expense.model.ts';
import { sum } from '../../../src/app/shared/money/money.model.ts';
import type { Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { type Expense, expenseLines, expenses, reachesTarget } from './expenses.service.ts';
import type { journalForm } from './forms.ts';

export type Journal = Sent<typeof journalForm>;

/**
 * Creates an expense or changes a stored one, which stays with its record. Calculates the total from the lines. `origin` is the
 * schedule that creates the expense, if any.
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
  // The review applies only to the reviewed amount and vendor, and only while the expense is paid.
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

export function removeLines(store: Store, journalId: number): void {
  for (const { id } of [...expenseLines(store).by('journalId', journalId)]) expenseLines(store).remove(id);
}
