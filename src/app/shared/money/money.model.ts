import Big from 'big.js';

/*
 * Money for the console and the server. Amounts are numbers with two decimals; whatever adds, multiplies or divides them
 * does it here, in decimals, so that 0.1 + 0.2 is 0.3. Halves round away from zero: a credit mirrors its charge.
 */

/** Typed amounts come as text; none counts as 0. */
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

/** The factors multiplied and divided by `per`, rounded once at the end. Nothing is divided by 0: that gives 0. */
export function product(factors: readonly Amount[], { per = 1 as Amount, digits = 2 } = {}): number {
  if (!Number(per)) return 0;
  return rounded(factors.reduce<Big>((all, factor) => all.times(exact(factor)), new Big(1)).div(exact(per)), digits);
}

/** Divides an amount by weights (equally where they add up to 0). The last that has a weight takes the odd cents. */
export function share(amount: Amount, weights: readonly Amount[]): number[] {
  const used = sum(weights) ? weights : weights.map(() => 1);
  const per = sum(used);
  const parts = used.map((weight) => product([amount, weight], { per }));
  const last = used.findLastIndex(Number);
  return parts.map((part, index) => (index === last ? sum([part, minus(roundCurrency(amount), sum(parts))]) : part));
}

const dollars = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' });

/** "$1,234.50" and "-$20.00"; empty where there is no amount. */
export const shownMoney = (amount: Amount): string =>
  amount === null || amount === undefined || amount === '' ? '' : dollars.format(roundCurrency(amount));
