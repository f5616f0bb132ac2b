import { InvoiceStatus, isClosed, mayBeVoided, type BulkInvoice } from '../../../../src/app/invoices/invoice.model.ts';
import { invoiceTotals } from '../../../../src/app/invoices/pricing/totals.model.ts';
import { dayPlus, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { daysToPay } from '../../companies/companies.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { contactName, contacts, linkableContacts, personName, type Stay } from '../../records/records.service.ts';
import { tellNotInvoiced } from '../changed-stays/charge-updates.service.ts';
import { changeInvoice, refusedAs } from '../changes.ts';
import { openChange } from '../charges/after-change.ts';
import {
  chargedStay,
  invoices,
  itemOf,
  servedPerson,
  shares,
  statusNow,
  type StoredInvoice,
  type StoredShare,
} from '../invoices.service.ts';
import { paymentTermOf } from '../pricing/terms.service.ts';

// No locking is needed: a handler is one transaction and runs alone, so a share can't be billed by somebody else in between.

type Terms = Pick<StoredInvoice, 'payeeId' | 'autochargeCC' | 'manualSendOnly'> & { duedate: string | null };

export function createInvoice(server: Server, call: Call, terms: Terms, taken: StoredShare[]): StoredInvoice {
  const { store, customer } = call;
  const invoice = invoices(store).insert({
    ...blankInvoice,
    ...terms,
    customerId: customer.id,
    createdDate: new Date().toISOString(),
    duedate: terms.duedate ?? dueDay(store, terms.payeeId, taken),
  });
  return checkedTotal(changeInvoice(server, call, invoice.id, () => putOnInvoice(store, invoice, taken), true));
}

export const blankInvoice = {
  sentMessages: [],
  sentOn: null,
  isVoid: false,
  price: 0,
  tax: 0,
  total: 0,
  paid: 0,
  paidOn: null,
} satisfies Partial<StoredInvoice>;

export function checkedTotal(invoice: StoredInvoice): StoredInvoice {
  if (invoice.total <= 0) throw new Refusal(400, 'Invoice Amount should be greater then 0');
  return invoice;
}

/** The id of the payment term "Net 15". */
const usualTerm = 2;

/** Finds the stay whose payment settings count for a share. */
export type SettingsOf = (store: Store, share: StoredShare) => Stay | undefined;

function dueDay(store: Store, payeeId: number, taken: StoredShare[], settingsOf: SettingsOf = chargedStay): string {
  const items = taken.map((share) => ({ ...itemOf(store, share), stayId: settingsOf(store, share)?.id ?? null }));
  const term = paymentTermOf(store, payeeId, items) ?? usualTerm;
  return dayPlus(todayOf(store, contacts(store).get(payeeId)!.customerId), { days: daysToPay(term) });
}

/**
 * Puts shares on an invoice. Shares that are on it already stay. If one is on another invoice, the whole request is refused.
 */
export function putOnInvoice(store: Store, invoice: StoredInvoice, taken: StoredShare[], addedOn?: string): void {
  const status = statusNow(store, invoice);
  for (const { id, invoiceId, chargename, price } of taken) {
    if (invoiceId === invoice.id) continue;
    if (invoiceId) throw new Refusal(409, `"${chargename}" is on invoice ${invoiceId} already`);
    const isCredit = status === InvoiceStatus.paid && price < 0;
    if (isClosed(status) && !isCredit) throw refusedAs(status, "It doesn't take any more charges.");
    shares(store).update(id, { invoiceId: invoice.id, addedOn });
  }
}

export function checkVoidable(store: Store, invoice: StoredInvoice): void {
  const status = statusNow(store, invoice);
  if (!mayBeVoided(status, invoice.paid))
    throw refusedAs(
      status,
      invoice.paid > 0 ? "It can't be voided, because something has been paid on it." : "It can't be voided.",
    );
}

/** Whether "Don't Send Automatically" is on for a room of the payee, who may have several in a group. */
export const isHeldByPayee = (store: Store, payeeId: number, taken: readonly StoredShare[]): boolean =>
  taken.some((share) => {
    const stay = chargedStay(store, share);
    return stay?.contactId === payeeId && Boolean(stay.manualSendOnly);
  });

/**
 * Creates one invoice per payee. Leaves out shares that have been invoiced meanwhile, shares whose price isn't confirmed, and
 * payees who would get money back.
 */
export function invoiceInBulk(
  server: Server,
  call: Call,
  chosen: StoredShare[],
  settingsOf: SettingsOf = chargedStay,
): BulkInvoice[] {
  const { store } = call;
  const unbilled = [...new Set(chosen)].filter(({ invoiceId }) => !invoiceId);
  const isOpen = (share: StoredShare) => Boolean(openChange(store, itemOf(store, share)).outdatedBy);
  const { open = [], due = [] } = Object.groupBy(unbilled, (share) => (isOpen(share) ? 'open' : 'due'));
  // If the server bills automatically, no user reads the result, so the journey gets an entry.
  if (!call.user.id)
    tellNotInvoiced(
      server,
      open.map((share) => itemOf(store, share)),
    );
  const payees = [...Map.groupBy(due, ({ payeeId }) => payeeId)].map(([payeeId, taken]) => {
    return { payeeId, taken, name: personName(linkableContacts.get(call, payeeId)) };
  });
  const { owing = [], credited = [] } = Object.groupBy(payees, ({ taken }) =>
    invoiceTotals({ charges: taken }).full > 0 ? 'owing' : 'credited',
  );
  const names = credited.map(({ name }) => name).join(', ');
  const noDebt = `These payees got no invoice, as their charges don't add up to more than 0: ${names}`;
  if (credited.length && !owing.length) throw new Refusal(400, noDebt);
  const guests = new Set(open.map((share) => contactName(store, servedPerson(store, itemOf(store, share)))));
  const openPrice = `These guests got no invoice for some charges, because the price isn't confirmed: ${[...guests].join(', ')}. Open "Payments" on the guest's page to confirm it.`;
  const leftOut = [...(open.length ? [openPrice] : []), ...(credited.length ? [noDebt] : [])];
  tellWarnings(server, call, 'invoices', undefined, 'payments', leftOut);

  return owing.map(({ payeeId, taken, name }) => {
    const billed = taken.map((share) => settingsOf(store, share));
    const terms: Terms = {
      payeeId,
      duedate: dueDay(store, payeeId, taken, settingsOf),
      // If the stays have different settings, nothing is charged or sent automatically.
      autochargeCC: billed.every((stay) => stay?.autochargeCC) ? 1 : 0,
      manualSendOnly: billed.some((stay) => stay?.manualSendOnly) || isHeldByPayee(store, payeeId, taken) ? 1 : 0,
    };
    const { id, total, createdDate } = createInvoice(server, call, terms, taken);
    return { invoiceId: id, name, total, createdDate, chargeIds: taken.map((share) => share.id) };
  });
}
