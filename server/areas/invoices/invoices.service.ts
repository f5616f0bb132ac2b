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
import { hangsOn, inField } from '../../platform/dependents.ts';
import { field } from '../../platform/fields.ts';
import { Owned, type Asker, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { contacts, isStay, stays, type Contact, type Stay } from '../records/records.service.ts';
import type { Period } from './schedules/periods.service.ts';
import { bookedIn } from './setup/setup.service.ts';

/** It belongs to a stay, to a contact or to neither. Its dates are "YYYY-MM-DD". */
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
  /** Of one that a schedule made: the id of its link, the day for which it did so, and the end of that day's period. */
  linkId?: number;
  period?: Period;
  comment: string | null;
  createdDate: string;
}

/** What the ledger lists. */
export interface Posted {
  /** "YYYY-MM-DD" */
  postDate?: string;
}

export interface StoredCharge extends OwnedRecord, Posted {
  invoiceitemId: number;
  /** This one field is all that puts a charge on an invoice, so it can't be on two. */
  invoiceId: number | null;
  /** When it came onto an invoice that was there before. */
  addedOn?: string | undefined;
  payeeId: number;
  chargename: string;
  comment: string | null;
  price: number;
  tax: number;
  /** As they were when it was taxed. */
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
  /** What follows is made of its charges and payments: `settle` alone writes it. */
  price: number;
  tax: number;
  total: number;
  paid: number;
  /** When the last payment came; it stays when that is refunded. */
  paidOn: string | null;
  /** Its charges have become less than what was paid already, maybe by a slip: so they can still be put right. */
  isPaidByLess?: boolean;
}

export interface StoredPayment
  extends OwnedRecord, Posted, Omit<InvoicePayment, 'invoicepaymentId' | 'paymentmethodname' | 'invoicedatetypename'> {
  invoiceId: number;
}

export const invoiceItems = (store: Store) => store.collection<StoredItem>('invoiceItems');
hangsOn('stay', invoiceItems, inField('stayId'), { refuse: 'This stay has charges' });
hangsOn('contact', invoiceItems, inField('contactId'), { refuse: 'This contact has charges' });
hangsOn('stay', invoiceItems, inField('assignedguestinstanceId'), 'let go');
hangsOn('contact', invoiceItems, inField('payeeId'), 'let go');
bookedIn(invoiceItems);

export const charges = (store: Store) => store.collection<StoredCharge>('charges');
hangsOn('contact', charges, inField('payeeId'), { refuse: 'This contact is the payee of charges' });

export const invoices = (store: Store) => store.collection<StoredInvoice>('invoices');
hangsOn('contact', invoices, inField('payeeId'), { refuse: 'This contact has invoices' });

/** A refund is a payment below 0. */
export const payments = (store: Store) => store.collection<StoredPayment>('invoicePayments');
/** What a credit memo has paid brings nothing into the house. */
export const isMoney = ({ paymentmethodId }: StoredPayment): boolean => paymentmethodId !== PaymentMethod.creditMemo;
export const PaymentKind = { payment: 3, refund: 4 } as const;

/** The stay that an item is for: the one that it was entered on, or else the one that it is assigned to. */
export const stayIdOf = (item: Pick<StoredItem, 'stayId' | 'assignedguestinstanceId'>): number | null =>
  item.stayId ?? item.assignedguestinstanceId;

/** The stay that has an item's rent or service, on whichever record that is entered. */
export const servedStay = (item: Pick<StoredItem, 'stayId' | 'assignedguestinstanceId'>): number | null =>
  item.assignedguestinstanceId ?? item.stayId;

export const stayFor = (store: Store, item: Parameters<typeof servedStay>[0]): Stay | undefined =>
  stays(store).get(servedStay(item) ?? 0);

/** Whom an item is for: the guest of its stay, its contact, or else who pays it. */
export const personOf = (store: Store, item: StoredItem): number | null =>
  stays(store).get(stayIdOf(item) ?? 0)?.contactId ?? item.contactId ?? item.payeeId;

/** Whose rent or service an item is, whoever's record pays for it. */
export const servedPerson = (store: Store, item: StoredItem): number | null =>
  stays(store).get(item.assignedguestinstanceId ?? 0)?.contactId ?? personOf(store, item);

/** Who is limited to a company reaches the items of its people, and the invoices that they pay. */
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
export const ownCharges = new Owned('charge', charges, {
  reach: (asker) => ofOwnCompany(asker, (charge) => personOf(asker.store, itemOf(asker.store, charge))),
});

export const itemOf = (store: Store, charge: StoredCharge): StoredItem =>
  invoiceItems(store).get(charge.invoiceitemId)!;

/** Whether an invoice holds an item, or a part of it. Then it is final. */
export const isInvoiced = (store: Store, { id }: Pick<StoredItem, 'id'>): boolean =>
  charges(store)
    .by('invoiceitemId', id)
    .some(({ invoiceId }) => invoiceId);

/** When a charge was billed: what is added to an old invoice belongs to the month in which that happens. */
export const billedAt = (charge: StoredCharge, invoice: StoredInvoice): string => charge.addedOn ?? invoice.createdDate;

/** Each item is one stay's at most: so they can be added up. */
export const itemsOfStay = (store: Store, stayId: number): StoredItem[] => [
  ...invoiceItems(store).by('stayId', stayId),
  ...invoiceItems(store)
    .by('assignedguestinstanceId', stayId)
    .filter((item) => !item.stayId),
];

/**
 * What the page of a stay or a contact lists: its own items, also those that another stay has assigned to it, and those
 * without a record that the contact pays.
 */
export function itemsOn(store: Store, { stayId, contactId }: Pick<StoredItem, 'stayId' | 'contactId'>): StoredItem[] {
  const items = invoiceItems(store);
  const found = stayId
    ? [...items.by('stayId', stayId), ...items.by('assignedguestinstanceId', stayId)]
    : [
        ...items.by('contactId', contactId),
        ...charges(store)
          .by('payeeId', contactId!)
          .map((charge) => itemOf(store, charge))
          .filter((item) => !item.stayId && !item.contactId),
      ];
  return [...new Set(found)].sort((one, other) => one.id - other.id);
}

/** The items whose rent or service this stay has. */
export const itemsFor = (store: Store, stayId: number): StoredItem[] =>
  itemsOn(store, { stayId, contactId: null }).filter((item) => servedStay(item) === stayId);

/** The charges of all these items. */
export const chargesOn = (store: Store, record: Parameters<typeof itemsOn>[1]): StoredCharge[] =>
  itemsOn(store, record).flatMap((item) => charges(store).by('invoiceitemId', item.id));

/** An amount as a field of a request. */
export const amountField = () =>
  field
    .number(-999_999_999, 999_999_999)
    .must('an amount in whole cents', (amount) => roundCurrency(amount) === amount);

/** A base price, a rate or a quantity. */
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

/** The status is stored nowhere: it follows from what has happened to the invoice, and from the day. */
export function statusOf(invoice: StoredInvoice, today: string): InvoiceStatus {
  if (invoice.isVoid) return InvoiceStatus.void;
  const hasPayment = invoice.paid > 0;
  if (hasPayment && invoice.paid >= invoice.total) return InvoiceStatus.paid;
  if (!hasPayment && invoice.paidOn) return InvoiceStatus.refunded;
  if (!hasPayment && !invoice.sentOn) return InvoiceStatus.unbilled;
  if (invoice.duedate < today) return InvoiceStatus.pastDue;
  return hasPayment ? InvoiceStatus.partiallyPaid : InvoiceStatus.sent;
}

/** For one invoice; a list asks for the day once. */
export const statusNow = (store: Store, invoice: StoredInvoice): InvoiceStatus =>
  statusOf(invoice, todayOf(store, invoice.customerId));

export const remainingNow = (store: Store, invoice: StoredInvoice): number =>
  remainingOf(invoice.total, invoice.paid, statusNow(store, invoice));

/** Call it after every change of an invoice's charges or payments. It also brings the copies of the other systems in step. */
export function settle(store: Store, invoiceId: number): StoredInvoice {
  const before = invoices(store).get(invoiceId)!;
  const booked = payments(store).by('invoiceId', invoiceId);
  const { sub, tax, full, paid } = invoiceTotals({
    charges: charges(store).by('invoiceId', invoiceId),
    payments: booked,
  });
  const paidOn = booked.findLast(({ paymentamount }) => paymentamount > 0)?.paymentdate ?? null;
  const wasOpen = before.paid < before.total || before.isPaidByLess;
  const isPaidByLess = paid > 0 && paid >= full && paid === before.paid && wasOpen;
  const invoice = invoices(store).update(invoiceId, { price: sub, tax, total: full, paid, paidOn, isPaidByLess });
  return full === before.total ? invoice : sync(store, invoice);
}

/** Stands in for the accounting system and the card gateway: each keeps a copy with the invoice's total. */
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

/** Where the card gateway would show an invoice that was sent through it. */
export const gatewayPage = (invoiceId: number): string => `https://gateway.example/invoices/in_local_${invoiceId}`;

/** Who owes a charge: once it is billed, the payee of its invoice. */
export const debtorOf = (store: Store, { invoiceId, payeeId }: StoredCharge): number =>
  invoices(store).get(invoiceId ?? 0)?.payeeId ?? payeeId;

/** Whether the guest has an invoice with charges of the stay that is not paid in full. What a company pays is not theirs. */
export const hasBalanceDue = (store: Store, { id, contactId }: Stay): boolean =>
  chargesOn(store, { stayId: id, contactId: null }).some(({ invoiceId }) => {
    const invoice = invoices(store).get(invoiceId ?? 0);
    return invoice?.payeeId === contactId && takesPayments(statusNow(store, invoice));
  });

/** The stay that an invoice bills, where that is one alone. */
export function billedStay(store: Store, invoiceId: number): Stay | undefined {
  const billed = charges(store)
    .by('invoiceId', invoiceId)
    .flatMap((charge) => stayIdOf(itemOf(store, charge)) ?? []);
  const [stayId, ...others] = new Set(billed);
  return others.length ? undefined : stays(store).get(stayId ?? 0);
}

/** Those that bill a stay, or that a contact has to pay, while something remains on them. */
export function unpaidInvoices(store: Store, record: Stay | Contact): StoredInvoice[] {
  const billed = isStay(record)
    ? chargesOn(store, { stayId: record.id, contactId: null }).map(({ invoiceId }) =>
        invoices(store).get(invoiceId ?? 0),
      )
    : invoices(store).by('payeeId', record.id);
  return [...new Set(billed)].filter(
    (invoice) => invoice !== undefined && takesPayments(statusNow(store, invoice)) && invoice.total > 0,
  ) as StoredInvoice[];
}
