import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateOn, ratesForStay } from '../../rates/stay-rates.service.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { charges, itemsOfStay, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { priceTypeName } from '../rate-types.service.ts';
import { goingOn } from '../schedules/next-item.ts';
import { spanOf } from '../schedules/periods.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

type Price = Pick<StoredRate, 'price' | 'pricetypeId'>;

/** The first day of an item that costs something else than the item does; nothing where all cost the same. */
function otherwise(store: Store, item: StoredItem, stay: Stay): { day: string; rate: Price | undefined } | undefined {
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  const ratetypeId = (template?.priceFrom === 'rate' && template.priceratetypeId) || item.ratetypeId;
  const rates = ratesForStay(store, stay, ratetypeId, item.assignedguestinstanceId);
  const { firstDay, nextStart } = spanOf(item);
  for (let day = firstDay; day < nextStart; day = dayPlus(day, { days: 1 })) {
    const rate = rateOn(rates, day);
    if (rate?.price !== item.baseprice || rate.pricetypeId !== item.pricetypeId) return { day, rate };
  }
  return undefined;
}

/** The items that cost what each of their days does. */
export const itemsAtPrice = (store: Store, stay: Stay): StoredItem[] =>
  itemsOfStay(store, stay.id).filter((item) => isByTime(item) && item.price > 0 && !otherwise(store, item, stay));

/** Says that an item stays at a price that has changed since; nothing where it hasn't. */
export function oldPrice(store: Store, item: StoredItem): string | undefined {
  const found = otherwise(store, item, stays(store).get(stayIdOf(item)!)!);
  if (!found) return undefined;
  const inWords = ({ price, pricetypeId }: Price) => `${shownMoney(price)} ${priceTypeName(pricetypeId)}`;
  const was = inWords({ price: item.baseprice, pricetypeId: item.pricetypeId });
  const now = found.rate ? `it is ${inWords(found.rate)}` : 'there is no price';
  const isOpen = charges(store)
    .by('invoiceitemId', item.id)
    .every(({ invoiceId }) => !invoiceId);
  const { firstDay } = spanOf(item);
  const goesOn = isOpen && goingOn(store, item, firstDay, item).some(({ startdate }) => startdate === firstDay);
  const wayOut = goesOn ? ' Delete it, and its schedule makes it anew.' : '';
  return `"${item.invoiceitemname}" stays at the old price, ${was}: from ${shownDay(found.day)} on, ${now}.${wayOut}`;
}
