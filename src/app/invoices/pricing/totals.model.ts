import { minus, sum } from '../../shared/money/money.model.ts';
import { isWrittenOff } from '../invoice.model.ts';

interface Lines {
  charges: readonly { price: number; tax: number }[];
  /** Some servers send null if there are no payments. */
  payments?: readonly { paymentamount: number }[] | null;
  invoicestatusId?: number | null;
}

/** The totals of an invoice. `remaining` is negative if more was paid than owed. */
export function invoiceTotals({ charges, payments, invoicestatusId }: Lines) {
  const sub = sum(charges.map(({ price }) => price));
  const tax = sum(charges.map((charge) => charge.tax));
  const full = sum([sub, tax]);
  const amounts = (payments ?? []).map(({ paymentamount }) => paymentamount);
  const paid = sum(amounts);
  const refunded = -sum(amounts.filter((amount) => amount < 0));
  return { sub, tax, full, paid, refunded, remaining: remainingOf(full, paid, invoicestatusId) };
}

export const remainingOf = (total: number, paid: number, status?: number | null): number =>
  isWrittenOff(status) ? 0 : minus(total, paid);
