import { PaymentSource } from '../../../../src/app/invoices/payments/payment.model.ts';
import { field } from '../../../platform/fields.ts';
import type { Store } from '../../../platform/store.ts';
import { PaymentKind, payments, type StoredInvoice, type StoredPayment } from '../invoices.service.ts';

/** What the user saw as paid so far. */
export const paidAsSeen = field.number().optional().sentAs('paymentamount');

/** What the user saw as the invoice's total: "all that remains" means the amount on the screen. */
export const totalAsSeen = field.number().optional().sentAs('total');

/** Why a request is out of date: it repeats one whose reply was lost, or a colleague has been quicker. */
export function overtaken(
  { total, paid }: StoredInvoice,
  seenPaid?: number | null,
  seenTotal?: number | null,
): string | undefined {
  const changed = (seenPaid ?? paid) !== paid ? 'payments' : (seenTotal ?? total) !== total ? 'charges' : undefined;
  return changed && `Nothing was booked, because the ${changed} of this invoice have just changed`;
}

/** Enters a payment, or below 0 a refund. Call it inside `changeInvoice`. */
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
