import { PaymentSource } from '../../../../src/app/invoices/payments/payment.model.ts';
import { field } from '../../../platform/fields.ts';
import type { Store } from '../../../platform/store.ts';
import { PaymentKind, payments, type StoredInvoice, type StoredPayment } from '../invoices.service.ts';

/** The paid amount that the user saw. */
export const paidAsSeen = field.number().optional().sentAs('paymentamount');

/** The total that the user saw. "Pay full" means the remaining amount on the user's screen. */
export const totalAsSeen = field.number().optional().sentAs('total');

/** The reason why a request is outdated: it was sent twice because its reply was lost, or a colleague was quicker. */
export function overtaken(
  { total, paid }: StoredInvoice,
  seenPaid?: number | null,
  seenTotal?: number | null,
): string | undefined {
  const changed = (seenPaid ?? paid) !== paid ? 'payments' : (seenTotal ?? total) !== total ? 'charges' : undefined;
  return changed && `Nothing was booked, because the ${changed} of this invoice have just changed`;
}

/** Stores a payment, or with a negative amount a refund. Call it inside `changeInvoice`. */
export const book = (
  store: Store,
  { id, customerId }: StoredInvoice,
  entry: Pick<StoredPayment, 'paymentamount' | 'paymentmethodId'> & Partial<StoredPayment>,
): StoredPayment =>
  payments(store).insert({
    customerId,
    invoiceId: id,
    invoicedatetypeId: entry.paymentamount < 0 ? PaymentKind.refund : PaymentKind.payment,
    paymentdate: new Date().toISOString(),
    sourceId: PaymentSource.console,
    ...entry,
  });
