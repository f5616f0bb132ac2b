/*
 * Registers the endpoint that records a payment on an invoice. `pay` works out the amount, then
 * goes through its checks, and the first one that fails ends the call with a message for the user.
 * Nothing is stored until all checks have passed.
 */
import { PaymentMethod, takesPayments } from '../../../../src/app/invoices/invoice.model.ts';
import { minus } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Server } from '../../../platform/server.ts';
import { contacts } from '../../records/records.service.ts';
import { changeInvoice } from '../changes.ts';
import {
  amountField,
  ownInvoices,
  PaymentKind,
  paymentMethods,
  payments,
  statusName,
  statusNow,
} from '../invoices.service.ts';

/**
 * The amount and the payment method are optional here, so that `pay` can answer with its own
 * messages if they are missing.
 */
const payment = {
  invoice: field.record(ownInvoices).sentAs('invoiceId'),
  amount: amountField().optional().titled('Amount'),
  payFull: field.flag(),
  paymentmethodId: field.choice(paymentMethods, 'paymentmethodId', 'paymentmethodname').optional(),
  paymentnotes: field.text(1000).optional(),
  payViaStripe: field.flag(),
};

export function addPayments(server: Server): void {
  server.post('/invoices/payCharges', 'invoices', payment, (call) => pay(server, call));
}

function pay(server: Server, call: Call<typeof payment>): { errMessage: string } | { invoiceId: number } {
  const { store, sent } = call;
  const { invoice, paymentmethodId, paymentnotes } = sent;
  const status = statusNow(store, invoice);
  // `payFull` takes precedence over a sent amount: with a total of 250 and 100 already paid, it
  // gives 150. A missing amount becomes 0, which is refused below.
  const amount = sent.payFull ? minus(invoice.total, invoice.paid) : (sent.amount ?? 0);
  const { cctype } = contacts(store).get(invoice.payeeId)!;
  // The flag alone isn't enough: with another method than card, the payment is stored without the
  // Stripe fields and needs no card on file.
  const isByGateway = sent.payViaStripe && paymentmethodId === PaymentMethod.card;

  if (!takesPayments(status))
    return { errMessage: `This invoice is ${statusName(status).toLowerCase()}: it takes no payment` };
  if (!paymentmethodId) return { errMessage: 'Choose a payment method' };
  // This also refuses `payFull` on an invoice without a remaining amount.
  if (amount <= 0) return { errMessage: 'The amount must be more than 0' };
  if (paymentmethodId === PaymentMethod.creditMemo) return { errMessage: 'No credit memo is chosen' };
  if (isByGateway && !cctype) return { errMessage: 'The payee has no card on file' };

  // The payment is stored as a UTC timestamp. `sentInvoice` later converts it to the day in the
  // customer's time zone.
  changeInvoice(server, call, invoice.id, () =>
    payments(store).insert({
      customerId: invoice.customerId,
      invoiceId: invoice.id,
      invoicedatetypeId: PaymentKind.payment,
      paymentdate: new Date().toISOString(),
      paymentamount: amount,
      paymentmethodId,
      paymentnotes,
      ...(isByGateway && { sourceId: 3, sourceName: 'Stripe', cctype }),
    }),
  );
  return { invoiceId: invoice.id };
}
