import { minus, sum } from '../../shared/money/money.model.ts';

interface Lines {
  charges: readonly { price: number; tax: number }[];
  /** A server may send null for none. */
  payments?: readonly { paymentamount: number }[] | null;
}

/** The sums of an invoice. `remaining` is below 0 where more was paid than is owed. */
export function invoiceTotals({ charges, payments }: Lines) {
  const sub = sum(charges.map(({ price }) => price));
  const tax = sum(charges.map((charge) => charge.tax));
  const full = sum([sub, tax]);
  const paid = sum((payments ?? []).map(({ paymentamount }) => paymentamount));
  return { sub, tax, full, paid, remaining: minus(full, paid) };
}
