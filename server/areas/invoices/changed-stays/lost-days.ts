import type { InvoiceCorrection } from '../../../../src/app/invoices/invoice-item.model.ts';
import { isClosed } from '../../../../src/app/invoices/invoice.model.ts';
import { shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { stays, type Stay } from '../../records/records.service.ts';
import { changeInvoice } from '../changes.ts';
import { changedStays } from '../charges/after-change.ts';
import { creditLostDays } from '../charges/refund-lines.ts';
import {
  invoices,
  isOwed,
  itemOf,
  itemsFor,
  servedStay,
  shares,
  statusNow,
  type StoredItem,
} from '../invoices.service.ts';
import { itemWithin } from '../pricing/time-left.ts';
import { nameWithDays } from '../schedules/schedule-texts.service.ts';
import { chargedBefore } from '../stay-schedules/charged-days.ts';
import { type BilledTooLong, billedTooLong } from './billing-notes.ts';

// What invoices bill for days that a stay has lost, and how staff correct it.

/** The stays that an invoice bills, whoever pays. */
export const staysOn = (store: Store, invoiceId: number): number[] => [
  ...new Set(
    shares(store)
      .by('invoiceId', invoiceId)
      .flatMap((share) => servedStay(itemOf(store, share)) ?? []),
  ),
];

/** What an invoice bills for days that its stays have lost, as long as nobody has decided about them. */
export function openLostDays(store: Store, invoiceId: number): BilledTooLong[] {
  const changed = staysOn(store, invoiceId).filter((stayId) => changedStays(store).by('stayId', stayId).length);
  return lostDaysOf(store, invoiceId, changed);
}

/** The same as a text, for the invoice and its row in the list. */
export const lostDaysOn = (store: Store, invoiceId: number): string | undefined =>
  openLostDays(store, invoiceId)
    .map(({ text }) => text)
    .join('\n') || undefined;

const lostDaysOf = (store: Store, invoiceId: number, stayIds: number[]): BilledTooLong[] =>
  stayIds
    .flatMap((stayId) => billedTooLong(store, stays(store).get(stayId)!))
    .filter((note) => note.invoiceId === invoiceId);

/**
 * Tells the user what has changed while a reactivated invoice was void: which of its days the stays have lost, and which ones staff
 * have charged anew. While it was void, it billed none, so the question about lost days may be closed.
 */
export function tellReactivated(server: Server, call: Call, invoiceId: number): void {
  const { store } = server;
  const stayIds = staysOn(store, invoiceId);
  const isBilled = ({ id }: StoredItem) =>
    shares(store)
      .by('invoiceitemId', id)
      .some((share) => share.invoiceId === invoiceId);
  const anew = stayIds
    .flatMap((stayId) => itemsFor(store, stayId))
    .filter((item) => !item.linkId && isOwed(store, item) && chargedBefore(store, item).some(isBilled));
  const texts = [
    ...lostDaysOf(store, invoiceId, stayIds).map(({ text }) => text),
    ...anew.map(
      (item) =>
        `This invoice charges the same days as "${nameWithDays(item)}". If they are owed only once, delete or shorten one of the two charges.`,
    ),
  ];
  tellWarnings(server, call, 'invoices', undefined, 'warning', texts);
}

/** How the user can correct the invoices of a stay. Undefined if they bill no lost days. */
export function correctionFor(store: Store, stay: Stay): InvoiceCorrection | undefined {
  const notes = billedTooLong(store, stay);
  if (!notes.length) return undefined;
  const [shortened] = notes.flatMap(({ items }) => items.flatMap((item) => shorten(store, stay, item) ?? []));
  return { amount: sum(notes.map(({ amount }) => amount)), ...(shortened && { shorten: shortened }) };
}

/** The charge with the dates that its stay still has. Undefined if nothing is left of it, or if an invoice with it is closed. */
function shorten(store: Store, stay: Stay, item: StoredItem): InvoiceCorrection['shorten'] {
  const left = item.price > 0 && itemWithin(item, stay);
  if (!left || left === item) return undefined;
  const billed = shares(store)
    .by('invoiceitemId', item.id)
    .flatMap(({ invoiceId }) => invoices(store).get(invoiceId ?? 0) ?? []);
  if (billed.some((invoice) => isClosed(statusNow(store, invoice)))) return undefined;
  const { id: invoiceitemId, startdate, enddate, invoiceenddate } = left;
  return { invoiceitemId, startdate, enddate, invoiceenddate };
}

/** Puts credits for the lost days of a stay on its invoices, and returns the messages about them. */
export function creditInvoices(server: Server, call: Call, stay: Stay): string[] {
  const { store } = call;
  const found = Map.groupBy(billedTooLong(store, stay), ({ invoiceId }) => invoiceId);
  return [...found].flatMap(([id, notes]) => {
    const { total, paid } = changeInvoice(server, call, id, () =>
      creditLostDays(store, invoices(store).get(id)!, stay.id),
    );
    const credited = `${shownMoney(sum(notes.map(({ amount }) => amount)))} is credited on invoice ${id}.`;
    const tooMuch = sum([paid, -total]);
    return [credited, tooMuch > 0 ? paidTooMuch(tooMuch, id) : []].flat();
  });
}

/**
 * Names an invoice on which money has to be refunded. A credit and a check-out both say so, in the same words, because "Results" shows
 * the same text only once.
 */
export const paidTooMuch = (amount: number, invoiceId: number): string =>
  `${shownMoney(amount)} has been paid too much on invoice ${invoiceId}. Refund it there.`;
