/*
 * Answers a request for invoice items in two passes. The first walks the customer's shares and
 * collects the ids of items with a matching share; the second filters the items themselves, using
 * those ids only if a share filter was sent. A share's payment state comes from its invoice as a
 * whole.
 */
import { paymentStates, type InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import { isWrittenOff } from '../../../../src/app/invoices/invoice.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Store } from '../../../platform/store.ts';
import { openChange } from '../changed-stays/after-change.ts';
import { invoices, ownItems, shares, statusNow, type StoredShare } from '../invoices.service.ts';
import { pageOf, sentItem } from '../replies.ts';
import { isForService } from '../setup/service-items.service.ts';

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
};

/** The items that overlap the period and have at least one matching share, newest first. Each contains all of its shares. */
export function listItems(call: Call<typeof chargeFilter>): InvoiceItem[] {
  const { store, sent } = call;
  const { onlyUnbilled, payeeId, status, startDate, endDate, guestId, serviceItemId } = sent;
  const withShare = new Set<number>();
  const states = new Map<StoredShare['invoiceId'], PaymentState>();
  /** Cached by invoice, because many shares are on the same invoice. */
  const stateOf = ({ invoiceId }: StoredShare): PaymentState => {
    // Asks `has` because undefined is a state too, and would otherwise be worked out again for
    // each share.
    if (!states.has(invoiceId)) states.set(invoiceId, paymentState(store, invoiceId));
    return states.get(invoiceId);
  };
  const asksShares = onlyUnbilled || payeeId || status;
  for (const share of asksShares ? shares(store).by('customerId', call.customer.id) : []) {
    // One share has to pass all the share filters: an unbilled share of payee 6 and a billed one
    // of payee 5 don't match `onlyUnbilled` with payee 5.
    if ((onlyUnbilled && share.invoiceId) || (payeeId && share.payeeId !== payeeId)) continue;
    if (!status || stateOf(share) === status) withShare.add(share.invoiceitemId);
  }
  // Both ends of the period count: an item that ends on the 12th is found with a `startDate` of
  // the 12th.
  const found = ownItems
    .list(call)
    .filter(
      (item) =>
        (!asksShares || withShare.has(item.id)) &&
        (!startDate || item.enddate >= startDate) &&
        (!endDate || item.startdate <= endDate) &&
        (!guestId || item.stayId === guestId) &&
        (!serviceItemId || isForService(item, serviceItemId)),
    );
  return pageOf(found.reverse(), sent.page, itemsAPage, (item) => ({
    ...sentItem(store, item),
    ...openChange(store, item),
  }));
}

/** Undefined if nobody owes the invoice any more. */
type PaymentState = (typeof paymentStates)[number] | undefined;

function paymentState(store: Store, invoiceId: StoredShare['invoiceId']): PaymentState {
  const invoice = invoiceId ? invoices(store).get(invoiceId) : undefined;
  if (!invoice) return 'unpaid';
  if (isWrittenOff(statusNow(store, invoice))) return undefined;
  // Comes before the comparison, so that a total of 0 with 0 paid is unpaid, not fully paid. Of
  // 100, 40 is partially, 100 or 120 fully.
  if (invoice.paid <= 0) return 'unpaid';
  return invoice.paid < invoice.total ? 'partially' : 'fully';
}
