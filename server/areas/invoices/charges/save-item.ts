/*
 * Saves and deletes items together with their shares, the parts of the price that each payee owes.
 * Saving fills the placeholders, checks payees, sums and share ids against what is stored, and
 * then writes the item before its shares, which need its id. Shares on an invoice change their
 * amounts or disappear only through changeInvoice, or are refused if the state of the invoice
 * forbids it. Both ways end with an announcement to the records concerned, which are collected
 * while the old item can still be read.
 */
import type { SavedItem, TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { InvoiceStatus, isClosed, mayBeVoided } from '../../../../src/app/invoices/invoice.model.ts';
import { pricingProblem } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import {
  keepsTaxes,
  oddCents,
  ratesOfCharges,
  updateChargeTax,
  withTaxes,
} from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { minus, roundCurrency, sum } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Sent } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Draft, Store } from '../../../platform/store.ts';
import { aboutRecord, render } from '../../guest-messages/render.service.ts';
import { announceChange } from '../../records/announce.service.ts';
import { linkableContacts, linkableStays } from '../../records/records.service.ts';
import { changeInvoice, recordsOf } from '../changes.ts';
import {
  debtorOf,
  invoiceItems,
  invoices,
  shares,
  statusName,
  statusNow,
  type StoredItem,
  type StoredShare,
} from '../invoices.service.ts';
import { checkNamed } from '../pricing/payees.ts';
import { ratesOfItem } from '../pricing/tax-rates.ts';
import type { sentShares } from '../setup/item-form.ts';
import { countOnlyFor, linksByHand } from '../stay-schedules/by-hand.ts';
import { openChange } from './after-change.ts';

type SentShare = Sent<typeof sentShares>[number];

/** Creates or changes an item with its shares. It checks the totals and calculates the taxes. */
export function saveItem(server: Server, call: Call, entered: Draft<StoredItem>, parts: SentShare[]): SavedItem {
  const { store } = call;
  // Placeholders are filled before the checks and the write, so both see the final texts.
  const filled = fillerFor(server, call, entered);
  const item = {
    ...entered,
    payeeId: payeeAmong(parts, entered),
    invoiceitemname: filled(entered.invoiceitemname),
    comment: filled(entered.comment),
  };
  const sent = parts.map((part) => ({ ...part, chargename: filled(part.chargename), comment: filled(part.comment) }));
  const before = item.id ? invoiceItems(store).get(item.id) : undefined;
  const stored = before ? shares(store).by('invoiceitemId', before.id) : [];
  // A missing payee is returned as an answer and not thrown, and at this point nothing has been
  // written.
  if (!sent.length || sent.some(({ payeeId }) => !payeeId)) return { payeeCheck: 'A charge has no payee' };
  checkSums(item, sent);
  checkNamed(call, item, [entered, ...sent], [before, ...stored]);
  checkShares(sent, stored);
  // Read from the item as it was, so that one moved from one stay to another is announced to both.
  const concerned = before ? recordsOf(store, before) : [];
  const isAsTaxed = before && keepsTaxes({ ...before, ...openChange(store, before) }, item);

  // Before the charge is stored, because this compares it with the stored one.
  const links = linksByHand(store, item);
  const { id } = before ? invoiceItems(store).update(before.id, item) : invoiceItems(store).insert(item);
  // An item that is taxed as before keeps the rates found on its stored shares. Otherwise they are
  // determined anew from the item.
  const rates = isAsTaxed ? ratesOfCharges(stored) : ratesOfItem(store, item);
  for (const { chargeId, payeeId, taxrates, ...fields } of sent) {
    // A share without a chargeId finds nothing here and is inserted below without an invoice. An
    // id that is sent does find its share, because checkShares has refused unknown ones.
    const old = stored.find((share) => share.id === chargeId);
    const taxes =
      isAsTaxed && old?.price === fields.price ? old.taxrates : taxesOf(item, fields.price, rates, taxrates);
    const share = withTaxes({ ...fields, payeeId: payeeId! }, taxes);
    if (old) updateShare(server, call, old, share);
    else shares(store).insert({ ...share, customerId: item.customerId, invoiceitemId: id, invoiceId: null });
  }
  // What is stored but was not sent counts as removed by the user. This is possible only for
  // shares that are on no invoice.
  for (const old of stored) {
    if (sent.some(({ chargeId }) => chargeId === old.id)) continue;
    if (old.invoiceId)
      throw new Refusal(409, `"${old.chargename}" is on invoice ${old.invoiceId}, so you can't remove it`);
    shares(store).remove(old.id);
  }
  // The links were found before the write, but a new item has its id only now.
  countOnlyFor(store, id, links, before);
  const records = [...concerned, ...recordsOf(store, { ...item, id })];
  announceChange(server, [...new Set(records)], { by: call.user });
  return { invoiceitemId: id };
}

/** Creates an item with a single payee. */
export function addItem(server: Server, call: Call, item: Draft<StoredItem>): SavedItem {
  // The one share carries the whole price, so the sum always matches. If the item has no payee,
  // saveItem answers with payeeCheck.
  const { invoiceitemname: chargename, price, payeeId } = item;
  return saveItem(server, call, item, [{ chargeId: null, chargename, comment: null, price, payeeId, taxrates: [] }]);
}

/** The payee of an item: one of the payees of its shares. If the stored one no longer pays, the first of them. */
export const payeeAmong = (paying: readonly { payeeId: number | null }[], { payeeId }: { payeeId: number | null }) =>
  paying.some((share) => share.payeeId === payeeId) ? payeeId : (paying[0]?.payeeId ?? null);

/** Returns a function that replaces placeholders in name and comment. They may come from a template. */
function fillerFor(server: Server, call: Call, item: Draft<StoredItem>) {
  // The assigned stay comes before the stay that is billed, and a contact is used only if no stay
  // is found. Without a record, just the customer and the user are at hand. Null stays null, and a
  // text that renders to nothing is kept as entered.
  const stay = linkableStays.find(call, item.assignedguestinstanceId ?? item.stayId);
  const record = stay ?? linkableContacts.find(call, item.contactId);
  const about = record ? aboutRecord(call.store, call, record) : { customer: call.customer, sender: call.user };
  return <T extends string | null>(text: T) => (text && (render(server, text, about, 'text').trim() || text)) as T;
}

function checkSums(item: Draft<StoredItem>, sent: SentShare[]): void {
  const problem = pricingProblem(item);
  if (problem) throw new Refusal(400, problem);
  if (sum(sent.map(({ price }) => price)) !== item.price)
    throw new Refusal(400, 'The sum of charges must match the Invoice Item amount');
  // Shares of 120 and -20 add up to 100, but are refused because one has the opposite sign. A
  // share of zero is allowed.
  if (sent.some(({ price }) => price && Math.sign(price) !== Math.sign(item.price)))
    throw new Refusal(400, 'Each charge must be a part of the price');
}

function checkShares(sent: SentShare[], stored: readonly StoredShare[]): void {
  const ids = sent.flatMap(({ chargeId }) => chargeId ?? []);
  // An id may occur once and must belong to this item. A new item has no stored shares, so it
  // can't refer to any.
  if (new Set(ids).size < ids.length || ids.some((id) => !stored.some((share) => share.id === id)))
    throw new Refusal(409, 'The charges of this item have just changed. Open the item again.');
}

/**
 * The taxes of a share. Slices of a divided item include rounding differences, so that they add up to the tax of the whole
 * item.
 */
function taxesOf(item: Draft<StoredItem>, price: number, rates: TaxRate[], sent: SentShare['taxrates']): TaxRate[] {
  const { taxrates } = updateChargeTax({ price, locationrates: rates }, item);
  // Without a threshold, the taxes that were sent are ignored and the calculated ones stand.
  if (item.taxableThreshold === null) return taxrates;
  return taxrates.map((rate) => {
    // A tax that was sent is accepted only if it is within oddCents of the calculated one. With a
    // larger difference, or if none was sent, the calculated tax is used.
    const tax = roundCurrency(sent.find(({ taxrateId }) => taxrateId === rate.taxrateId)?.tax ?? rate.tax);
    return Math.abs(minus(tax, rate.tax)) <= oddCents ? { ...rate, tax } : rate;
  });
}

function updateShare(server: Server, call: Call, old: StoredShare, changes: Partial<StoredShare>): void {
  const { store } = call;
  // A share on an invoice may keep its payee or take the debtor of the share. Any other payee is
  // refused.
  if (old.invoiceId && ![old.payeeId, debtorOf(store, old)].includes(changes.payeeId!)) refuseOtherPayee(store, old);
  const update = () => shares(store).update(old.id, changes);
  // A new name or comment leaves the totals of the invoice alone, so it is written directly, even
  // if the invoice is closed.
  if (!old.invoiceId || (changes.price === old.price && changes.tax === old.tax)) return void update();
  const { paid, total, isPaidByLess } = invoices(store).get(old.invoiceId)!;
  // A closed invoice refuses another amount unless more was paid than its total, or isPaidByLess
  // is set.
  if (isClosed(statusOfInvoice(store, old)) && paid <= total && !isPaidByLess)
    refuseBilled(store, old, "Its amount can't be changed.");
  changeInvoice(server, call, old.invoiceId, update);
}

export function deleteItem(server: Server, call: Call, item: StoredItem): void {
  const { store } = call;
  const concerned = recordsOf(store, item);
  // Each share is treated by its own invoice: without one it is simply removed, on an unbilled one
  // the invoice is changed with it, and on any other the deletion is refused.
  for (const share of shares(store).by('invoiceitemId', item.id)) {
    const remove = () => shares(store).remove(share.id);
    if (!share.invoiceId) remove();
    else if (statusOfInvoice(store, share) === InvoiceStatus.unbilled)
      changeInvoice(server, call, share.invoiceId, remove);
    else refuseBilled(store, share, "It can't be deleted.");
  }
  // Reached only if no share was refused.
  invoiceItems(store).remove(item.id);
  announceChange(server, concerned, { by: call.user });
}

/**
 * The share must be on an invoice. Callers check this first.
 */
const statusOfInvoice = (store: Store, { invoiceId }: StoredShare) =>
  statusNow(store, invoices(store).get(invoiceId!)!);

/** Refuses a payee that differs from the payee of the share's invoice, and explains how to change it. */
function refuseOtherPayee(store: Store, share: StoredShare): never {
  const status = statusOfInvoice(store, share);
  const isVoidable = mayBeVoided(status, invoices(store).get(share.invoiceId!)!.paid);
  const steps = {
    [InvoiceStatus.unbilled]: 'remove the charge from it',
    [InvoiceStatus.void]: 'reactivate the invoice and remove the charge from it',
  }[status as number];
  // Voiding comes first where it is possible. For a status without steps the message only says
  // that the payee is fixed.
  const first = isVoidable ? 'void the invoice, reactivate it and remove the charge from it' : steps;
  const way = first ? ` To bill somebody else, first ${first}.` : '';
  refuseBilled(store, share, `Its payee can't be changed.${way}`);
}

function refuseBilled(store: Store, share: StoredShare, why: string): never {
  const status = statusName(statusOfInvoice(store, share));
  throw new Refusal(409, `"${share.chargename}" is on invoice ${share.invoiceId} (${status}). ${why}`);
}
