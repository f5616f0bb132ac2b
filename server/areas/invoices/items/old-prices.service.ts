import { PayeeType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus, shownDay } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import type { StoredRate } from '../../rates/rates.service.ts';
import { rateOn, ratesForStay } from '../../rates/stay-rates.service.ts';
import { contactName, stays, type Stay } from '../../records/records.service.ts';
import { charges, debtorOf, itemsOfStay, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { priceTypeName } from '../rate-types.service.ts';
import { goingOn } from '../schedules/next-item.ts';
import { spanOf } from '../schedules/periods.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';

type Price = Pick<StoredRate, 'price' | 'pricetypeId'>;

const stayOf = (store: Store, item: StoredItem) => stays(store).get(stayIdOf(item)!)!;

/** The first day of an item whose rate doesn't fit it; nothing where all do. */
function firstOther(store: Store, item: StoredItem, stay: Stay, fits: (rate: StoredRate | undefined) => boolean) {
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  const ratetypeId = (template?.priceFrom === 'rate' && template.priceratetypeId) || item.ratetypeId;
  const rates = ratesForStay(store, stay, ratetypeId, item.assignedguestinstanceId);
  const { firstDay, nextStart } = spanOf(item);
  for (let day = firstDay; day < nextStart; day = dayPlus(day, { days: 1 })) {
    const rate = rateOn(rates, day);
    if (!fits(rate)) return { day, rate };
  }
  return undefined;
}

/** As the stay is, or was before a change. */
const otherPrice = (store: Store, item: StoredItem, stay = stayOf(store, item)) =>
  firstOther(store, item, stay, (rate) => rate?.price === item.baseprice && rate.pricetypeId === item.pricetypeId);

const payorOf = (rate: StoredRate | undefined, stay: Stay) => rate?.payorId ?? stay.payeeId ?? stay.contactId;

/** What a template gives to somebody else is none of the payors' business. */
function otherPayor(store: Store, item: StoredItem, stay = stayOf(store, item)) {
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  if (template && template.payeetypeId !== PayeeType.financial) return undefined;
  const own = charges(store).by('invoiceitemId', item.id);
  return firstOther(store, item, stay, (rate) =>
    own.every((charge) => debtorOf(store, charge) === payorOf(rate, stay)),
  );
}

const itemsByTime = (store: Store, stay: Stay) =>
  itemsOfStay(store, stay.id).filter((item) => isByTime(item) && item.price > 0);

/** The items that cost what each of their days does. */
export const itemsAtPrice = (store: Store, stay: Stay): StoredItem[] =>
  itemsByTime(store, stay).filter((item) => !otherPrice(store, item, stay));

/** The items that are paid by whom the rates of all their days name. */
export const itemsOfPayors = (store: Store, stay: Stay): StoredItem[] =>
  itemsByTime(store, stay).filter((item) => !otherPayor(store, item, stay));

/** Says that an item stays with who paid for all of its days until now; nothing where that is still right. */
export function oldPayor(store: Store, item: StoredItem): string | undefined {
  const found = otherPayor(store, item);
  // A day without a rate has no payor, and no price: that is said already.
  if (!found?.rate) return undefined;
  const was = contactName(store, debtorOf(store, charges(store).by('invoiceitemId', item.id)[0]!));
  const now = contactName(store, payorOf(found.rate, stayOf(store, item)));
  const wayOut = madeAnew(store, item);
  return `"${item.invoiceitemname}" stays with ${was}: from ${shownDay(found.day)} on, ${now} pays.${wayOut}`;
}

/** Says that an item stays at a price that has changed since; nothing where it hasn't. */
export function oldPrice(store: Store, item: StoredItem): string | undefined {
  const found = otherPrice(store, item);
  if (!found) return undefined;
  const inWords = ({ price, pricetypeId }: Price) => `${shownMoney(price)} ${priceTypeName(pricetypeId)}`;
  const was = inWords({ price: item.baseprice, pricetypeId: item.pricetypeId });
  const now = found.rate ? `it is ${inWords(found.rate)}` : 'there is no price';
  const wayOut = madeAnew(store, item);
  return `"${item.invoiceitemname}" stays at the old price, ${was}: from ${shownDay(found.day)} on, ${now}.${wayOut}`;
}

/** How an open item gets what holds now. */
function madeAnew(store: Store, item: StoredItem): string {
  const isOpen = charges(store)
    .by('invoiceitemId', item.id)
    .every(({ invoiceId }) => !invoiceId);
  const { firstDay } = spanOf(item);
  const goesOn = isOpen && goingOn(store, item, firstDay, item).some(({ startdate }) => startdate === firstDay);
  return goesOn ? ' Delete it, and its schedule makes it anew.' : '';
}
