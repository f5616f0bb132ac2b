import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { ratesOfCharges, withTaxes } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { minus, share, sum } from '../../../../src/app/shared/money/money.model.ts';
import { dayIn, zoneOf } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { isDeposit } from '../../core/rate-types.service.ts';
import {
  invoiceItems,
  itemOf,
  servedStay,
  shares,
  stayFor,
  stayIdOf,
  type StoredInvoice,
  type StoredItem,
  type StoredShare,
} from '../invoices.service.ts';
import { forTimeLeft } from '../pricing/time-left.ts';
import { without } from '../schedules/billed-days.service.ts';
import { spanOfStay } from '../schedules/periods.service.ts';
import { daysOf } from '../stay-schedules/charged-days.ts';

/** The shares on an invoice, grouped by record and rate type, with the amounts for days that the stays have lost. */
function linesOn(store: Store, invoice: StoredInvoice) {
  const alike = Map.groupBy(shares(store).by('invoiceId', invoice.id), (share) => {
    const item = itemOf(store, share);
    return [recordKey(item), item.ratetypeId].join();
  });
  return [...alike.values()].map((own) => {
    const rates = ratesOfCharges(own);
    /** The total price, followed by the total of each tax. */
    const sums = (all: Pick<StoredShare, 'price' | 'taxrates'>[]) => [
      sum(all.map(({ price }) => price)),
      ...rates.map(({ taxrateId }) =>
        sum(
          all.flatMap(({ taxrates }) => taxrates.filter((rate) => rate.taxrateId === taxrateId).map(({ tax }) => tax)),
        ),
      ),
    ];
    const amounts = sums(own);
    // Earlier refunds have already reduced these amounts.
    const owed = sums(own.flatMap((share) => (share.price > 0 ? (forTimeLeft(store, share) ?? []) : [])));
    const lost = amounts.map((amount, place) => Math.max(0, minus(amount, owed[place])));
    const items = own.map((share) => itemOf(store, share));
    return { item: items[0]!, items, rates, amounts, lost, taken: amounts.map(() => 0) };
  });
}

type Line = ReturnType<typeof linesOn>[number];

/** Puts a negative charge for each reduced line on the invoice. */
function addReductions(
  store: Store,
  invoice: StoredInvoice,
  lines: Line[],
  { name, ...more }: { name: string; chargename?: string; at?: string },
): void {
  for (const { item, items, rates, lost, taken } of lines) {
    if (!sum(taken)) continue;
    if (sum(lost) && sum(taken) >= sum(lost)) for (const credited of items) noteCredited(store, credited);
    const [price, ...taxes] = taken.map((amount) => minus(0, amount));
    const taxrates = rates.map((rate, place) => ({ ...rate, tax: taxes[place]! }));
    addCharge(store, invoice, name, { price: price!, taxrates, invoiceId: invoice.id, ...more }, item);
  }
}

/** Stores that a charge no longer stands for the days that its stay has lost. If the stay gets them again, they are charged. */
function noteCredited(store: Store, item: StoredItem): void {
  const stay = stayFor(store, item);
  if (!stay || item.price <= 0) return;
  const left = stay.statusFlag === StayStatus.cancelled ? [] : [spanOfStay(stay, item)];
  const credited = without([daysOf(item)], left).map(({ firstDay, nextStart }) => ({ firstDay, nextStart }));
  if (credited.length) invoiceItems(store).update(item.id, { credited });
}

/** Reduces an invoice by what it bills for days that a stay has lost. */
export function creditLostDays(store: Store, invoice: StoredInvoice, stayId: number): void {
  const lines = linesOn(store, invoice).filter(({ item }) => servedStay(item) === stayId);
  const reduced = lines.map((line) => ({ ...line, taken: line.lost }));
  const name = 'Credit for unused days';
  addReductions(store, invoice, reduced, { name, chargename: name });
}

/**
 * Reduces an invoice after a final refund. The refund first reduces deposits, then days that the stays have lost. The rest is
 * divided among the records on the invoice. Within a rate type, price and taxes are reduced in the same proportion.
 */
export function takeOff(store: Store, invoice: StoredInvoice, amount: number, at?: string): void {
  const lines = linesOn(store, invoice);

  /** Reduces the lines by at most this amount, and returns the rest. */
  const take = (most: number, from: Line[], amountsOf: (line: Line) => number[]): number => {
    const pools = from.map(amountsOf);
    const taken = Math.min(most, Math.max(0, sum(pools.flat())));
    const parts = share(taken, pools.map(sum));
    for (const [index, line] of from.entries()) {
      const part = share(parts[index]!, pools[index]!);
      line.taken = line.taken.map((before, place) => sum([before, part[place]]));
    }
    return minus(most, taken);
  };
  const left = ({ amounts, taken }: Line) => amounts.map((whole, place) => minus(whole, taken[place]));
  const others = lines.filter(({ item }) => !isDeposit(item));
  let rest = take(
    amount,
    lines.filter(({ item }) => isDeposit(item)),
    left,
  );
  rest = take(rest, others, ({ lost }) => lost);
  take(rest, others, left);

  addReductions(store, invoice, lines, { name: 'Refunded', at });
}

/** The record for which a line is. A payer of several guests must see the part of each. */
const recordKey = (item: StoredItem): string => [stayIdOf(item), servedStay(item), item.contactId].join();

/**
 * Creates new charges for money that was refunded, but is still owed. They take their amounts from the invoice, with deposits
 * last, so that money that is still held stays a deposit. The new charges belong to the record that the invoice bills, or if
 * there are several, to its payee.
 */
export function billAnew(store: Store, invoice: StoredInvoice, amount: number, open: number): void {
  const billed = shares(store)
    .by('invoiceId', invoice.id)
    .map((share) => ({ item: itemOf(store, share), total: sum([share.price, share.tax]) }));
  const deposits = billed.filter(({ item }) => isDeposit(item));
  const others = billed.filter(({ item }) => !isDeposit(item));
  const held = Math.max(0, minus(open, Math.max(0, sum(others.map(({ total }) => total)))));
  const isOneRecord = new Set(billed.map(({ item }) => recordKey(item))).size === 1;
  const payee = { stayId: null, contactId: invoice.payeeId, assignedguestinstanceId: null };

  const move = (price: number, moved: number, [like = billed[0]!]: typeof billed) => {
    const model = isOneRecord ? like.item : { ...payee, ratetypeId: like.item.ratetypeId };
    if (price) addCharge(store, invoice, `Refunded on invoice ${invoice.id}`, { price }, model);
    if (moved) addCharge(store, invoice, 'Moved to a new charge', { price: -moved, invoiceId: invoice.id }, model);
  };
  move(minus(amount, held), minus(open, held), others);
  move(held, held, deposits);
}

/** Creates an item with one share, on an invoice or unbilled. */
function addCharge(
  store: Store,
  from: StoredInvoice,
  invoiceitemname: string,
  charge: { chargename?: string; price: number; taxrates?: TaxRate[]; invoiceId?: number; at?: string },
  model: Pick<StoredItem, 'stayId' | 'contactId' | 'assignedguestinstanceId' | 'ratetypeId'>,
): void {
  const { customerId, payeeId } = from;
  const { price, taxrates = [], invoiceId = null, at = new Date().toISOString() } = charge;
  const day = dayIn(zoneOf(store, customerId), at);
  const item = invoiceItems(store).insert({
    customerId,
    payeeId,
    stayId: model.stayId,
    contactId: model.contactId,
    assignedguestinstanceId: model.assignedguestinstanceId,
    ratetypeId: model.ratetypeId,
    invoiceitemname,
    pricetypeId: PriceType.full,
    baseprice: price,
    quantity: 1,
    price,
    startdate: day,
    enddate: day,
    invoicestartdate: null,
    invoiceenddate: null,
    taxable: taxrates.length > 0,
    taxratetypeIds: taxrates.map(({ taxratetypeId }) => taxratetypeId),
    taxableThreshold: null,
    financiallist: [],
    comment: null,
    invoiceitemtemplateId: null,
    invoiceitemscheduleId: null,
    createdDate: at,
  });
  const entry: Omit<StoredShare, 'id' | 'tax'> = {
    customerId,
    payeeId,
    invoiceitemId: item.id,
    invoiceId,
    chargename: charge.chargename ?? 'Refund',
    comment: null,
    price,
    taxrates,
    ...(invoiceId && { addedOn: at }),
  };
  shares(store).insert(withTaxes(entry, taxrates));
}
