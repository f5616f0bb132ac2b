import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { calculateInvoiceItem, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { dayPlus, earliest, latest, shownDays, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { systemCall } from '../../../platform/house.ts';
import type { Server } from '../../../platform/server.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import type { Stay } from '../../records/records.service.ts';
import { isInvoiced, itemsOfStay, servedStay, shares, stayFor, type StoredItem } from '../invoices.service.ts';
import { allBefore, daysToSkip, without } from '../schedules/billed-days.service.ts';
import { chargeBooks, daysOf, runOfLink } from '../schedules/charged-days.ts';
import { nextItem } from '../schedules/next-item.ts';
import { openEnd, overlap, spanOf, unlessRefused } from '../schedules/periods.service.ts';
import { payerOf, removedLinks, scheduleLinks } from '../schedules/schedules.service.ts';
import { chargedByRates, chargedOtherwise, staysOf, tellKept } from './changed-rates.service.ts';
import { closeSettled, losesShares, maySee, replaceByParts, tellUpdated } from './charge-updates.service.ts';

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
  const noted = [...chargedByRates(call, stay), ...open.flatMap((basis) => chargedOtherwise(store, basis, stay))];
  const changed = change();

  const following = open
    .filter(({ item, payer }) => payer && spanOf(item).nextStart > today)
    .filter(({ item, payer, made }) => inWords(chargedNow(store, [item], payer!)) !== made)
    .sort((a, b) => a.item.startdate.localeCompare(b.item.startdate));
  // A fee is for a whole period. So if a charge was divided before, its parts are calculated together.
  const periods = Map.groupBy(following, ({ item, hasPrice, hasPayor }) =>
    hasPrice && hasPayor ? `${item.linkId} ${item.period?.enddate}` : item.id,
  );
  const texts = [...periods.values()].flatMap((charges) => follow(server, charges));
  tellUpdated(server, call, stay.id, texts);
  const served = open.map(({ item }) => servedStay(item));
  if (texts.length) closeSettled(server, served);
  tellKept(server, call, [stay], noted);
  return changed;
}

/** How a charge compares with what its schedule charges by the rates. */
export interface Basis {
  item: StoredItem;
  hasPrice: boolean;
  hasPayor: boolean;
  /** The version of the stay whose rates the charge has. Undefined if staff have changed its price and its payee. */
  payer: Stay | undefined;
  /** What the schedule charges by these rates. */
  made: string | undefined;
}

function basisOf(store: Store, item: StoredItem): Basis {
  const payees = shares(store).by('invoiceitemId', item.id);
  const versions = staysOf(store, item).map((payer) => {
    const made = chargedNow(store, [item], payer);
    const fits = (isSame: (part: Draft<StoredItem>) => boolean) => Boolean(made?.length && made.every(isSame));
    const hasPrice = fits((part) => hasPriceOf(part, item));
    const hasPayor = fits((part) => payees.every(({ payeeId }) => payeeId === part.payeeId));
    return { item, hasPrice, hasPayor, payer, made: inWords(made) };
  });
  const own = { item, hasPrice: false, hasPayor: false, payer: undefined, made: undefined };
  return versions.find(({ hasPrice }) => hasPrice) ?? versions.find(({ hasPayor }) => hasPayor) ?? own;
}

type Made = Draft<StoredItem>[] | undefined;

const inWords = (made: Made): string | undefined =>
  made?.map(({ startdate, baseprice, pricetypeId, payeeId }) => [startdate, baseprice, pricetypeId, payeeId]).join(' ');

type Priced = Pick<StoredItem, 'baseprice' | 'pricetypeId' | 'quantity'>;
const hasPriceOf = (a: Priced, b: Priced): boolean =>
  a.baseprice === b.baseprice && a.pricetypeId === b.pricetypeId && (isByTime(a) || a.quantity === b.quantity);

/** What the schedule of these charges charges for their days, by the rates of `payer`. Undefined if a day has no price. */
const chargedNow = (store: Store, items: StoredItem[], payer: Stay): Made =>
  unlessRefused(() => {
    const { linkId, customerId } = items[0]!;
    const running = scheduleLinks(store).get(linkId!);
    const link = running ?? removedLinks(store).get(linkId!);
    if (!link) return undefined;
    const own = items.map(daysOf);
    const end = latest('', ...own.map(({ nextStart }) => nextStart));
    const run = runOfLink(store, link, withDaysOf(stayFor(store, items[0]!)!, items));
    const schedule = { ...run.schedule, createinpast: true };
    const payers = { ...payerOf(store, link), stay: payer };
    const skipped = [
      allBefore(own[0]!.firstDay),
      // The days of these charges are open, but their periods stay the same.
      ...own.map((days) => ({ ...days, nextStart: days.firstDay })),
      ...without(daysToSkip(chargeBooks(store, link), link), own),
      // What follows the charges of a removed schedule belongs to the next one.
      ...(running ? [] : [{ firstDay: end, nextStart: openEnd }]),
    ];
    const made: Draft<StoredItem>[] = [];
    for (;;) {
      const open = { ...run, schedule, skipped: [...skipped, ...made.map(daysOf)] };
      const { item, finished } = nextItem(systemCall(store, customerId), link, open, payers);
      if (finished || item.startdate >= end) return made;
      made.push(item);
    }
  });

/** The stay as if it still had all days of its charges. After "No" to "Update Charges?", charges keep days that it has lost. */
function withDaysOf(stay: Stay, items: StoredItem[]): Stay {
  const lastDays = items.filter(isByTime).map((item) => {
    const { nextStart } = spanOf(item);
    return item.pricetypeId === PriceType.nightly ? nextStart : dayPlus(nextStart, { days: -1 });
  });
  const firstDays = items.filter(isByTime).map(({ startdate }) => startdate);
  return {
    ...stay,
    arrival: earliest(stay.arrival, ...firstDays),
    departure: latest(stay.departure, ...lastDays),
  };
}

/** Lets the charges of a period follow the rates. Returns a message about each that has changed. */
function follow(server: Server, charges: Basis[]): string[] {
  const { store } = server;
  const items = charges.map(({ item }) => item);
  const made = chargedNow(store, items, charges[0]!.payer!);
  if (!made) return charges.length > 1 ? charges.flatMap((charge) => follow(server, [charge])) : [];
  return charges.flatMap((charge, place) => {
    const { item } = charge;
    const next = items[place + 1]?.startdate ?? '9999';
    const own = made.filter(({ startdate }) => startdate < next && (!place || startdate >= item.startdate));
    const parts = dividedByPrice(charge, own);
    const compared = ['startdate', 'quantity', 'baseprice', 'pricetypeId', 'payeeId'] as const;
    if (parts.length === 1 && compared.every((key) => parts[0]![key] === item[key])) return [];
    const isElsewhere = made.some((part) => !own.includes(part) && overlap(daysOf(part), spanOf(item)));
    const isOver = item.startdate >= stayFor(store, item)!.departure;
    if (losesShares(store, item, parts) || (!parts.length && !isElsewhere && !isOver)) return [];

    const link = scheduleLinks(store).get(item.linkId!);
    const why = isElsewhere ? `${shownDays(item.startdate, item.enddate)} is part of another charge now` : undefined;
    // The user has changed a price. The payees come from the rates, whether the user may choose them or not.
    const text = replaceByParts(server, systemCall(store, item.customerId), item, parts, why);
    // A charge that gets shorter counts as corrected by staff, who then waive its days. But here, they have waived none.
    if (link) scheduleLinks(store).update(link.id, { waived: link.waived });
    return text;
  });
}

/** A charge with its present prices and payees: one part for each price. */
function dividedByPrice({ item, hasPrice, hasPayor }: Basis, made: Draft<StoredItem>[]): StoredItem[] {
  const alike: Draft<StoredItem>[][] = [];
  for (const part of made) {
    const last = alike.at(-1);
    if (last && (!hasPrice || (isByTime(part) && hasPriceOf(last[0]!, part)))) last.push(part);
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
    // Staff may have moved a fee to another day.
    const isSameFee = alike.length === 1 && !isByTime(first) && !isByTime(item);
    const dates = isSameFee ? {} : { startdate, enddate, invoiceenddate, ...(period && { period }) };
    return calculateInvoiceItem({ ...item, ...dates, baseprice, pricetypeId, quantity, price, payeeId });
  });
}
