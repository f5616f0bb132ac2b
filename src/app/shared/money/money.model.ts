import Big from 'big.js';

/*
 * Calculations with money, for the console and the server. Never use + or * for amounts: floating-point numbers make 0.1 + 0.2
 * differ from 0.3. These functions use decimal arithmetic. They round halves away from zero, so a credit is exactly the
 * negative of its charge.
 */

/** An amount may be a text from a form. An empty one counts as 0. */
export type Amount = number | string | null | undefined;

const exact = (amount: Amount): Big => new Big(Number(amount) || 0);
// Adding 0 turns -0 into 0.
const rounded = (value: Big, digits: number): number => value.round(digits, Big.roundHalfUp).toNumber() + 0;

export const round = (value: Amount, digits = 4): number => rounded(exact(value), digits);
export const roundCurrency = (amount: Amount): number => round(amount, 2);

/** The exact sum, not rounded. */
export const sum = (amounts: readonly Amount[]): number =>
  amounts.reduce<Big>((total, amount) => total.plus(exact(amount)), new Big(0)).toNumber() + 0;

export const minus = (amount: Amount, less: Amount): number => sum([amount, -Number(less)]);

/** Multiplies the factors, divides by `per` and rounds once at the end. If `per` is 0, the result is 0. */
export function product(factors: readonly Amount[], { per = 1 as Amount, digits = 2 } = {}): number {
  if (!Number(per)) return 0;
  return rounded(factors.reduce<Big>((all, factor) => all.times(exact(factor)), new Big(1)).div(exact(per)), digits);
}

/**
 * Divides an amount in proportion to the weights, or equally if these add up to 0. The last part with a weight takes the
 * rounding difference, so the parts always add up to the amount.
 */
export function share(amount: Amount, weights: readonly Amount[]): number[] {
  const used = sum(weights) ? weights : weights.map(() => 1);
  const per = sum(used);
  const parts = used.map((weight) => product([amount, weight], { per }));
  const last = used.findLastIndex(Number);
  return parts.map((part, index) => (index === last ? sum([part, minus(roundCurrency(amount), sum(parts))]) : part));
}

const dollars = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' });

/** "$1,234.50" or "-$20.00". Empty if there is no amount. */
export const shownMoney = (amount: Amount): string =>
  amount === null || amount === undefined || amount === '' ? '' : dollars.format(roundCurrency(amount));
