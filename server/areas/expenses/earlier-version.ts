import { isByTime } from '../../../src/app/invoices/pricing/pricing.model.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { periodAround } from '../invoices/schedules/earlier-version.service.ts';
import { spanOf } from '../invoices/schedules/periods.service.ts';
import { type ExpenseLink, type Expense, expenses } from './expenses.service.ts';
import { runOf } from './next-expense.ts';

/** Expenses of an earlier version don't tell for which time a schedule made them. */
export function fillInExpenses(store: Store): void {
  for (const expense of expenses(store).filter(({ firstDay, period }) => Boolean(firstDay) && !period)) {
    try {
      expenses(store).update(expense.id, originOf(store, expense));
    } catch (failure) {
      // Its record has no dates any more, or no price: then no schedule goes on there either.
      if (!(failure instanceof Refusal)) throw failure;
    }
  }
}

function originOf(store: Store, expense: Expense): Partial<Expense> {
  const firstDay = expense.firstDay!;
  const link = { ...expense, id: expense.linkId, linkedOn: '' } as ExpenseLink & Expense;
  const { run, priceOn } = runOf(store, link, expense);
  const priced = priceOn(firstDay);
  const period = periodAround(run, firstDay, priced.pricetypeId) ?? { startdate: firstDay, enddate: firstDay };
  return { period, ...(!isByTime(priced) && { isFee: true, ...spanOf({ ...priced, ...period }, period) }) };
}
