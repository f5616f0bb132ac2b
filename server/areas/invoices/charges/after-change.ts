import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { billedDays, calculateInvoiceItem, isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { updateChargeTax } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { dayPlus, earliest, latest } from '../../../platform/days.ts';
import { foreignKey, inField } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { isInvoiced, itemsFor, servedStay, stayFor, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { costs, type Price, pricedDays, priceFinder } from '../pricing/day-prices.ts';
import { ratesOfItem, ratesOfStay } from '../pricing/tax-rates.ts';
import { followsStay, openEnd, overlap, type Span, spanOf, spanOfStay } from '../schedules/periods.service.ts';
import { schedules } from '../schedules/schedules.service.ts';
import { billedNext } from '../stay-schedules/charged-days.ts';

/*
 * What becomes of charges when a stay changes
 *
 * After a change of a stay, a user is asked whether its charges follow. Until somebody answers, the server stores how the stay was
 * before the first change, and between the changes (`ChangedStay`). The rest is calculated from that and from the present stay.
 *
 * | Charge                             | The stay loses days   | The stay gets more days  | Its days cost something else  |
 * |                                    |                       |                          | now (room, label, length)     |
 * |------------------------------------|-----------------------|--------------------------|-------------------------------|
 * | open, made by a schedule           | loses these days;     | stays; the schedule      | takes the new price, if it    |
 * |                                    | removed if none left  | bills the new days       | had the old one               |
 * | open, made by a schedule with a    | stays                 | stays                    | the same                      |
 * | start or end date of its own there |                       |                          |                               |
 * | open, entered by hand, began or    | the same              | grows, up to the next    | the same                      |
 * | ended with the stay                |                       | day that another charge  |                               |
 * |                                    |                       | or a schedule bills      |                               |
 * | open, entered by hand for other    | the same              | stays                    | the same                      |
 * | days within the stay               |                       |                          |                               |
 * | on an invoice                      | final                 | final                    | final                         |
 * | left outside the stay by an        | final                 | final                    | final                         |
 * | earlier "No"                       |                       |                          |                               |
 *
 * "Yes" to "Update Charges?" does this, "No" changes nothing. Both close the question, and nothing is remembered. But if an
 * invoice bills days that the stay has lost, "Yes" leaves the question open until staff have corrected the invoice or accepted it.
 * The open charges follow the next change from there.
 * A charge has only one price. If its days have two prices now, it is split.
 *
 * After a change of rates, nobody is asked:
 *
 * | Charge                             | The rates of the stay itself change     | The rates of its room, a discount or its    |
 * |                                    | ("Set Financials")                      | company change                              |
 * |------------------------------------|-----------------------------------------|---------------------------------------------|
 * | open, made by a schedule, and its  | takes the new price and the new payor   | stays, because many guests were promised    |
 * | last day isn't over                | at once, if it had the old ones         | another price; staff are told               |
 * | all others                         | stays; staff are told                   | the same                                    |
 */

/** The values of a stay on which its charges depend. */
type Standing = Pick<Stay, 'arrival' | 'departure' | 'roomId' | 'roomTypeId' | 'formerRooms' | 'labels'>;

/** A stay that has changed, until a user has decided whether its charges follow. */
export interface ChangedStay extends OwnedRecord {
  stayId: number;
  /** The id of the last change. */
  transactionId: number;
  /** The stay before the first change, and the id that the next item had at that time. */
  before: Standing;
  nextItemId: number;
  /** The stay between the changes. Schedules may have created charges at the prices of that time. */
  between: Standing[];
  /**
   * The stay at the last "Yes", if an invoice has kept the question open. Its charges have followed until then, so `nextItemId` and
   * `between` are about the time since.
   */
  followed?: Standing;
}

export const changedStays = (store: Store) => store.collection<ChangedStay>('changedStays');
foreignKey('stay', changedStays, inField('stayId'), 'remove');

export const standingOf = ({ arrival, departure, roomId, roomTypeId, formerRooms, labels }: Stay): Standing => ({
  arrival,
  departure,
  roomId,
  roomTypeId,
  formerRooms,
  labels,
});

/** The charges that don't match their stay any more, each with the result of "Yes". */
export const outdatedItems = (store: Store, changed: ChangedStay): { old: StoredItem; parts: StoredItem[] }[] =>
  itemsFor(store, changed.stayId).flatMap((old) => {
    const parts = partsAfter(store, old, changed);
    return parts ? { old, parts } : [];
  });

/** Whether a charge is for days that its stay has now. */
export const isWithinStay = (store: Store, item: StoredItem): boolean =>
  overlap(spanOf(item, item.period), spanOfStay(stayFor(store, item)!, item));

/** For lists: the change of the stay that an item doesn't follow yet. */
export function openChange(store: Store, item: StoredItem): Pick<InvoiceItem, 'outdatedBy'> {
  const stayId = servedStay(item);
  const [changed] = stayId ? changedStays(store).by('stayId', stayId) : [];
  return changed && partsAfter(store, item, changed) ? { outdatedBy: changed.transactionId } : {};
}

/**
 * What "Yes" makes of a charge: one part for each price, or an empty list if the charge is to be removed. Nothing if the charge
 * stays as it is.
 */
function partsAfter(store: Store, old: StoredItem, changed: ChangedStay): StoredItem[] | undefined {
  if (isInvoiced(store, old)) return undefined;
  const now = stays(store).get(changed.stayId)!;
  const formers = formerStays(now, changed);
  const own = spanOf(old, old.period);
  const span = daysNow(store, changed, old, own);
  if (!span) return undefined;
  if (span.firstDay >= span.nextStart) return [];

  const days = pricedDays(old, span);
  const priceNow = newPrice(store, old, formers, now);
  const isCut = (day: string, index: number) => index === 0 || !isSame(priceNow(day), priceNow(days[index - 1]!));
  const starts = days.filter(isCut);
  const parts = starts
    .map((startdate, index): StoredItem => {
      const { price: baseprice, pricetypeId } = priceNow(startdate);
      const nextStart = starts[index + 1] ?? span.nextStart;
      const keepsEnd = nextStart === own.nextStart && pricetypeId === old.pricetypeId;
      const endsWithStay = nextStart === spanOfStay(now, old).nextStart;
      const enddate = endsWithStay ? now.departure : dayPlus(nextStart, { days: -1 });
      const end = isByTime(old) && !keepsEnd && { enddate, invoiceenddate: now.departure };
      const quantity = pricetypeId === old.pricetypeId ? old.quantity : 1;
      const part = { ...old, baseprice, pricetypeId, quantity, startdate, ...end };
      // Without a base price, `calculateInvoiceItem` keeps the old price.
      return !baseprice && old.baseprice ? { ...part, quantity: 1, price: 0 } : calculateInvoiceItem(part);
    })
    // The day of departure has no night, so nothing is left of it if the price is for each night now.
    .filter((part) => part.pricetypeId !== PriceType.nightly || billedDays(part) > 0);
  const [first] = parts;
  const hasChanged =
    parts.length !== 1 ||
    (['startdate', 'quantity', 'baseprice', 'pricetypeId'] as const).some((key) => first![key] !== old[key]);
  if (hasChanged) return parts;
  const taxedBy = old.id < changed.nextItemId ? formers.slice(0, 1) : formers.slice(1);
  return taxedBy.some((former) => isTaxedAnew(store, old, former)) ? [old] : undefined;
}

/** The stay as it was before each change that nobody has answered yet. */
export const formerStays = (now: Stay, changed: ChangedStay | undefined): Stay[] =>
  changed ? [changed.followed ?? changed.before, ...changed.between].map((standing) => ({ ...now, ...standing })) : [];

const isSame = (a: Price, b: Price) => a.price === b.price && a.pricetypeId === b.pricetypeId;

/** The days that a charge is for after the change. Nothing if it lay outside the stay before: then it is final. */
function daysNow(store: Store, changed: ChangedStay, item: StoredItem, own: Span) {
  const stay = stays(store).get(changed.stayId)!;
  const [before, ...between] = formerStays(stay, changed);
  // A fee doesn't depend on the dates, unless a schedule made it for a period.
  if (!isByTime(item) && (!item.period || item.period.enddate === openEnd)) return own;
  // A charge may have been made after the first change, for days that the stay had only from then on.
  const lay = (former: Stay) => overlap(own, spanOfStay(former, item));
  const isSince = item.id >= changed.nextItemId && (item.linkId || (!lay(before!) && between.some(lay)));
  const former = isSince ? { ...always } : spanOfStay(before!, item);
  const now = spanOfStay(stay, item);
  const schedule = item.linkId && schedules(store).get(item.invoiceitemscheduleId!);
  if (schedule && !followsStay(schedule, 'start')) former.firstDay = now.firstDay = always.firstDay;
  if (schedule && !followsStay(schedule, 'end')) former.nextStart = now.nextStart = always.nextStart;
  if (!overlap(own, former)) return undefined;
  if (!isByTime(item)) return overlap(own, now) ? own : { ...own, nextStart: own.firstDay };
  const { firstDay, nextStart } = item.linkId ? own : grown(store, item, own, former, now);
  return {
    firstDay: now.firstDay > former.firstDay ? latest(firstDay, now.firstDay) : firstDay,
    nextStart: now.nextStart < former.nextStart ? earliest(nextStart, now.nextStart) : nextStart,
  };
}

const always: Span = { firstDay: '', nextStart: '9999' };

/**
 * A charge by hand that began or ended with the stay also gets the days that the stay gets there, except those that another
 * charge or schedule bills.
 */
function grown(store: Store, item: StoredItem, own: Span, former: Span, now: Span): Span {
  const others = itemsFor(store, servedStay(item)!)
    .filter((other) => isByTime(other) && other.ratetypeId === item.ratetypeId && other.price > 0 === item.price > 0)
    .map((other) => spanOf(other));
  const span = { ...own };
  if (own.firstDay === former.firstDay && now.firstDay < own.firstDay) {
    const ends = others.map((period) => period.nextStart).filter((day) => day <= own.firstDay);
    const isBilled = billedNext(store, item, now.firstDay).some((day) => day < own.firstDay);
    if (!isBilled) span.firstDay = latest(now.firstDay, ...ends);
  }
  if (own.nextStart === former.nextStart && now.nextStart > own.nextStart) {
    const starts = others.map((period) => period.firstDay).filter((day) => day >= own.nextStart);
    span.nextStart = earliest(now.nextStart, ...starts, ...billedNext(store, item, own.nextStart));
  }
  return span;
}

/** Calculates the new price for each day of an item. A day changes its price only if it had the old price of the stay. */
function newPrice(store: Store, item: StoredItem, formers: Stay[], now: Stay): (day: string) => Price {
  const own = { price: item.baseprice, pricetypeId: item.pricetypeId };
  // If another stay pays for this one, the price comes from the rates of the paying stay, which has not changed.
  if (stayIdOf(item) !== now.id) return () => own;
  const hadPriceOf = (former: Stay) => {
    const before = priceFinder(store, item, former);
    return pricedDays(item).every((day) => costs(item, before(day)));
  };
  if (!formers.some(hadPriceOf)) return () => own;
  const present = priceFinder(store, item, now);
  return (day) => present(day) ?? own;
}

/** Whether the change of the stay changes the taxes. Tax rates that were edited meanwhile don't count. */
function isTaxedAnew(store: Store, item: StoredItem, former: Stay): boolean {
  const taxBy = (locationrates: ReturnType<typeof ratesOfItem>) =>
    updateChargeTax({ price: item.price, locationrates }, item).tax;
  return item.taxable && taxBy(ratesOfItem(store, item)) !== taxBy(ratesOfStay(store, former, item));
}
