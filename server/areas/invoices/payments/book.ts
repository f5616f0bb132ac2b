import { PaymentSource } from '../../../../src/app/invoices/payments/payment.model.ts';
import { minus, shownMoney } from '../../../../src/app/shared/money/money.model.ts';
import { field } from '../../../platform/fields.ts';
import type { Store } from '../../../platform/store.ts';
import { PaymentKind, payments, type StoredInvoice, type StoredPayment } from '../invoices.service.ts';

/** What the user saw as paid so far. */
export const paidAsSeen = field.number().optional().sentAs('paymentamount');

/** Why a request is out of date: it repeats one whose reply was lost, or a colleague has been quicker. */
export const overtaken = ({ total, paid }: StoredInvoice, seen?: number | null): string | undefined =>
  (seen ?? paid) === paid
    ? undefined
    : `Nothing was booked: the payments of this invoice have just changed. ${shownMoney(minus(total, paid))} remains`;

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
