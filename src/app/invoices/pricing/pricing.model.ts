import { DateTime } from 'luxon';

import { product, round, share, sum } from '../../shared/money/money.model.ts';
import { PriceType } from '../billing-setup.model.ts';
import type { Charge, InvoiceItem, Priced } from '../invoice-item.model';

// How dates become a price, for the console and the server alike. Nothing here changes what it is given.

const dayLength = 86_400_000;

/** Days are counted as they are written, so no time zone has a say. */
export const dayNumber = (date: string): number => Date.parse(date.slice(0, 10)) / dayLength;

/** A counted day as it travels: 12:00 UTC. */
export const noonOf = (day: number): string => new Date((day + 0.5) * dayLength).toISOString();

export const nightCount = ({ startdate, enddate }: Priced): number =>
  startdate && enddate ? dayNumber(enddate) - dayNumber(startdate) : 0;

/** A part of a longer period that goes on also has the night that begins on its last day. */
export const hasBorderNight = ({ enddate, invoiceenddate }: Priced): boolean =>
  Boolean(enddate && invoiceenddate && dayNumber(enddate) !== dayNumber(invoiceenddate));

/** The nights of a nightly item, the days of any other. */
export const billedDays = (item: Priced): number =>
  nightCount(item) + (item.pricetypeId !== PriceType.nightly || hasBorderNight(item) ? 1 : 0);

/** Whether the dates decide the quantity. */
export const isByTime = ({ pricetypeId }: Pick<Priced, 'pricetypeId'>): boolean =>
  [PriceType.nightly, PriceType.daily, PriceType.monthly, PriceType.per30Days].some((type) => type === pricetypeId);

function quantityOf(item: Priced): number {
  if (item.pricetypeId === PriceType.monthly) return months(item.startdate!, item.enddate!);
  if (item.pricetypeId === PriceType.per30Days) return product([billedDays(item)], { per: 30 });
  return isByTime(item) ? billedDays(item) : (item.quantity ?? 0);
}

/** Whole months, and the days that are left as a fraction of the month in which they begin. */
function months(start: string, end: string): number {
  const dayOf = (date: DateTime) => date.toMillis() / dayLength;
  const afterEnd = dayNumber(end) + 1;
  let first = DateTime.fromISO(start.slice(0, 10), { zone: 'utc' });
  let whole = 0;
  for (let next = first.plus({ months: 1 }); dayOf(next) <= afterEnd; next = next.plus({ months: 1 })) {
    first = next;
    whole++;
  }
  return sum([whole, product([Math.max(0, afterEnd - dayOf(first))], { per: first.daysInMonth })]);
}

/** The item with the quantity of its period, and its price from the base price; with "base" the other way round. */
export function calculateInvoiceItem<T extends Priced>(item: T, mode?: 'base'): T {
  const { baseprice, price } = item;
  if (item.pricetypeId === PriceType.full) {
    const quantity = item.quantity || 1;
    if (mode === 'base' && price) return { ...item, baseprice: product([price], { per: quantity }) };
    return baseprice ? { ...item, price: product([baseprice, quantity]) } : item;
  }
  if (!baseprice || !item.startdate || !item.enddate) return item;
  const quantity = quantityOf(item);
  if (mode !== 'base') return { ...item, quantity, price: product([baseprice, quantity]) };
  return { ...item, quantity, baseprice: quantity ? product([price], { per: quantity, digits: 4 }) : baseprice };
}

/** Why dates, quantity, base price and price don't agree; empty when they do. */
export function pricingProblem(item: Priced): string {
  if (nightCount(item) < 0) return 'The end date is before the start date';
  const priced = calculateInvoiceItem(item);
  if (round(priced.quantity) !== round(item.quantity)) return 'The quantity does not fit the dates';
  const isFromBase = (item.baseprice ? priced.price : 0) === item.price;
  const hasUnits = item.pricetypeId === PriceType.full || item.quantity;
  const isFromPrice = item.baseprice && hasUnits && calculateInvoiceItem(item, 'base').baseprice === item.baseprice;
  return isFromBase || (item.price && isFromPrice) ? '' : 'The price is not the base price times the quantity';
}

type Shared = Pick<InvoiceItem, 'charges' | 'price' | 'payeeId' | 'invoiceitemname'>;

const newCharge = ({ invoiceitemname, payeeId }: Shared): Charge => ({
  chargename: invoiceitemname,
  price: 0,
  tax: 0,
  payeeId: payeeId ?? null,
});

/** The item's charges, at least one, adding up to its price. They keep their shares, or get those of `weights`. */
export function refreshInvoiceItemCharges(item: Shared, weights?: readonly number[]): Charge[] {
  const charges = item.charges.length ? item.charges : [newCharge(item)];
  const prices = share(item.price, weights ?? charges.map(({ price }) => price));
  return charges.map((charge, index) => ({ ...charge, price: prices[index]! }));
}

/** The item's charges and one more, in equal shares. */
export function addChargeToInvoiceItem(item: Shared): Charge[] {
  const charges = [...item.charges, newCharge(item)];
  return refreshInvoiceItemCharges(
    { ...item, charges },
    charges.map(() => 1),
  );
}
