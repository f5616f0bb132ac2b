import { PaymentSource } from '../../../../src/app/invoices/payments/payment.model.ts';
import type { Store } from '../../../platform/store.ts';
import { PaymentKind, payments, type StoredInvoice, type StoredPayment } from '../invoices.service.ts';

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
