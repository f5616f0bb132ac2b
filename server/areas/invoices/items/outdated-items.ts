import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { namedAnew } from '../../../../src/app/invoices/pricing/naming.model.ts';
import {
  calculateInvoiceItem,
  hasBorderNight,
  isByTime,
  refreshInvoiceItemCharges,
} from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { updateChargeTax } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { minus, round, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import { hangsOn, inField } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { rateOn, ratesForStay } from '../../rates/stay-rates.service.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { charges, itemsFor, servedStay, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { scheduleLinks } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { labelOn } from './from-template.ts';
import { ratesOfItem } from './tax-rates.ts';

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
}

/** What it would have come to is the business of those who answered: only what a further change adds is open. */
interface KeptItem {
  itemId: number;
  before: Standing[];
  /** As it is stored. Once it has been edited, it is an item like any other. */
  was: number;
  due: number;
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
  return found ? { outdatedBy: changed.transactionId, staysAsItIs: found.obstacle?.text } : {};
}

/** Somebody has answered for the items that they may see, or nothing is left to ask. */
export function closeChange(store: Store, changed: ChangedStay, maySee: (item: StoredItem) => boolean): void {
  const isOpen = outdatedItems(store, changed).some(({ old }) => !maySee(old));
  const kept = itemsFor(store, changed.stayId).flatMap((item): KeptItem[] => {
    if (isOpen && !maySee(item)) return changed.kept?.filter(({ itemId }) => itemId === item.id) ?? [];
    const { before, fits, was, is } = asOfNow(store, item, changed);
    return fits ? [] : [{ itemId: item.id, before, was, due: is }];
  });
  if (isOpen || kept.length) changedStays(store).update(changed.id, { before: isOpen ? changed.before : [], kept });
  else changedStays(store).remove(changed.id);
}

/** The item as it would be, and why it stays as it is all the same; nothing where its price isn't open. */
function outdated(store: Store, old: StoredItem, changed: ChangedStay) {
  if (!changed.before.length) return undefined;
  const { item, shares, fits, was, is, kept, invoiceId } = asOfNow(store, old, changed);
  if (kept ? is === kept.due : fits || (invoiceId && is === was)) return undefined;
  // It was kept for a stay that still covered it.
  const isCut = isWithin(old, changed.before[0]!) && !isWithin(old, stays(store).get(changed.stayId)!);
  const isKept = kept && !isCut && 'it was kept at an earlier change';
  const why = invoiceId ? `it is on invoice ${invoiceId}` : isOutside(item) ? 'it lies outside the new dates' : isKept;
  const more = minus(is, kept?.due ?? was);
  const costs = `With tax, the stay now costs ${shownMoney(Math.abs(more))} ${more > 0 ? 'more' : 'less'}`;
  const then = fits ? 'It fits again: take back what was billed or credited by hand meanwhile' : costs;
  const text = `"${old.invoiceitemname}" relies on what was changed, but stays as it is: ${why}. ${then}.`;
  return { old, item, shares, was, is, obstacle: why ? { notificationtypeId: 2, icon: 'warning', text } : undefined };
}

const isWithin = (
  { startdate, enddate }: Pick<StoredItem, 'startdate' | 'enddate'>,
  { arrival, departure }: Standing,
) => startdate >= arrival && enddate <= departure;

const isOutside = ({ startdate, enddate }: Pick<StoredItem, 'startdate' | 'enddate'>) => startdate > enddate;

/** The item as the stay wants it now, and what it comes to with tax. */
function asOfNow(store: Store, old: StoredItem, changed: ChangedStay) {
  const stay = stays(store).get(changed.stayId)!;
  const own = charges(store).by('invoiceitemId', old.id);
  const was = withTax(own);
  const kept = changed.kept?.find((one) => one.itemId === old.id && one.was === was);
  const before = [...(kept?.before ?? []), ...changed.before];
  const isTakenUp = (end: End) =>
    isByTime(old) &&
    (isContinued(old, itemsFor(store, stay.id), before, end) ||
      (end === 'departure' && costsOtherwise(store, old, stay)));
  const { charges: stored, ...item } = namedAnew(
    { ...following(store, old, stay, before, isTakenUp), charges: [...own] },
    old,
  );
  const locationrates = ratesOfItem(store, item);
  const shares = refreshInvoiceItemCharges({
    ...item,
    charges: stored.map((charge) => ({ ...charge, chargeId: charge.id })),
  }).map((charge) => updateChargeTax({ ...charge, locationrates }, item));
  const is = isOutside(item) ? 0 : withTax(shares);
  const hasChanged = item.startdate !== old.startdate || item.enddate !== old.enddate || item.price !== old.price;
  const hasMoved = stayIdOf(old) === stay.id && before.length > 0 && taxPlace(before[0]!) !== taxPlace(stay);
  const invoiceId = own.find((charge) => charge.invoiceId)?.invoiceId;
  // A credit or refund on an invoice has been given, whatever becomes of the stay.
  const fits = Boolean(invoiceId && old.price < 0) || (!hasChanged && (!hasMoved || was === is));
  return {
    item,
    shares,
    before,
    fits,
    was,
    is,
    invoiceId,
    kept: isTakenUp('arrival') || isTakenUp('departure') ? undefined : kept,
  };
}

const withTax = (all: readonly { price: number; tax: number }[]): number =>
  sum(all.flatMap(({ price, tax }) => [price, tax]));

type End = 'arrival' | 'departure';

/** Whether somebody has billed by hand what the stay was longer by at this end: another item for it, of this kind, reaches further. */
function isContinued(item: StoredItem, all: StoredItem[], before: Standing[], end: End): boolean {
  const reach = (one: StoredItem) => (end === 'arrival' ? one.startdate : one.enddate);
  const isFurther = (day: string) => (end === 'arrival' ? day < reach(item) : day > reach(item));
  const isAlike = (one: StoredItem) =>
    isByTime(one) && one.ratetypeId === item.ratetypeId && one.price > 0 === item.price > 0;
  return before.some((one) => one[end] === reach(item)) && all.some((one) => isAlike(one) && isFurther(reach(one)));
}

/** Whether another rate holds by the end of a longer stay: an item has one price, so its schedule makes the next one. */
function costsOtherwise(store: Store, item: StoredItem, stay: Stay): boolean {
  const { invoiceitemtemplateId, invoiceitemscheduleId, assignedguestinstanceId } = item;
  const template = itemTemplates(store).get(invoiceitemtemplateId ?? 0);
  const billed = stays(store).get(stayIdOf(item)!)!;
  if (stay.departure <= item.enddate || template?.priceFrom !== 'rate') return false;
  const goesOn = scheduleLinks(store)
    .by('stayId', billed.id)
    .some((link) => link.invoiceitemtemplateId === template.id && link.invoiceitemscheduleId === invoiceitemscheduleId);
  if (!goesOn) return false;
  const rates = ratesForStay(store, billed, template.priceratetypeId ?? 0, assignedguestinstanceId);
  const [own, last] = [item.startdate, dayPlus(stay.departure, { days: -1 })].map((day) => rateOn(rates, day));
  return Boolean(own && last && (own.price !== last.price || own.pricetypeId !== last.pricetypeId));
}

/**
 * An item priced by time begins and ends with the stay where it did before, and a part of the stay loses the days that the
 * stay has lost. One priced by a label follows its value on the stay that it is billed on, as do its taxes.
 */
function following(
  store: Store,
  item: StoredItem,
  stay: Stay,
  before: Standing[],
  isTakenUp: (end: End) => boolean,
): StoredItem {
  const moved = <Day>(day: Day, end: End) =>
    isByTime(item) && !isTakenUp(end) && before.some((one) => one[end] === day) ? stay[end] : day;
  const isPart = isByTime(item) && before.some((one) => isWithin(item, one));
  // What goes on beyond a part may be older than the last change: it ends with the stay too.
  const untilDeparture = <Day extends string | null>(day: Day) =>
    isPart && day && day > stay.departure ? stay.departure : moved(day, 'departure');
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  const tagId = template?.priceFrom === 'label' && stayIdOf(item) === stay.id ? template.pricelabelId : null;
  const valueOf = (one: Standing) => labelOn(tagId, { ...stay, ...one })?.valueint;
  const is = valueOf(stay);
  const next = {
    ...item,
    startdate: isPart && item.startdate < stay.arrival ? stay.arrival : moved(item.startdate, 'arrival'),
    enddate: untilDeparture(item.enddate),
    invoiceenddate: untilDeparture(item.invoiceenddate),
    baseprice: is && before.some((one) => valueOf(one) === item.baseprice) ? round(is) : item.baseprice,
  };
  const isSame =
    next.startdate === item.startdate && next.enddate === item.enddate && next.baseprice === item.baseprice;
  return isSame && hasBorderNight(next) === hasBorderNight(item) ? next : calculateInvoiceItem(next);
}
