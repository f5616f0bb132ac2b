import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { namedAnew } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import {
  billedDays,
  calculateInvoiceItem,
  isByTime,
  refreshInvoiceItemCharges,
} from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { updateChargeTax } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { minus, round, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import { hangsOn, inField } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { charges, invoiceItems, itemsFor, servedStay, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { goingOn } from '../schedules/next-item.ts';
import { openEnd, spanOf, type Span } from '../schedules/periods.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { labelOn } from './from-template.ts';
import { oldPrice } from './old-prices.service.ts';
import { ratesOfItem, ratesOfStay } from './tax-rates.ts';

/** What charges follow from. */
export type Standing = Pick<Stay, 'arrival' | 'departure' | 'roomId' | 'roomTypeId' | 'labels'>;

/** A stay whose charges may not fit it any more. */
export interface ChangedStay extends OwnedRecord {
  stayId: number;
  /** Of the last change. */
  transactionId: number;
  /** How the stay was before each change, until somebody has answered whether the charges shall follow; the oldest first. */
  before: Standing[];
  /** The items that stayed as they are all the same. */
  kept?: KeptItem[];
  /** The ids of those that cost what their nights did before the change. */
  repriced?: number[];
}

/** What it would have come to is the business of those who answered: only what a further change adds is open. */
interface KeptItem {
  itemId: number;
  before: Standing[];
  /** As it is stored. Once it has been edited, it is an item like any other. */
  was: number;
  /** Null where the stay has lost its days, and nobody has said that it is owed all the same. */
  due: number | null;
}

export const changedStays = (store: Store) => store.collection<ChangedStay>('staysWithOldCharges');
hangsOn('stay', changedStays, inField('stayId'), 'remove');

export const taxPlace = ({ arrival, departure, roomId, roomTypeId }: Standing): string =>
  [arrival, departure, roomId, roomTypeId].join();

/** The items for the stay whose price is open, whoever pays them. */
export const outdatedItems = (store: Store, changed: ChangedStay) =>
  itemsFor(store, changed.stayId).flatMap((item) => outdated(store, item, changed) ?? []);

/** For the lists: the change that an item doesn't follow yet, and why it can't. */
export function openChange(store: Store, item: StoredItem): Pick<InvoiceItem, 'outdatedBy' | 'staysAsItIs'> {
  const stayId = servedStay(item);
  const [changed] = stayId ? changedStays(store).by('stayId', stayId) : [];
  const found = changed && outdated(store, item, changed);
  return found ? { outdatedBy: changed.transactionId, staysAsItIs: found.staysAsItIs } : {};
}

type Sees = (item: StoredItem) => boolean;

/** Somebody has answered for the items that they may see, or nothing is left to ask. `isKept`: they want them as they are. */
export function closeChange(store: Store, changed: ChangedStay, maySee: Sees, isKept = false): void {
  const isOpen = outdatedItems(store, changed).some(({ old }) => !maySee(old));
  const kept = itemsFor(store, changed.stayId).flatMap((item): KeptItem[] => {
    if (isOpen && !maySee(item)) return changed.kept?.filter(({ itemId }) => itemId === item.id) ?? [];
    const { before, fits, was, is, isLost, invoiceId } = asOfNow(store, item, changed);
    return fits ? [] : [{ itemId: item.id, before, was, due: isLost && !invoiceId && !isKept ? null : is }];
  });
  const repriced = changed.repriced?.filter((id) => {
    const item = invoiceItems(store).get(id);
    return isOpen && item && !maySee(item);
  });
  if (isOpen || kept.length)
    changedStays(store).update(changed.id, { before: isOpen ? changed.before : [], kept, repriced });
  else changedStays(store).remove(changed.id);
}

/** The item as it would be, and why it stays as it is all the same; nothing where its price isn't open. */
export function outdated(store: Store, old: StoredItem, changed: ChangedStay) {
  const { item, shares, fits, was, is, kept, isLost, invoiceId } = asOfNow(store, old, changed);
  if (!changed.before.length && (invoiceId || kept?.due !== null)) return undefined;
  // What only lay outside isn't on a bill yet: nobody has decided about it.
  const decided = kept?.due || invoiceId ? kept : undefined;
  const isSettled = is === kept?.due || (!decided && (fits || (invoiceId && is === was)));
  const repriced = changed.repriced?.includes(old.id) && oldPrice(store, old);
  if (isSettled && !repriced) return undefined;
  // It was kept for a stay that still covered it.
  const isCut = decided && isWithin(old, changed.before[0]!) && !isWithin(old, stays(store).get(changed.stayId)!);
  const isKept = decided && !isCut && 'it was kept at an earlier change';
  const why = invoiceId ? `it is on invoice ${invoiceId}` : isLost ? 'it lies outside the new dates' : isKept;
  const more = minus(is, decided?.due ?? was);
  const costs = `With tax, the stay now costs ${shownMoney(Math.abs(more))} ${more > 0 ? 'more' : 'less'}`;
  const then = fits ? 'It fits again: take back what was billed or credited by hand meanwhile' : costs;
  const relies = `"${old.invoiceitemname}" relies on what was changed, but stays as it is: ${why}. ${then}.`;
  const text = [!isSettled && relies, repriced].filter(Boolean).join(' ');
  const obstacle = why || isSettled ? { notificationtypeId: 2, icon: 'warning', text } : undefined;
  // A schedule makes it again should the stay grow.
  const isRemovable = isLost && !invoiceId && old.invoiceitemscheduleId;
  return { old, item, shares, was, is, repriced, obstacle, staysAsItIs: isRemovable ? undefined : obstacle?.text };
}

const isWithin = ({ startdate, enddate }: StoredItem, { arrival, departure }: Standing): boolean =>
  startdate >= arrival && enddate <= departure;

/** An item for which no night or day is left, or a fee for a period that the stay doesn't reach any more. */
function isOutside(item: StoredItem, stay: Stay, before: Standing[]): boolean {
  const { period } = item;
  if (isByTime(item)) return billedDays(item) <= 0;
  // What is taken once is owed whatever dates the stay gets.
  if (!period || period.enddate === openEnd) return false;
  const has = ({ arrival, departure }: Standing) => arrival <= period.enddate && period.startdate <= departure;
  return before.some(has) && !has(stay);
}

/** The item as the stay wants it now, and what it comes to with tax. */
function asOfNow(store: Store, old: StoredItem, changed: ChangedStay) {
  const stay = stays(store).get(changed.stayId)!;
  const own = charges(store).by('invoiceitemId', old.id);
  const was = withTax(own);
  const kept = changed.kept?.find((one) => one.itemId === old.id && one.was === was);
  const before = [...(kept?.before ?? []), ...changed.before];
  const { next, isTakenUp } = following(store, old, stay, before);
  const { charges: stored, ...item } = namedAnew({ ...next, charges: [...own] }, old);
  const locationrates = ratesOfItem(store, item);
  const shares = refreshInvoiceItemCharges({
    ...item,
    charges: stored.map((charge) => ({ ...charge, chargeId: charge.id })),
  }).map((charge) => updateChargeTax({ ...charge, locationrates }, item));
  const isLost = was !== 0 && isOutside(item, stay, before);
  const hasChanged =
    isLost || item.startdate !== old.startdate || item.enddate !== old.enddate || item.price !== old.price;
  // Other rates since then are none of the stay's doing.
  const taxedAs = (one?: Standing) => JSON.stringify(ratesOfStay(store, { ...stay, ...one }, item));
  const isTaxedAnew = hasChanged || taxedAs(before[0]) !== taxedAs();
  const is = isLost ? 0 : isTaxedAnew ? withTax(shares) : was;
  const invoiceId = own.find((charge) => charge.invoiceId)?.invoiceId;
  // A credit or refund on an invoice has been given, whatever becomes of the stay.
  const fits = Boolean(invoiceId && old.price < 0) || (!hasChanged && was === is);
  return { item, shares, before, fits, was, is, isLost, invoiceId, kept: isTakenUp ? undefined : kept };
}

const withTax = (all: readonly { price: number; tax: number }[]): number =>
  sum(all.flatMap(({ price, tax }) => [price, tax]));

/** The time of a stay as an item counts it that is priced by nights or by days. */
export const spanOfStay = ({ arrival, departure }: Standing, { pricetypeId }: StoredItem): Span => ({
  firstDay: arrival,
  nextStart: pricetypeId === PriceType.nightly ? departure : dayPlus(departure, { days: 1 }),
});

/**
 * An item priced by time begins and ends with the stay where it did before, and a part of the stay loses the days that the
 * stay has lost. What others bill, by hand or by a schedule, is left to them. One priced by a label follows its value on the
 * stay that it is billed on.
 */
function following(store: Store, item: StoredItem, stay: Stay, before: Standing[]) {
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  const tagId = template?.priceFrom === 'label' && stayIdOf(item) === stay.id ? template.pricelabelId : null;
  const valueOf = (one: Standing) => labelOn(tagId, { ...stay, ...one })?.valueint;
  const is = valueOf(stay);
  const baseprice = is && before.some((one) => valueOf(one) === item.baseprice) ? round(is) : item.baseprice;

  const own = spanOf(item);
  const wanted = isByTime(item) ? spanWith(stay, before, item) : own;
  const span = withoutOthers(store, item, stay, own, wanted);
  const isTakenUp = span.firstDay !== wanted.firstDay || span.nextStart !== wanted.nextStart;
  if (span.firstDay === own.firstDay && span.nextStart === own.nextStart && baseprice === item.baseprice)
    return { next: item, isTakenUp };
  const next = { ...item, baseprice, startdate: span.firstDay };
  if (item.period && span.firstDay !== own.firstDay) next.period = { ...item.period, startdate: span.firstDay };
  if (span.nextStart !== own.nextStart) {
    const endsWithStay = span.nextStart === spanOfStay(stay, item).nextStart;
    next.enddate = endsWithStay ? stay.departure : dayPlus(span.nextStart, { days: -1 });
    next.invoiceenddate = stay.departure;
  }
  return { next: calculateInvoiceItem(next), isTakenUp };
}

/** The days of an item once its stay has other dates than `before`. */
function spanWith(stay: Stay, before: Standing[], item: StoredItem): Span {
  const [own, now] = [spanOf(item), spanOfStay(stay, item)];
  const former = before.map((one) => spanOfStay(one, item));
  const isPart = former.some((one) => one.firstDay <= own.firstDay && own.nextStart <= one.nextStart);
  const begins = former.some(({ firstDay }) => firstDay === own.firstDay);
  const ends = former.some(({ nextStart }) => nextStart === own.nextStart);
  return {
    firstDay: begins || (isPart && own.firstDay < now.firstDay) ? now.firstDay : own.firstDay,
    nextStart: ends || (isPart && own.nextStart > now.nextStart) ? now.nextStart : own.nextStart,
  };
}

/** An item grows up to where another one of its kind or a schedule goes on, and no further. */
function withoutOthers(store: Store, item: StoredItem, stay: Stay, own: Span, wanted: Span): Span {
  const isBeside = ({ invoiceitemtemplateId: other }: StoredItem) =>
    other && item.invoiceitemtemplateId && other !== item.invoiceitemtemplateId;
  const others = itemsFor(store, stay.id)
    .filter((one) => isByTime(one) && one.ratetypeId === item.ratetypeId && one.price > 0 === item.price > 0)
    .flatMap((one) => (isBeside(one) ? [] : spanOf(one)));
  const billedFrom = (day: string) => goingOn(store, item, day).map(({ startdate }) => startdate);
  const before = others.map(({ nextStart }) => nextStart).filter((day) => day <= own.firstDay);
  const after = others.map(({ firstDay }) => firstDay).filter((day) => day >= own.nextStart);
  const isBilled = wanted.firstDay < own.firstDay && billedFrom(wanted.firstDay).some((day) => day < own.firstDay);
  if (wanted.nextStart > own.nextStart) after.push(...billedFrom(own.nextStart));
  return {
    firstDay: isBilled ? own.firstDay : [wanted.firstDay, ...before].sort().at(-1)!,
    nextStart: [wanted.nextStart, ...after].sort()[0]!,
  };
}
