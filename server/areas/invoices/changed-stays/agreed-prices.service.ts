import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, latest, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import type { Stay } from '../../records/records.service.ts';
import { isInvoiced, itemsOfStay, servedStay, shares, stayFor, type StoredItem } from '../invoices.service.ts';
import { costs, pricedDays, priceFinder } from '../items/day-prices.ts';
import { spanOf } from '../schedules/periods.service.ts';
import { scheduleLinks } from '../schedules/schedules.service.ts';
import { atPrices, isSame } from './after-change.ts';
import { chargedByRates, type Noted, otherPrice, payorFinder, staysOf, tellKept } from './changed-rates.service.ts';
import { closeSettled, maySee, replaceByParts, tellUpdated } from './charge-updates.service.ts';

/**
 * Changes the rates that were agreed for a stay. The charges that schedules have made follow at once (see the table in
 * `after-change.ts`). The user reads which ones, and which charges stay as they are.
 */
export function changeAgreedPrices<T>(server: Server, call: Call, stay: Stay, change: () => T): T {
  const { store, customer } = call;
  const today = todayOf(store, customer.id);
  const open = itemsOfStay(store, stay.id)
    .filter((item) => item.linkId && !isInvoiced(store, item) && maySee(call)(item))
    .map((item) => ({ item, ...versionsOf(store, item) }));
  const noted = [
    ...chargedByRates(call, stay),
    ...open.flatMap(({ item, pricedBy }) => (pricedBy ? [] : chargedOtherwise(store, item, stay))),
  ];
  const changed = change();
  const texts = open.flatMap((charge) => {
    const { item } = charge;
    const parts = spanOf(item).nextStart > today && partsNow(store, charge);
    if (!parts) return [];
    const link = scheduleLinks(store).get(item.linkId!);
    const text = replaceByParts(server, call, item, parts);
    // A charge that gets shorter counts as corrected by staff, who then waive its days. But here, they have waived none.
    if (link) scheduleLinks(store).update(link.id, { waived: link.waived });
    return text;
  });
  tellUpdated(server, call, stay.id, texts);
  if (texts.length)
    closeSettled(
      server,
      open.map(({ item }) => servedStay(item)),
    );
  tellKept(server, call, [stay], noted);
  return changed;
}

/** The versions of a stay from which a charge has its price and its payee. Undefined if it has others than the rates say. */
interface Versions {
  pricedBy: Stay | undefined;
  paidBy: Stay | undefined;
}

function versionsOf(store: Store, item: StoredItem): Versions {
  const days = pricedDays(item);
  const own = shares(store).by('invoiceitemId', item.id);
  const versions = staysOf(store, item);
  return {
    pricedBy: versions.find((stay) => {
      const priceOn = priceFinder(store, item, stay);
      return days.every((day) => costs(item, priceOn(day)));
    }),
    paidBy: versions.find((stay) => {
      const payorOn = payorFinder(store, item, stay);
      return payorOn && days.every((day) => own.every(({ payeeId }) => payeeId === payorOn(day)));
    }),
  };
}

/** What becomes of a charge after the rates have changed: one part for each price. Undefined if it stays as it is. */
function partsNow(store: Store, { item, pricedBy, paidBy }: Versions & { item: StoredItem }): StoredItem[] | undefined {
  const own = { price: item.baseprice, pricetypeId: item.pricetypeId };
  const priceOn = pricedBy ? priceFinder(store, item, pricedBy) : () => own;
  const { departure } = stayFor(store, item)!;
  // A price for each day or month also counts the day of departure, which has no night.
  const isLast = item.enddate === departure && priceOn(departure);
  const lastDay = isLast ? departure : dayPlus(spanOf(item).nextStart, { days: -1 });
  const span = { firstDay: item.startdate, nextStart: dayPlus(lastDay, { days: 1 }) };
  const days = pricedDays({ ...item, pricetypeId: PriceType.daily }, span);
  if (!days.every(priceOn)) return undefined;

  const invoiceenddate = latest(item.invoiceenddate ?? '', departure);
  const endOf = (next?: string) => ({ enddate: next ? dayPlus(next, { days: -1 }) : lastDay, invoiceenddate });
  const parts = atPrices(item, days, (day) => priceOn(day)!, endOf);
  // Several payees keep their shares of the price. Those of $0 would be lost.
  if (shares(store).by('invoiceitemId', item.id).length > 1 && parts.some(({ price }) => !price)) return undefined;

  const payorOn = paidBy && payorFinder(store, item, paidBy);
  const paid = parts.map((part) => {
    // Another payor for only some of the days doesn't divide a charge.
    const [payeeId, ...others] = new Set(payorOn && pricedDays(part).map(payorOn));
    return payeeId && !others.length ? { ...part, payeeId } : part;
  });
  const [first] = paid;
  const isUnchanged = paid.length === 1 && costs(first!, own) && first!.payeeId === item.payeeId;
  return isUnchanged ? undefined : paid;
}

/** A charge with another price than that of the rates. The user only reads about it if its days cost something else now. */
function chargedOtherwise(store: Store, item: StoredItem, stay: Stay): Noted[] {
  if (!isByTime(item) || item.price <= 0) return [];
  const before = priceFinder(store, item, stay);
  const misfitOf = (present: StoredItem) => {
    const now = priceFinder(store, item, stay);
    const isSameOn = (day: string) => {
      const [was, costsNow] = [before(day), now(day)];
      return was && costsNow ? isSame(was, costsNow) : was === costsNow;
    };
    return pricedDays(item).every(isSameOn) ? undefined : otherPrice(store, present, stay);
  };
  return [{ item, misfitOf }];
}
