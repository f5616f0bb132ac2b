/*
 * Builds the replies about invoices, items and shares from stored records. `sentItem` and
 * `sentInvoice` both convert their shares with `sentShare`, and the status of an invoice comes
 * from `statusFields` throughout, so a share and its invoice show the same one. Names, statuses
 * and lost days are looked up in the store at each call. Calendar days go through `atNoon` before
 * they are sent.
 */
import type { Charge, InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import {
  takesPayments,
  type Invoice,
  type InvoiceHead,
  type Paged,
} from '../../../../src/app/invoices/invoice.model.ts';
import { shownEnd } from '../../../../src/app/invoices/pricing/naming.model.ts';
import { withSums } from '../../../../src/app/invoices/pricing/taxes.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { customers } from '../../../platform/accounts.ts';
import { atNoon, dayIn, zoneOf } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { contactName, contacts, personName } from '../../records/records.service.ts';
import { lostDaysOn } from '../changed-stays/lost-days.ts';
import {
  invoices,
  itemOf,
  PaymentKind,
  payments,
  personOf,
  servedPerson,
  shares,
  statusName,
  statusNow,
  stayFor,
  type StoredInvoice,
  type StoredItem,
  type StoredShare,
} from '../invoices.service.ts';
import { memosOn } from '../memos/memos.service.ts';
import { usesWorldNet } from '../payments/gateway.ts';
import { metadata } from '../setup/metadata.ts';
import { paymentMethodName } from '../setup/payment-methods.service.ts';

// Converts stored records to the format of the console.

/** A page of the results, or the last page if there are fewer. Each row contains the position of the page. */
export function pageOf<T, Row>(found: T[], asked: number, perPage: number, row: (record: T) => Row): (Row & Paged)[] {
  // With 250 records and 100 a page, there are 3 pages: asking for page 9 gives page 3, which has
  // the last 50 rows. The outer `max` keeps the page at 1 if nothing was found. The result is then
  // an empty array, so no row carries the `totalCount` of 0.
  const page = Math.max(1, Math.min(asked, Math.ceil(found.length / perPage)));
  const place = { page, perPage, totalCount: found.length };
  return found.slice((page - 1) * perPage, page * perPage).map((record) => ({ ...row(record), ...place }));
}

/**
 * The status is worked out by `statusNow` at the time of the reply, and the name is derived from
 * the same id, so the two can't disagree.
 */
function statusFields(store: Store, invoice: StoredInvoice) {
  const invoicestatusId = statusNow(store, invoice);
  return { invoicestatusId, invoicestatusName: statusName(invoicestatusId) };
}

function sentShare(store: Store, share: StoredShare): Charge {
  const { id, invoiceitemId, invoiceId, payeeId, chargename, comment, price, tax, taxrates } = share;
  // Stays undefined for a share that isn't billed yet. The reply then has none of the fields for
  // status, invoice date, sending or payment.
  const invoice = invoiceId ? invoices(store).get(invoiceId) : undefined;
  const status = invoice && statusFields(store, invoice);
  const item = itemOf(store, share);
  // The item's name and dates are copied into the share, so that it can be shown without its item.
  // Its end is `shownEnd`, whereas `sentItem` sends the stored `enddate`.
  return {
    chargeId: id,
    invoiceitemId,
    invoiceId,
    payeeId,
    chargename,
    comment,
    price,
    tax,
    taxrates,
    invoiceitemname: item.invoiceitemname,
    startdate: atNoon(item.startdate),
    enddate: atNoon(shownEnd(item)),
    payeeName: contactName(store, payeeId),
    ...(invoice && {
      ...status,
      invoicedDate: invoice.createdDate,
      invoiceSent: invoice.sentOn,
      // A partly paid invoice doesn't count as payment of its shares.
      paidon: takesPayments(status?.invoicestatusId) ? null : invoice.paidOn,
    }),
  };
}

const isOfCancelledStay = (store: Store, item: StoredItem): boolean =>
  stayFor(store, item)?.statusFlag === StayStatus.cancelled;

/**
 * Sends an item with all its shares, whatever filter found it. The ids are taken out of `fields`
 * because they are sent under other names. `fields` must be spread first, since the converted
 * dates after it replace the stored ones.
 */
export function sentItem(store: Store, item: StoredItem): InvoiceItem {
  const { id, stayId, contactId, ...fields } = item;
  const own = shares(store).by('invoiceitemId', id);
  // `withSums` gets the finished object, because the shares have to be in `charges` before
  // anything can be added up from them.
  return withSums(
    {
      ...fields,
      invoiceitemId: id,
      customerguestinstanceId: stayId,
      guestMasterId: contactId,
      name: contactName(store, personOf(store, item)),
      startdate: atNoon(item.startdate),
      enddate: atNoon(item.enddate),
      invoicestartdate: atNoon(item.invoicestartdate),
      invoiceenddate: atNoon(item.invoiceenddate),
      ...(isOfCancelledStay(store, item) && { isCancelled: true }),
      charges: own.map((share) => sentShare(store, share)),
    },
    metadata.taxRateTypes,
  );
}

/**
 * The fields that an invoice has both in short form and in full. `sentInvoice` starts from them,
 * so a field added here is also sent with the whole invoice.
 */
export function invoiceHead(store: Store, invoice: StoredInvoice): InvoiceHead {
  // The payee must exist: there is no fallback, and reading its id below would throw.
  const payee = contacts(store).get(invoice.payeeId)!;
  const lostDays = lostDaysOn(store, invoice.id);
  // `Number` makes 0 of the text "0", which would count as true by itself, and NaN of a missing
  // value. Both give 0 for `stripeACH`. `lostDays` is left out entirely if there are none.
  return {
    invoiceId: invoice.id,
    payeeId: payee.id,
    name: personName(payee),
    createdDate: invoice.createdDate,
    duedate: atNoon(invoice.duedate),
    ...statusFields(store, invoice),
    autopayment: payee.cctype ? 1 : 0,
    stripeACH: Number(payee.stripeBankAccount) ? 1 : 0,
    ...(lostDays && { lostDays }),
  };
}

export function sentInvoice(store: Store, invoice: StoredInvoice): Invoice {
  const { cctype, ccdigits, ccexp } = contacts(store).get(invoice.payeeId)!;
  const { autochargeCC, manualSendOnly, sentMessages, qb_invoiceId = 0, qb_docNumber, syncInfo } = invoice;
  const { stripeinvoiceId, stripeUrl, wn_orderId, wn_status } = invoice;
  const isPaidBesideWorldNet = invoice.paid > 0 && usesWorldNet(customers(store).get(invoice.customerId)!);
  // A stored reference is sent as it is. `N/A` is sent if something is paid, the customer uses
  // WorldNet and no reference is stored. An unpaid invoice without a reference gets undefined.
  const wn_uniqueREF = invoice.wn_uniqueREF ?? (isPaidBesideWorldNet ? 'N/A' : undefined);
  const zone = zoneOf(store, invoice.customerId);
  // Each charge carries two names here: `payeeName` from `sentShare` is who pays, and the added
  // `name` is the person served, who can be somebody else.
  return {
    ...invoiceHead(store, invoice),
    cctype,
    ccdigits,
    ccexp,
    autochargeCC,
    manualSendOnly,
    sentMessages,
    qb_invoiceId,
    qb_docNumber,
    syncInfo,
    stripeinvoiceId,
    stripeUrl,
    wn_uniqueREF,
    wn_orderId,
    wn_status,
    charges: shares(store)
      .by('invoiceId', invoice.id)
      .map((share) => ({
        ...sentShare(store, share),
        name: contactName(store, servedPerson(store, itemOf(store, share))),
      })),
    cmdetails: memosOn(store, invoice.id),
    payments: payments(store)
      .by('invoiceId', invoice.id)
      .map(({ id, ...payment }) => ({
        ...payment,
        invoicepaymentId: id,
        // The console shows the UTC date. Noon avoids that a payment in the evening appears on the next day.
        paymentdate: atNoon(dayIn(zone, payment.paymentdate))!,
        invoicedatetypename: payment.invoicedatetypeId === PaymentKind.refund ? 'Refund' : 'Payment',
        paymentmethodname: paymentMethodName(store, payment.paymentmethodId),
      })),
  };
}
