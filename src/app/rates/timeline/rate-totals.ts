import { DateTime } from 'luxon';

import { PriceType } from '../../invoices/billing-setup.model';
import { daysBetween } from '../../shared/dates/day-texts';
import { pickedDay, utcNoon } from '../../shared/dates/days';
import { product, roundCurrency, sum } from '../../shared/money/money.model';
import { type Rate, ratesClash } from '../rate.model';

const units: Record<number, string> = {
  [PriceType.nightly]: 'per night',
  [PriceType.daily]: 'per day',
  [PriceType.monthly]: 'per month',
  [PriceType.per30Days]: 'per 30 days',
};

/**
 * The total of all rates, and the average price if all have the same price type. If two rates are for the same days, only the
 * newer one counts, as it does for charges. `listed` has the oldest rate first, and those that aren't saved yet last.
 */
export function rateTotals(listed: readonly Rate[], stayId?: number | null): { total: string; average: string } {
  // Without an assigned record, a rate is for the stay itself.
  const rates = chargedParts(
    listed.map((rate) => ({ ...rate, assignedguestinstanceId: rate.assignedguestinstanceId || stayId })),
  );
  const total = roundCurrency(sum(rates.map((rate) => product([rate.price, quantityOf(rate)], { digits: 8 }))));
  const [type, ...others] = new Set(rates.map(({ pricetypeId }) => pricetypeId));
  const per = sum(rates.map(quantityOf));
  const average = type && !others.length && per ? `$${product([total], { per }).toFixed(2)} ${units[type] ?? ''}` : '';
  return { total: total.toFixed(2), average };
}

/** Whether only one of two rates counts on a common day. What the guest pays and what the landlord gets both count. */
const compete = (a: Rate, b: Rate) => Boolean(a.isExpense) === Boolean(b.isExpense) && ratesClash(a, b);

const dayBeside = (date: string | null | undefined, days: number) => {
  const day = pickedDay(date);
  return day && utcNoon(day.plus({ days }));
};

/** The rates without the days on which a newer one is charged. */
function chargedParts(rates: readonly Rate[]): Rate[] {
  return rates.flatMap((rate, index) => {
    const parts = rates
      .slice(index + 1)
      .reduce((left, newer) => left.flatMap((part) => (compete(part, newer) ? without(part, newer) : part)), [rate]);
    // A fixed price is charged once.
    return rate.pricetypeId === PriceType.full ? parts.slice(0, 1) : parts.map((part) => withLastNight(part, rates));
  });
}

function without(rate: Rate, { startdate, enddate }: Rate): Rate[] {
  const before = { ...rate, enddate: dayBeside(startdate, -1) };
  const after = { ...rate, startdate: dayBeside(enddate, 1) };
  return [before, after].filter((part) => daysBetween(part.startdate, part.enddate) >= 0);
}

/** A nightly rate ends on the day of departure. If another rate follows, the guest stays, and the last night is charged, too. */
function withLastNight(rate: Rate, rates: readonly Rate[]): Rate {
  const enddate = dayBeside(rate.enddate, 1);
  const isFollowed = rates.some((other) => compete(other, { ...rate, startdate: enddate, enddate }));
  return rate.pricetypeId === PriceType.nightly && isFollowed ? { ...rate, enddate } : rate;
}

function quantityOf({ pricetypeId, startdate, enddate }: Rate): number {
  if (pricetypeId === PriceType.full) return 1;
  if (!startdate || !enddate) return 0;
  const days = daysBetween(startdate, enddate) + 1;
  if (pricetypeId === PriceType.monthly) return months(DateTime.fromISO(startdate.slice(0, 10), { zone: 'utc' }), days);
  return (
    { [PriceType.nightly]: days - 1, [PriceType.daily]: days, [PriceType.per30Days]: days / 30 }[pricetypeId ?? 0] ?? 0
  );
}

/** The number of months. Remaining days count as a fraction of their month. */
function months(start: DateTime, days: number): number {
  const end = start.plus({ days });
  const apart = (end.year - start.year) * 12 + end.month - start.month;
  if (end.day >= start.day) {
    const back = DateTime.max(start, end.minus({ months: apart }));
    return apart + (+back - +start) / (+back - +back.minus({ months: 1 }));
  }
  const whole = start.plus({ months: apart }) <= end ? apart : apart - 1;
  const reached = start.plus({ months: whole });
  return whole + (+end - +reached) / (+reached.plus({ months: 1 }) - +reached);
}
