/*
 * Answers a request for a filtered, paged list of invoice items. The filters for billing, payee
 * and payment status concern shares, so `listItems` first walks the customer's shares and collects
 * the ids of the items that fit, then tests the items themselves for period, guest and service.
 * The payment state of a share comes from its invoice. Only the rows of the requested page are
 * converted for sending.
 */
import { type ChargeFilter, paymentStates, type InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { isWrittenOff } from '../../../../src/app/invoices/invoice.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../../platform/fields.ts';
import { passes, type TestsOf } from '../../../platform/lists.ts';
import type { Store } from '../../../platform/store.ts';
import { openChange } from '../charges/after-change.ts';
import { invoices, ownItems, shares, statusNow, type StoredItem, type StoredShare } from '../invoices.service.ts';
import { isForService } from '../setup/service-items.service.ts';
import { pageOf, sentItem } from './replies.ts';

const itemsAPage = 100;

export const chargeFilter = {
  onlyUnbilled: field.flag(),
  payeeId: field.id().optional(),
  status: field.oneOf(paymentStates).optional(),
  startDate: field.day().optional(),
  endDate: field.day().optional(),
  guestId: field.id().optional(),
  serviceItemId: field.id().optional(),
  page: field.wholeNumber(1).or(1),
} satisfies FieldsOf<ChargeFilter>;

/** The items that overlap the period and have at least one matching share, newest first. Each contains all of its shares. */
export function listItems(call: Call<typeof chargeFilter>): InvoiceItem[] {
  const { store, sent } = call;
  const { onlyUnbilled, payeeId, status, startDate, endDate, guestId, serviceItemId } = sent;
  const withShare = new Set<number>();
  const states = new Map<StoredShare['invoiceId'], PaymentState>();
  /** Cached by invoice, because many shares are on the same invoice. */
  const stateOf = ({ invoiceId }: StoredShare): PaymentState => {
    // Asks `has` instead of testing the value, because undefined is a real result here: a
    // written-off invoice would otherwise be worked out again for each of its shares.
    if (!states.has(invoiceId)) states.set(invoiceId, paymentState(store, invoiceId));
    return states.get(invoiceId);
  };
  const asksShares = onlyUnbilled || payeeId || status;
  for (const share of asksShares ? shares(store).by('customerId', call.customer.id) : []) {
    // One share must fit all three filters by itself. With `onlyUnbilled` and `payeeId` 7, an item
    // is left out if its share for payee 7 is on an invoice and its unbilled share is for payee 8.
    if ((onlyUnbilled && share.invoiceId) || (payeeId && share.payeeId !== payeeId)) continue;
    if (!status || stateOf(share) === status) withShare.add(share.invoiceitemId);
  }

  // The test for `onlyUnbilled` is also the one for `payeeId` and `status`: `withShare` has the items that fit all three.
  const tests: TestsOf<typeof chargeFilter, (item: StoredItem) => boolean, 'payeeId' | 'status' | 'page'> = {
    onlyUnbilled: asksShares && (({ id }) => withShare.has(id)),
    startDate: startDate && ((item) => item.enddate >= startDate),
    endDate: endDate && ((item) => item.startdate <= endDate),
    guestId: guestId && (({ stayId }) => stayId === guestId),
    serviceItemId: serviceItemId && ((item) => isForService(item, serviceItemId)),
  };
  const found = ownItems.list(call).filter(passes(tests)).reverse();
  return pageOf(found, sent.page, itemsAPage, (item) => ({
    ...sentItem(store, item),
    ...openChange(store, item),
  }));
}

/** Undefined if nobody owes the invoice any more. */
type PaymentState = (typeof paymentStates)[number] | undefined;

function paymentState(store: Store, invoiceId: StoredShare['invoiceId']): PaymentState {
  const invoice = invoiceId ? invoices(store).get(invoiceId) : undefined;
  // A share that is on no invoice counts as unpaid, so the status `unpaid` also finds unbilled
  // shares.
  if (!invoice) return 'unpaid';
  // Must come before the amounts are compared, or a written-off invoice without payments would be
  // listed as unpaid.
  if (isWrittenOff(statusNow(store, invoice))) return undefined;
  if (invoice.paid <= 0) return 'unpaid';
  // Of a total of 100, 40 paid gives `partially`; 100 gives `fully`, and so does an overpaid 120.
  return invoice.paid < invoice.total ? 'partially' : 'fully';
}
