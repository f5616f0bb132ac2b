import { PayeeType } from '../../../../src/app/invoices/billing-setup.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { shownDay } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { priceTypeName } from '../../core/rate-types.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { contactName, stays, type Stay } from '../../records/records.service.ts';
import { changedStays, formerStays } from '../charges/after-change.ts';
import {
  debtorOf,
  invoiceItems,
  isInvoiced,
  itemsOfStay,
  personOf,
  shares,
  stayIdOf,
  type StoredItem,
} from '../invoices.service.ts';
import { costs, type Price, pricedDays, priceFinder } from '../pricing/day-prices.ts';
import { spanOf } from '../schedules/periods.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { maySee } from './charge-updates.service.ts';

const mostTold = 20;

/** The first texts about charges, and what has become of all others. */
export const firstTexts = (texts: string[], others: string): string[] =>
  texts.length > mostTold ? [...texts.slice(0, mostTold), `${texts.length - mostTold} further ${others}.`] : texts;

type Caller = Omit<Call, 'sent'>;

/** Changes rates. Tells the user which charges keep the old price or the former payor. */
export function changePrices<T>(server: Server, call: Caller, concerned: Stay[], change: () => T): T {
  const noted = concerned.flatMap((stay) => chargedByRates(call, stay));
  const changed = change();
  tellKept(server, call, concerned, noted);
  return changed;
}

/** The stay as it is now, and before that, as it was before each change that nobody has answered yet. */
function staysOf(store: Store, item: StoredItem): Stay[] {
  const stay = stays(store).get(stayIdOf(item)!)!;
  return [...formerStays(stay, changedStays(store).by('stayId', stay.id)[0]), stay];
}

/** A charge about which the user may have to read after a change of rates. */
export interface Noted {
  item: StoredItem;
  /** Describes the first day of a charge that doesn't fit the rates now. */
  misfitOf: (item: StoredItem) => string | undefined;
}

/** The charges of a stay that have the price or the payor of its rates. */
export const chargedByRates = (call: Caller, stay: Stay): Noted[] =>
  itemsOfStay(call.store, stay.id)
    .filter((item) => isByTime(item) && item.price > 0 && maySee(call)(item))
    .flatMap((item) =>
      [otherPrice, otherPayor].flatMap((other) => {
        const version = staysOf(call.store, item).find((version) => !other(call.store, item, version));
        return version ? { item, misfitOf: (now: StoredItem) => other(call.store, now, version) } : [];
      }),
    );

/** How a charge compares with the rates before they change. */
export interface Basis {
  item: StoredItem;
  /** The version of the stay whose rates the charge has, or else the present one. */
  payer: Stay;
  hasPrice: boolean;
  hasPayor: boolean;
  prices: string;
  payors: string;
}

export function basisOf(store: Store, item: StoredItem): Basis {
  const versions = staysOf(store, item);
  // A fee whose quantity staff have changed doesn't have the price of the rates any more.
  const isAsMade = isByTime(item) || item.quantity === 1;
  const priced = versions.find((stay) => isAsMade && !otherPrice(store, item, stay));
  const paid = versions.find((stay) => payorFinder(store, item, stay) && !otherPayor(store, item, stay));
  const payer = priced ?? paid ?? versions.at(-1)!;
  const rates = { prices: pricesNow(store, item, payer), payors: payorsNow(store, item, payer) };
  return { item, payer, hasPrice: Boolean(priced), hasPayor: Boolean(paid), ...rates };
}

const pricesNow = (store: Store, item: StoredItem, stay: Stay): string =>
  JSON.stringify(
    pricedDays(item)
      .map(priceFinder(store, item, stay))
      .map((rate) => rate && [rate.price, rate.pricetypeId]),
  );

const payorsNow = (store: Store, item: StoredItem, stay: Stay): string =>
  JSON.stringify(pricedDays(item).map(payorFinder(store, item, stay) ?? (() => null)));

export const hasNewPrice = (store: Store, { item, payer, prices }: Basis): boolean =>
  pricesNow(store, item, payer) !== prices;

export const hasNewPayor = (store: Store, { item, payer, payors }: Basis): boolean =>
  payorsNow(store, item, payer) !== payors;

/**
 * An open charge of a schedule that has another price or payee than the rates say. The user only reads about it if the rates for its
 * days change.
 */
export function chargedOtherwise(store: Store, basis: Basis): Noted[] {
  const { item, payer, hasPrice, hasPayor } = basis;
  if (item.price <= 0) return [];
  const payees = new Set(
    shares(store)
      .by('invoiceitemId', item.id)
      .map(({ payeeId }) => payeeId),
  );
  const noted = (hasChanged: typeof hasNewPrice, other: typeof otherPrice): Noted => ({
    item,
    misfitOf: (part) => (hasChanged(store, basis) ? other(store, part, payer) : undefined),
  });
  return [
    hasPrice ? [] : noted(hasNewPrice, otherPrice),
    // Staff have divided the charge among several payees on purpose, so nobody has to read about the payor.
    hasPayor || payees.size > 1 ? [] : noted(hasNewPayor, otherPayor),
  ].flat();
}

/** Tells the user which of these charges have another price or payor than that of the rates now. */
export function tellKept(server: Server, call: Caller, concerned: Stay[], noted: Noted[]): void {
  const { store } = call;
  const texts = noted.flatMap(({ item, misfitOf }) =>
    partsOf(store, item).flatMap((part) => {
      const text = misfitOf(part);
      if (!text) return [];
      const name = concerned.length > 1 ? `${contactName(store, personOf(store, part))}: ` : '';
      return `${name}"${part.invoiceitemname}" stays ${text}.${wayOut(store, part)}`;
    }),
  );
  const guestId = concerned.length > 1 ? undefined : concerned[0]?.id;
  tellWarnings(server, call, 'invoices', guestId, 'warning', firstTexts(texts, 'charges stay as they are'));
}

/** What is stored now of a charge, which may have been divided since. */
function partsOf(store: Store, item: StoredItem): StoredItem[] {
  if (!item.linkId || invoiceItems(store).get(item.id) === item) return [item];
  const { firstDay, nextStart } = spanOf(item);
  return invoiceItems(store)
    .by('linkId', item.linkId)
    .filter(({ startdate }) => firstDay <= startdate && startdate < nextStart);
}

/** Describes the first day of an item whose price has changed. Undefined if the item has the right price. */
function otherPrice(store: Store, item: StoredItem, stay: Stay): string | undefined {
  const priceOn = priceFinder(store, item, stay);
  const day = pricedDays(item).find((day) => !costs(item, priceOn(day)));
  if (!day) return undefined;
  const inWords = ({ price, pricetypeId }: Price) => `${shownMoney(price)} ${priceTypeName(pricetypeId)}`;
  const present = priceOn(day);
  const now = present ? `it is ${inWords(present)}` : 'there is no price';
  return `at the old price, ${inWords({ ...item, price: item.baseprice })}: from ${shownDay(day)} on, ${now}`;
}

/**
 * Finds who pays for a day by the rates. Undefined if the item's template names its own payee, because then the rates don't decide
 * who pays.
 */
function payorFinder(store: Store, item: StoredItem, stay: Stay): ((day: string) => number) | undefined {
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  if (template && template.payeetypeId !== PayeeType.financial) return undefined;
  const priceOn = priceFinder(store, item, stay);
  return (day) => priceOn(day)?.payorId ?? stay.payeeId ?? stay.contactId;
}

/** Describes the first day of an item that somebody else pays now. */
function otherPayor(store: Store, item: StoredItem, stay: Stay): string | undefined {
  const payorOn = payorFinder(store, item, stay);
  const own = shares(store).by('invoiceitemId', item.id);
  const day = payorOn && pricedDays(item).find((day) => own.some((share) => debtorOf(store, share) !== payorOn(day)));
  // Days without a price have their own message.
  if (!day || !priceFinder(store, item, stay)(day)) return undefined;
  const was = contactName(store, debtorOf(store, own[0]!));
  return `with ${was}: from ${shownDay(day)} on, ${contactName(store, payorOn(day))} pays`;
}

/** A charge without an invoice can still get the new price or payor. */
const wayOut = (store: Store, item: StoredItem): string =>
  isInvoiced(store, item) ? '' : ' To change that, edit the charge.';
