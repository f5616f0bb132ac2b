import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { round } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateOn, ratesForStay } from '../../rates/stay-rates.service.ts';
import { contactOf, type Stay } from '../../records/records.service.ts';
import type { StoredItem } from '../invoices.service.ts';
import { type Span, spanOf } from '../schedules/periods.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { labelOn } from './from-template.ts';

export type Price = Pick<StoredRate, 'price' | 'pricetypeId' | 'payorId'>;

type Priced = Pick<StoredItem, 'invoiceitemtemplateId' | 'assignedguestinstanceId' | 'ratetypeId' | 'pricetypeId'>;

/**
 * Returns a function that finds the price of a day for an item, from the rates or the label in its template. Undefined for
 * items with a fixed price. `stay` is the stay on which the item was entered, now or before a change.
 */
export function priceFinder(store: Store, item: Priced, stay: Stay): (day: string) => Price | undefined {
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  if (template?.priceFrom === 'label') {
    const value = labelOn(template.pricelabelId, stay, contactOf(store, stay))?.valueint;
    const price = value ? { price: round(value), pricetypeId: item.pricetypeId } : undefined;
    return () => price;
  }
  if (template && template.priceFrom !== 'rate') return () => undefined;
  const rates = ratesForStay(store, stay, template?.priceratetypeId ?? item.ratetypeId, item.assignedguestinstanceId);
  return (day) => rateOn(rates, day);
}

/** The days for which an item is billed. */
export function pricedDays(item: StoredItem, { firstDay, nextStart }: Span = spanOf(item)): string[] {
  if (!isByTime(item)) return [item.startdate];
  const days: string[] = [];
  for (let day = firstDay; day < nextStart; day = dayPlus(day, { days: 1 })) days.push(day);
  return days;
}

export const costs = (item: StoredItem, price: Price | undefined): boolean =>
  price?.price === item.baseprice && price.pricetypeId === item.pricetypeId;
