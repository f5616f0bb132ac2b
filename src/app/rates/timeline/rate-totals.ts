import { DateTime } from 'luxon';

import { PriceType } from '../../invoices/billing-setup.model';
import { daysBetween } from '../../shared/dates/day-texts';
import { product, roundCurrency, sum } from '../../shared/money/money.model';
import type { Rate } from '../rate.model';

const units: Record<number, string> = {
  [PriceType.nightly]: 'per night',
  [PriceType.daily]: 'per day',
  [PriceType.monthly]: 'per month',
  [PriceType.per30Days]: 'per 30 days',
};

/** The total of all rates, and the average price if all have the same price type. */
export function rateTotals(rates: readonly Rate[]): { total: string; average: string } {
  const total = roundCurrency(sum(rates.map((rate) => product([rate.price, quantityOf(rate)], { digits: 8 }))));
  const [type, ...others] = new Set(rates.map(({ pricetypeId }) => pricetypeId));
  const per = sum(rates.map(quantityOf));
  const average = type && !others.length && per ? `$${product([total], { per }).toFixed(2)} ${units[type] ?? ''}` : '';
  return { total: total.toFixed(2), average };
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
