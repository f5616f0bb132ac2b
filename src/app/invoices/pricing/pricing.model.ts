import { DateTime, type DurationLike } from 'luxon';

import { product, round, share, sum } from '../../shared/money/money.model.ts';
import { PriceType } from '../billing-setup.model.ts';
import type { Charge, InvoiceItem, Priced } from '../invoice-item.model';

// Calculates prices from dates, for the console and the server. All functions are pure.

const dayLength = 86_400_000;

/** The number of a day since 1970. It uses only the written date, so time zones make no difference. */
export const dayNumber = (date: string): number => Date.parse(date.slice(0, 10)) / dayLength;

/** A day number as ISO 8601 text for 12:00 UTC, as requests need it. */
export const noonOf = (day: number): string => new Date((day + 0.5) * dayLength).toISOString();

export const nightCount = ({ startdate, enddate }: Priced): number =>
  startdate && enddate ? dayNumber(enddate) - dayNumber(startdate) : 0;

/** Whether the period continues in another charge. Then the night after its last day belongs to it too. */
export const hasBorderNight = ({ enddate, invoiceenddate }: Pick<Priced, 'enddate' | 'invoiceenddate'>): boolean =>
  Boolean(enddate && invoiceenddate && dayNumber(enddate) !== dayNumber(invoiceenddate));

/** The number of nights for a nightly price, or else the number of days. */
export const billedDays = (item: Priced): number =>
  nightCount(item) + (item.pricetypeId !== PriceType.nightly || hasBorderNight(item) ? 1 : 0);

/** Whether the quantity follows from the dates. */
export const isByTime = ({ pricetypeId }: Pick<Priced, 'pricetypeId'>): boolean =>
  [PriceType.nightly, PriceType.daily, PriceType.monthly, PriceType.per30Days].some((type) => type === pricetypeId);

function quantityOf(item: Priced): number {
  if (item.pricetypeId === PriceType.monthly) return months(item.startdate!, item.enddate!);
  if (item.pricetypeId === PriceType.per30Days) return product([billedDays(item)], { per: 30 });
  return isByTime(item) ? billedDays(item) : (item.quantity ?? 0);
}

/** Whole months plus the remaining days, as a fraction of the month in which they begin. */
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

/** The end date for one unit of a price from the start date on: for a month, a night, or a single day. */
export function endOfUnit(item: Omit<Priced, 'price'>): string {
  const lengths: Record<number, DurationLike> = {
    // In a period that goes on, the end date is the last night.
    [PriceType.nightly]: { days: hasBorderNight(item) ? 0 : 1 },
    [PriceType.monthly]: { months: 1, days: -1 },
    [PriceType.per30Days]: { days: 29 },
  };
  const start = DateTime.fromISO(item.startdate!.slice(0, 10), { zone: 'utc' });
  return start.plus(lengths[item.pricetypeId!] ?? {}).toISODate()!;
}

/**
 * Calculates the item's quantity from its dates, and its price from the base price. With "base", the base price from the price.
 */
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

/** An error text if dates, quantity, base price and price don't fit together. Otherwise empty. */
export function pricingProblem(item: Priced): string {
  if (nightCount(item) < 0) return 'The end date is before the start date';
  if (item.pricetypeId === PriceType.nightly && !billedDays(item)) return 'There is no night between these dates';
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

/** Divides the item's price among its charges, in their present proportions or by `weights`. There is always at least one. */
export function refreshInvoiceItemCharges(item: Shared, weights?: readonly number[]): Charge[] {
  const charges = item.charges.length ? item.charges : [newCharge(item)];
  const prices = share(item.price, weights ?? charges.map(({ price }) => price));
  return charges.map((charge, index) => ({ ...charge, price: prices[index]! }));
}

/** Adds a charge and divides the price equally. */
export function addChargeToInvoiceItem(item: Shared): Charge[] {
  const charges = [...item.charges, newCharge(item)];
  return refreshInvoiceItemCharges(
    { ...item, charges },
    charges.map(() => 1),
  );
}
