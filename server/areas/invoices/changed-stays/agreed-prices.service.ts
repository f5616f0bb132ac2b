import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { calculateInvoiceItem, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, earliest, latest, shownDays, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { systemCall } from '../../../platform/house.ts';
import type { Server } from '../../../platform/server.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import { pointSettled } from '../../journey/open-points.service.ts';
import type { Stay } from '../../records/records.service.ts';
import { isInvoiced, itemsOfStay, servedStay, stayFor, type StoredItem } from '../invoices.service.ts';
import { allBefore, daysToSkip, without } from '../schedules/billed-days.service.ts';
import { overlap, spanOf, spanOfStay, unlessRefused } from '../schedules/periods.service.ts';
import { payerOf, removedLinks, scheduleLinks } from '../schedules/schedules.service.ts';
import { chargeBooks, daysOf, runOfLink } from '../stay-schedules/charged-days.ts';
import { nextItem } from '../stay-schedules/next-item.ts';
import {
  type Basis,
  basisOf,
  chargedByRates,
  chargedOtherwise,
  firstTexts,
  hasNewPayor,
  hasNewPrice,
  tellKept,
} from './changed-rates.service.ts';
import { closeSettled, losesShares, maySee, replaceByParts, tellUpdated } from './charge-updates.service.ts';
import { aboutAgreed } from './moved-guest.ts';

/**
 * Changes the rates that were agreed for a stay. The charges that schedules have made follow at once (see the tables in
 * `after-change.ts`): they become what their schedule would charge for the same days now. The user reads which ones, and which
 * charges stay as they are.
 */
export function changeAgreedPrices<T>(server: Server, call: Call, stay: Stay, change: () => T): T {
  const { store, customer } = call;
  const today = todayOf(store, customer.id);
  const open = itemsOfStay(store, stay.id)
    .filter((item) => item.linkId && !isInvoiced(store, item) && maySee(call)(item))
    .map((item) => basisOf(store, item));
  const noted = [...chargedByRates(call, stay), ...open.flatMap((basis) => chargedOtherwise(store, basis))];
  const changed = change();
  pointSettled(server, 'stay', stay.id, aboutAgreed);

  const following = open
    .filter(({ item, hasPrice, hasPayor }) => (hasPrice || hasPayor) && spanOf(item).nextStart > today)
    .sort((a, b) => a.item.startdate.localeCompare(b.item.startdate));
  // A fee is for a whole period. So if a charge was divided before, its parts are calculated together.
  const periods = Map.groupBy(following, ({ item, hasPrice, hasPayor }) =>
    hasPrice && hasPayor ? `${item.linkId} ${item.period?.enddate}` : item.id,
  );
  const hasChanged = (basis: Basis) =>
    (basis.hasPrice && hasNewPrice(store, basis)) || (basis.hasPayor && hasNewPayor(store, basis));
  const texts = [...periods.values()]
    .filter((charges) => charges.some(hasChanged))
    .flatMap((charges) => follow(server, charges));
  tellUpdated(server, call, stay.id, firstTexts(texts, 'charges have changed, too'));
  const served = open.map(({ item }) => servedStay(item));
  if (texts.length) closeSettled(server, served);
  tellKept(server, call, [stay], noted);
  return changed;
}

type Made = Draft<StoredItem>[] | undefined;

type Priced = Pick<StoredItem, 'baseprice' | 'pricetypeId'>;
const isSamePrice = (a: Priced, b: Priced): boolean => a.baseprice === b.baseprice && a.pricetypeId === b.pricetypeId;

/** What the schedule of these charges charges for their days, by the rates of `payer`. Undefined if a day has no price. */
const chargedNow = (store: Store, items: StoredItem[], payer: Stay): Made =>
  unlessRefused(() => {
    const { linkId, customerId } = items[0]!;
    const link = scheduleLinks(store).get(linkId!) ?? removedLinks(store).get(linkId!);
    if (!link) return undefined;
    const own = items.map(daysOf);
    const end = latest('', ...own.map(({ nextStart }) => nextStart));
    const run = runOfLink(store, link, withDaysOf(stayFor(store, items[0]!)!, items));
    const { whole, nightsUntil } = run;
    // Only a price for each night leaves out the day of departure, which has no night.
    const isToDeparture = items.at(-1)!.pricetypeId === PriceType.nightly && end === nightsUntil;
    const enddate = isToDeparture ? whole.enddate : earliest(whole.enddate, dayPlus(end, { days: -1 }));
    const skipped = [
      allBefore(own[0]!.firstDay),
      // The days of these charges are open, but their periods stay the same.
      ...own.map((days) => ({ ...days, nextStart: days.firstDay })),
      ...without(daysToSkip(chargeBooks(store, link), link), own).filter(({ firstDay }) => firstDay < end),
    ];
    const open = { ...run, whole: { ...whole, enddate }, schedule: { ...run.schedule, createinpast: true } };
    const payers = { ...payerOf(store, link), stay: payer };
    const made: Draft<StoredItem>[] = [];
    for (;;) {
      const days = { ...open, skipped: [...skipped, ...made.map(daysOf)] };
      const { item, finished } = nextItem(systemCall(store, customerId), link, days, payers);
      if (finished || item.startdate >= end) return made;
      const invoiceenddate = item.pricetypeId === PriceType.nightly ? nightsUntil : whole.enddate;
      made.push({ ...item, invoiceenddate });
    }
  });

/** The stay as if it still had all days of its charges. After "No" to "Update Charges?", charges keep days that it has lost. */
function withDaysOf(stay: Stay, items: StoredItem[]): Stay {
  const byTime = items.filter(isByTime);
  const later = byTime
    .map((item) => spanOf(item).nextStart)
    .filter((day, at) => day > spanOfStay(stay, byTime[at]!).nextStart);
  return {
    ...stay,
    arrival: earliest(stay.arrival, ...byTime.map(({ startdate }) => startdate)),
    departure: latest(stay.departure, ...later),
  };
}

/** Lets the charges of a period follow the rates. Returns a message about each that has changed. */
function follow(server: Server, charges: Basis[]): string[] {
  const { store } = server;
  const items = charges.map(({ item }) => item);
  const made = chargedNow(store, items, charges[0]!.payer);
  if (!made) return charges.length > 1 ? charges.flatMap((charge) => follow(server, [charge])) : [];
  return charges.flatMap((charge, place) => {
    const { item } = charge;
    const next = items[place + 1]?.startdate ?? '9999';
    const own = made.filter(({ startdate }) => startdate < next && (!place || startdate >= item.startdate));
    const parts = dividedByPrice(charge, own);
    const compared = ['startdate', 'quantity', 'baseprice', 'pricetypeId', 'payeeId'] as const;
    if (parts.length === 1 && compared.every((key) => parts[0]![key] === item[key])) return [];
    const isElsewhere = made.some((part) => !own.includes(part) && overlap(daysOf(part), spanOf(item)));
    const hasNoNight = item.startdate >= stayFor(store, item)!.departure;
    const isRemoved = !parts.length && charge.hasPrice && (isElsewhere || hasNoNight);
    // The user reads that these charges stay at the old price.
    if (losesShares(store, item, parts) || (!parts.length && !isRemoved)) return [];

    const why = isElsewhere ? `${shownDays(item.startdate, item.enddate)} is part of another charge now` : undefined;
    // The user has changed a price. The payees come from the rates, whether the user may choose them or not.
    return replaceByParts(server, systemCall(store, item.customerId), item, parts, why);
  });
}

/** A charge with its present prices and payees: one part for each price. */
function dividedByPrice({ item, hasPrice, hasPayor }: Basis, made: Draft<StoredItem>[]): StoredItem[] {
  const alike: Draft<StoredItem>[][] = [];
  for (const part of made) {
    const last = alike.at(-1);
    if (last && (!hasPrice || (isByTime(part) && isSamePrice(last[0]!, part)))) last.push(part);
    else alike.push([part]);
  }
  return alike.map((all) => {
    const [first, last] = [all[0]!, all.at(-1)!];
    // Another payor for only some of the days doesn't divide a charge.
    const isOnePayor = all.every(({ payeeId }) => payeeId === first.payeeId);
    const payeeId = hasPayor && isOnePayor ? first.payeeId : item.payeeId;
    if (!hasPrice) return { ...item, payeeId };
    const { startdate, period, baseprice, pricetypeId, quantity, price } = first;
    const { enddate, invoiceenddate } = last;
    // A fee keeps its dates, because staff may have moved it to another day.
    const isSameFee = alike.length === 1 && !isByTime(first) && !isByTime(item);
    const dates = isSameFee ? {} : { startdate, enddate, invoiceenddate, ...(period && { period }) };
    return calculateInvoiceItem({ ...item, ...dates, baseprice, pricetypeId, quantity, price, payeeId });
  });
}
