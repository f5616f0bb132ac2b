import { namedAnew } from '../../../../src/app/invoices/pricing/naming.model.ts';
import {
  calculateInvoiceItem,
  hasBorderNight,
  isByTime,
  refreshInvoiceItemCharges,
} from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { updateChargeTax } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { round, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { hangsOn, inField } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { charges, invoiceItems, type StoredItem } from '../invoices.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { labelOn } from './from-template.ts';
import { ratesOfItem } from './tax-rates.ts';

/** What charges follow from. */
export type Standing = Pick<Stay, 'arrival' | 'departure' | 'roomId' | 'roomTypeId' | 'labels'>;

/** A stay whose charges may not fit it any more, until somebody has answered whether they shall follow. */
interface ChangedStay extends OwnedRecord {
  stayId: number;
  /** Of the last change. */
  transactionId: number;
  /** How the stay was before each change; the oldest first. */
  before: Standing[];
}

export const changedStays = (store: Store) => store.collection<ChangedStay>('staysWithOldCharges');
hangsOn('stay', changedStays, inField('stayId'), 'remove');

export const taxPlace = ({ arrival, departure, roomId, roomTypeId }: Standing): string =>
  [arrival, departure, roomId, roomTypeId].join();

/** The stay's items that would come out otherwise today. */
export const outdatedItems = (store: Store, { stayId, before }: ChangedStay) =>
  invoiceItems(store)
    .by('stayId', stayId)
    .flatMap((item) => outdated(store, item, before) ?? []);

/** The change that an item doesn't follow yet. */
export function outdatedBy(store: Store, item: StoredItem): number | undefined {
  const [changed] = item.stayId ? changedStays(store).by('stayId', item.stayId) : [];
  return changed && outdated(store, item, changed.before) && changed.transactionId;
}

/** The item as it would be, and why it stays as it is all the same; nothing where it fits. */
function outdated(store: Store, old: StoredItem, before: Standing[]) {
  const stay = stays(store).get(old.stayId!)!;
  const { charges: stored, ...item } = namedAnew(
    { ...following(store, old, stay, before), charges: charges(store).by('invoiceitemId', old.id) },
    old,
  );
  const hasChanged = item.startdate !== old.startdate || item.enddate !== old.enddate || item.price !== old.price;
  const locationrates = ratesOfItem(store, item);
  const shares = refreshInvoiceItemCharges({
    ...item,
    charges: stored.map((charge) => ({ ...charge, chargeId: charge.id })),
  }).map((charge) => updateChargeTax({ ...charge, locationrates }, item));
  const [was, is] = [stored, shares].map((all) => sum(all.flatMap(({ price, tax }) => [price, tax])));
  const hasMoved = taxPlace(before[0]!) !== taxPlace(stay);
  if (!hasChanged && (!hasMoved || was === is)) return undefined;
  const invoiceId = stored.find((charge) => charge.invoiceId)?.invoiceId;
  // A credit or refund on an invoice has been given, whatever becomes of the stay.
  if (invoiceId && old.price < 0) return undefined;
  const isOutside = item.startdate > item.enddate;
  const billed = `it is on invoice ${invoiceId}. With tax it would now be ${shownMoney(is)}, not ${shownMoney(was)}`;
  const why = invoiceId ? billed : isOutside ? 'it lies outside the new dates' : '';
  const text = `"${old.invoiceitemname}" relies on what was changed, but stays as it is: ${why}.`;
  return { item, shares, was, is, obstacle: why ? { notificationtypeId: 2, icon: 'warning', text } : undefined };
}

/**
 * An item priced by time begins and ends with the stay where it did before, and a part of the stay loses the days that the
 * stay has lost. One priced by a label follows its value.
 */
function following(store: Store, item: StoredItem, stay: Stay, before: Standing[]): StoredItem {
  const moved = <Day>(day: Day, end: 'arrival' | 'departure') =>
    isByTime(item) && before.some((one) => one[end] === day) ? stay[end] : day;
  const isPart = isByTime(item) && before.some((one) => item.startdate >= one.arrival && item.enddate <= one.departure);
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  const tagId = template?.priceFrom === 'label' ? template.pricelabelId : null;
  const valueOf = (one: Standing) => labelOn(tagId, { ...stay, ...one })?.valueint;
  const is = valueOf(stay);
  const next = {
    ...item,
    startdate: isPart && item.startdate < stay.arrival ? stay.arrival : moved(item.startdate, 'arrival'),
    enddate: isPart && item.enddate > stay.departure ? stay.departure : moved(item.enddate, 'departure'),
    invoiceenddate: moved(item.invoiceenddate, 'departure'),
    baseprice: is && before.some((one) => valueOf(one) === item.baseprice) ? round(is) : item.baseprice,
  };
  const isSame =
    next.startdate === item.startdate && next.enddate === item.enddate && next.baseprice === item.baseprice;
  return isSame && hasBorderNight(next) === hasBorderNight(item) ? next : calculateInvoiceItem(next);
}
