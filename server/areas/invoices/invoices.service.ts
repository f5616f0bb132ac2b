import { isOn } from '../../../src/app/core/stored-values.model.ts';
import type { TaxRate } from '../../../src/app/invoices/invoice-item.model.ts';
import {
  InvoiceStatus,
  PaymentMethod,
  takesPayments,
  type AccountingSyncInfo,
  type InvoicePayment,
  type InvoiceStatusEntry,
  type SentInvoiceMessage,
} from '../../../src/app/invoices/invoice.model.ts';
import { invoiceTotals, remainingOf } from '../../../src/app/invoices/pricing/totals.model.ts';
import { round, roundCurrency } from '../../../src/app/shared/money/money.model.ts';
import { customers } from '../../platform/accounts.ts';
import { todayOf } from '../../platform/days.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { field } from '../../platform/fields.ts';
import { Owned, type Asker, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { contacts, isStay, stays, type Contact, type Stay } from '../records/records.service.ts';
import type { Period, Span } from './schedules/periods.service.ts';

/** An invoice item of a stay, a contact, or neither. Dates are "YYYY-MM-DD". */
export interface StoredItem extends OwnedRecord {
  stayId: number | null;
  contactId: number | null;
  assignedguestinstanceId: number | null;
  payeeId: number | null;
  invoiceitemname: string;
  ratetypeId: number;
  pricetypeId: number;
  baseprice: number;
  quantity: number | null;
  price: number;
  startdate: string;
  enddate: string;
  invoicestartdate: string | null;
  invoiceenddate: string | null;
  taxable: boolean;
  taxratetypeIds: number[];
  taxableThreshold: number | null;
  financiallist: number[];
  invoiceitemtemplateId: number | null;
  invoiceitemscheduleId: number | null;
  /** Set if a schedule created the item: the id of the link, and the period for which the item was created. */
  linkId?: number;
  period?: Period;
  /** The days for which the payee has got the price back, because the stay has lost them. The item doesn't stand for them. */
  credited?: readonly Span[];
  comment: string | null;
  createdDate: string;
}

/** The field that all records in the ledger share. */
export interface Posted {
  /** "YYYY-MM-DD" */
  postDate?: string;
}

/** What one payee owes of an item. The console calls it a charge, as requests do. */
export interface StoredShare extends OwnedRecord, Posted {
  invoiceitemId: number;
  /** A share belongs to the invoice in this field, so it can't be on two invoices. */
  invoiceId: number | null;
  /** Set if the share was added to an existing invoice: the time when that happened. */
  addedOn?: string | undefined;
  payeeId: number;
  chargename: string;
  comment: string | null;
  price: number;
  tax: number;
  /** The tax rates at the time when the share was taxed. */
  taxrates: TaxRate[];
}

export interface StoredInvoice extends OwnedRecord, AccountingSyncInfo {
  payeeId: number;
  createdDate: string;
  /** "YYYY-MM-DD" */
  duedate: string;
  autochargeCC: 0 | 1;
  manualSendOnly: 0 | 1;
  sentMessages: SentInvoiceMessage[];
  sentOn: string | null;
  isVoid: boolean;
  /** The following fields are calculated from shares and payments. Only `settle` may write them. */
  price: number;
  tax: number;
  total: number;
  paid: number;
  /** The time of the last payment. It stays after a refund. */
  paidOn: string | null;
  /** True if the total was reduced to the paid amount or less, maybe by mistake. Then the charges can still be corrected. */
  isPaidByLess?: boolean;
}

export interface StoredPayment
  extends OwnedRecord, Posted, Omit<InvoicePayment, 'invoicepaymentId' | 'paymentmethodname' | 'invoicedatetypename'> {
  invoiceId: number;
}

export const invoiceItems = (store: Store) => store.collection<StoredItem>('invoiceItems');
foreignKey('stay', invoiceItems, inField('stayId'), { refuse: 'This stay has charges' });
foreignKey('contact', invoiceItems, inField('contactId'), { refuse: 'This contact has charges' });
foreignKey('stay', invoiceItems, inField('assignedguestinstanceId'), 'set null');
foreignKey('contact', invoiceItems, inField('payeeId'), 'set null');

export const shares = (store: Store) => store.collection<StoredShare>('shares');
foreignKey('contact', shares, inField('payeeId'), { refuse: 'This contact is the payee of charges' });

export const invoices = (store: Store) => store.collection<StoredInvoice>('invoices');
foreignKey('contact', invoices, inField('payeeId'), { refuse: 'This contact has invoices' });

/** Payments and refunds. A refund has a negative amount. */
export const payments = (store: Store) => store.collection<StoredPayment>('invoicePayments');
/** Whether a payment brings in money. A payment by credit memo doesn't. */
export const isMoney = ({ paymentmethodId }: StoredPayment): boolean => paymentmethodId !== PaymentMethod.creditMemo;
export const PaymentKind = { payment: 3, refund: 4 } as const;

/** The stay to which an item belongs: the one on which it was entered, or else the assigned one. */
export const stayIdOf = (item: Pick<StoredItem, 'stayId' | 'assignedguestinstanceId'>): number | null =>
  item.stayId ?? item.assignedguestinstanceId;

/** The stay that receives the item's service, e.g. the room, whichever record pays. */
export const servedStay = (item: Pick<StoredItem, 'stayId' | 'assignedguestinstanceId'>): number | null =>
  item.assignedguestinstanceId ?? item.stayId;

export const stayFor = (store: Store, item: Parameters<typeof servedStay>[0]): Stay | undefined =>
  stays(store).get(servedStay(item) ?? 0);

/** Whom an item is for: the guest of its stay, its contact, or else who pays it. */
export const personOf = (store: Store, item: StoredItem): number | null =>
  stays(store).get(stayIdOf(item) ?? 0)?.contactId ?? item.contactId ?? item.payeeId;

/** The guest who receives the item's service, whichever record pays. */
export const servedPerson = (store: Store, item: StoredItem): number | null =>
  stays(store).get(item.assignedguestinstanceId ?? 0)?.contactId ?? personOf(store, item);

/** For users who are limited to a company: they can access the items of its guests, and the invoices that these pay. */
export function ofOwnCompany<T>(asker: Asker, person: (record: T) => number | null): (record: T) => boolean {
  const limit = companyLimit(asker);
  return (record) => !limit || contacts(asker.store).get(person(record) ?? 0)?.companyId === limit;
}

export const ownInvoices = new Owned('invoice', invoices, {
  reach: (asker) => ofOwnCompany(asker, ({ payeeId }) => payeeId),
});
export const ownItems = new Owned('invoice item', invoiceItems, {
  reach: (asker) => ofOwnCompany(asker, (item) => personOf(asker.store, item)),
});
export const ownShares = new Owned('charge', shares, {
  reach: (asker) => ofOwnCompany(asker, (share) => personOf(asker.store, itemOf(asker.store, share))),
});

export const itemOf = (store: Store, share: StoredShare): StoredItem => invoiceItems(store).get(share.invoiceitemId)!;

/** Whether an invoice holds an item, or a part of it. Then it is final. */
export const isInvoiced = (store: Store, { id }: Pick<StoredItem, 'id'>): boolean =>
  shares(store)
    .by('invoiceitemId', id)
    .some(({ invoiceId }) => invoiceId);

/** Whether somebody owes an item, or a part of it. Nobody owes what is on a void invoice. */
export const isOwed = (store: Store, { id }: StoredItem): boolean =>
  shares(store)
    .by('invoiceitemId', id)
    .some(({ invoiceId }) => !invoices(store).get(invoiceId ?? 0)?.isVoid);

/** When a share was billed: what is added to an old invoice belongs to the month in which that happens. */
export const billedAt = (share: StoredShare, invoice: StoredInvoice): string => share.addedOn ?? invoice.createdDate;

/** The items of a stay. No item belongs to two stays, so totals of several stays can be added. */
export const itemsOfStay = (store: Store, stayId: number): StoredItem[] => [
  ...invoiceItems(store).by('stayId', stayId),
  ...invoiceItems(store)
    .by('assignedguestinstanceId', stayId)
    .filter((item) => !item.stayId),
];

/**
 * The items on the page of a stay or contact: its own items, those that another stay pays for it, and those without a record
 * that the contact pays.
 */
export function itemsOn(store: Store, { stayId, contactId }: Pick<StoredItem, 'stayId' | 'contactId'>): StoredItem[] {
  const items = invoiceItems(store);
  const found = stayId
    ? [...items.by('stayId', stayId), ...items.by('assignedguestinstanceId', stayId)]
    : [
        ...items.by('contactId', contactId),
        ...shares(store)
          .by('payeeId', contactId!)
          .map((share) => itemOf(store, share))
          .filter((item) => !item.stayId && !item.contactId),
      ];
  return [...new Set(found)].sort((a, b) => a.id - b.id);
}

/** The items whose service this stay receives. */
export const itemsFor = (store: Store, stayId: number): StoredItem[] =>
  itemsOn(store, { stayId, contactId: null }).filter((item) => servedStay(item) === stayId);

/** The shares of the items on a record's page. */
export const sharesOn = (store: Store, record: Parameters<typeof itemsOn>[1]): StoredShare[] =>
  itemsOn(store, record).flatMap((item) => shares(store).by('invoiceitemId', item.id));

/** A request field for an amount of money. */
export const amountField = () =>
  field
    .number(-999_999_999, 999_999_999)
    .must('an amount in whole cents', (amount) => roundCurrency(amount) === amount);

/** A request field for a base price, a rate or a quantity. */
export const figureField = (most = 999_999_999) =>
  field.number(-most, most).must('a number with four decimals at most', (value) => round(value) === value);

export const invoiceStatuses: InvoiceStatusEntry[] = Object.entries({
  Unbilled: InvoiceStatus.unbilled,
  Sent: InvoiceStatus.sent,
  Paid: InvoiceStatus.paid,
  'Past Due': InvoiceStatus.pastDue,
  'Partially Paid': InvoiceStatus.partiallyPaid,
  Void: InvoiceStatus.void,
  Refunded: InvoiceStatus.refunded,
}).map(([invoicestatusName, invoicestatusId]) => ({ invoicestatusId, invoicestatusName }));

export const statusName = (status: number): string =>
  invoiceStatuses.find(({ invoicestatusId }) => invoicestatusId === status)!.invoicestatusName;

/**
 * Calculates the status of an invoice. It isn't stored, because it depends on the invoice's shares and payments, and on the
 * day.
 */
export function statusOf(invoice: StoredInvoice, today: string): InvoiceStatus {
  if (invoice.isVoid) return InvoiceStatus.void;
  const hasPayment = invoice.paid > 0;
  if (hasPayment && invoice.paid >= invoice.total) return InvoiceStatus.paid;
  if (!hasPayment && invoice.paidOn) return InvoiceStatus.refunded;
  if (!hasPayment && !invoice.sentOn) return InvoiceStatus.unbilled;
  if (invoice.duedate < today) return InvoiceStatus.pastDue;
  return hasPayment ? InvoiceStatus.partiallyPaid : InvoiceStatus.sent;
}

/** The status today. For lists, use `statusOf` and get the day only once. */
export const statusNow = (store: Store, invoice: StoredInvoice): InvoiceStatus =>
  statusOf(invoice, todayOf(store, invoice.customerId));

export const remainingNow = (store: Store, invoice: StoredInvoice): number =>
  remainingOf(invoice.total, invoice.paid, statusNow(store, invoice));

/**
 * Calculates the fields of an invoice that depend on its shares and payments, and updates the copies in other systems. `changeInvoice`
 * does this after each change.
 */
export function settle(store: Store, invoiceId: number): StoredInvoice {
  const before = invoices(store).get(invoiceId)!;
  const booked = payments(store).by('invoiceId', invoiceId);
  const { sub, tax, full, paid } = invoiceTotals({
    charges: shares(store).by('invoiceId', invoiceId),
    payments: booked,
  });
  const paidOn = booked.findLast(({ paymentamount }) => paymentamount > 0)?.paymentdate ?? null;
  const wasOpen = before.paid < before.total || before.isPaidByLess;
  const isPaidByLess = paid > 0 && paid >= full && paid === before.paid && wasOpen;
  const invoice = invoices(store).update(invoiceId, { price: sub, tax, total: full, paid, paidOn, isPaidByLess });
  return full === before.total ? invoice : sync(store, invoice);
}

/** Simulates the accounting system and the card gateway. Each has a copy of the invoice with its total. */
export function sync(store: Store, { id, customerId, total, syncInfo }: StoredInvoice): StoredInvoice {
  const { config } = customers(store).get(customerId)!;
  const copy = { totalAmt: total, syncedOn: new Date().toISOString() };
  const [hasBooks, hasGateway] = [isOn(config['QB_ACCESS']), isOn(config['STRIPE_ENABLED'])];
  return invoices(store).update(id, {
    ...(hasBooks && { qb_invoiceId: 7000 + id, qb_docNumber: `INV-${id}` }),
    ...(hasGateway && { stripeinvoiceId: `in_local_${id}` }),
    syncInfo: { ...syncInfo, ...(hasBooks && { sId2: copy }), ...(hasGateway && { sId3: copy }) },
  });
}

/** The address of an invoice at the simulated card gateway. */
export const gatewayPage = (invoiceId: number): string => `https://gateway.example/invoices/in_local_${invoiceId}`;

/** Who must pay a share: the payee of its invoice, or before it is billed, its own payee. */
export const debtorOf = (store: Store, { invoiceId, payeeId }: StoredShare): number =>
  invoices(store).get(invoiceId ?? 0)?.payeeId ?? payeeId;

/** Whether the guest has an unpaid invoice for the stay. Invoices that a company pays don't count. */
export const hasBalanceDue = (store: Store, { id, contactId }: Stay): boolean =>
  sharesOn(store, { stayId: id, contactId: null }).some(({ invoiceId }) => {
    const invoice = invoices(store).get(invoiceId ?? 0);
    return invoice?.payeeId === contactId && takesPayments(statusNow(store, invoice));
  });

/** The main stay of the group that a share is for, if its guest pays the share. */
export function mainStayPaying(store: Store, share: StoredShare): Stay | undefined {
  const main = stays(store).get(stayFor(store, itemOf(store, share))?.masterId ?? 0);
  return main?.contactId === debtorOf(store, share) ? main : undefined;
}

/** The stay on whose page a share was charged. */
export const chargedStay = (store: Store, share: StoredShare): Stay | undefined =>
  stays(store).get(stayIdOf(itemOf(store, share)) ?? 0);

/** The stay whose payment settings count for the invoice of a share: that of the main guest who pays it, or else its own. */
export const payingStay = (store: Store, share: StoredShare): Stay | undefined =>
  mainStayPaying(store, share) ?? chargedStay(store, share);

/**
 * The stay that an invoice is about. If the main guest of a group pays it, this is the main stay. Undefined if it is for several
 * stays, for example because a company pays for them.
 */
export function billedStay(store: Store, invoiceId: number): Stay | undefined {
  const billed = shares(store).by('invoiceId', invoiceId);
  const [stay, ...others] = new Set(billed.flatMap((share) => chargedStay(store, share) ?? []));
  // The main guest may have a second room in the group, and get an invoice for this room only.
  if (!others.length && stay?.contactId === invoices(store).get(invoiceId)!.payeeId) return stay;
  const [paying, ...more] = new Set(billed.flatMap((share) => payingStay(store, share) ?? []));
  return more.length ? undefined : paying;
}

/** The unpaid invoices for a stay, or those that a contact has to pay. */
export function unpaidInvoices(store: Store, record: Stay | Contact): StoredInvoice[] {
  const billed = isStay(record)
    ? sharesOn(store, { stayId: record.id, contactId: null }).map(({ invoiceId }) =>
        invoices(store).get(invoiceId ?? 0),
      )
    : invoices(store).by('payeeId', record.id);
  return [...new Set(billed)].filter(
    (invoice) => invoice !== undefined && takesPayments(statusNow(store, invoice)) && invoice.total > 0,
  ) as StoredInvoice[];
}
