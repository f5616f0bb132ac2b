/*
 * Books payments on invoices, whether they are only recorded, charged through the gateway, covered
 * by credit memos or taken over from the accounting system. The first three go through pay, which
 * checks everything before it writes anything and returns a refusal as text. Its callers choose
 * the form of the reply: payCharges sends the text as errMessage, while chargePreAuthCc throws it
 * as a 402. Payments from the accounting system bypass pay and are booked directly. The writes of
 * a payment run inside changeInvoice.
 */
import { isOn } from '../../../../src/app/core/stored-values.model.ts';
import { PaymentMethod, takesPayments } from '../../../../src/app/invoices/invoice.model.ts';
import { PaymentSource } from '../../../../src/app/invoices/payments/payment.model.ts';
import { minus, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, type Sent } from '../../../platform/fields.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { contacts } from '../../records/records.service.ts';
import { changeInvoice, refusedAs } from '../changes.ts';
import { amountField, invoices, ownInvoices, statusNow } from '../invoices.service.ts';
import { paymentMethodField } from '../setup/payment-methods.service.ts';
import { creditLeft, ownMemos, useCredit } from '../memos/memos.service.ts';
import { book, overtaken, paidAsSeen, totalAsSeen } from './book.ts';
import { declined, receipt, usesWorldNet, type Means } from './gateway.ts';

// No locking is needed: a handler is one transaction and runs alone, so the open amount can't change while it runs.

const invoice = field.record(ownInvoices).sentAs('invoiceId');

/**
 * A missing amount or payment method passes these fields and is refused by pay with its own
 * message.
 */
const payment = {
  invoice,
  amount: amountField().optional().titled('Amount'),
  payFull: field.flag(),
  paymentmethodId: paymentMethodField.optional(),
  paymentnotes: field.text(1000).optional().titled('Note'),
  payViaStripe: field.flag(),
  payViaWn: field.flag(),
  chargeBankAcFlag: field.flag(),
  memos: field.list(field.record(ownMemos), 100).sentAs('cmIds'),
  paidAsSeen,
  totalAsSeen,
};
const allThatRemains = { invoice, chargeBankAcFlag: field.flag(), paidAsSeen, totalAsSeen };
/**
 * Only the invoice is required, so that the short request for the remaining amount fits as well.
 */
type Payment = Pick<Sent<typeof payment>, 'invoice'> & Partial<Sent<typeof payment>>;

/** Simulates the accounting system: payments that were entered there and not imported yet. */
export const paymentsInBooks = (store: Store) =>
  store.collection<OwnedRecord & { invoiceId: number; amount: number }>('paymentsInBooks');

export function addPayments(server: Server): void {
  const { store } = server;
  server.post('/invoices/payCharges', 'invoices', payment, (call) => {
    const errMessage = pay(server, call, call.sent);
    return errMessage ? { errMessage } : { invoiceId: call.sent.invoice.id };
  });

  server.post('/invoices/chargePreAuthCc/', 'invoices', allThatRemains, (call) => {
    const { invoice, chargeBankAcFlag } = call.sent;
    const paymentmethodId = chargeBankAcFlag ? PaymentMethod.bankAccount : PaymentMethod.card;
    // The flag payViaStripe is set for a bank account too. That does no harm, because meansOf
    // looks at the bank account first.
    const failure = pay(server, call, { ...call.sent, paymentmethodId, payFull: 1, payViaStripe: 1 });
    if (failure) throw new Refusal(402, failure);
    const amount = shownMoney(minus(invoice.total, invoice.paid));
    return { message: `${amount} charged to the payee's ${chargeBankAcFlag ? 'bank account' : 'card'}` };
  });

  server.post('/invoices/setAutoChargeFlag', 'invoices', { invoice, flagValue: field.flag() }, (call) => {
    const { invoice, flagValue } = call.sent;
    changeInvoice(server, call, invoice.id, () => invoices(store).update(invoice.id, { autochargeCC: flagValue }));
    return { invoiceId: invoice.id };
  });

  server.post('/invoices/getQBAccess', 'invoices', ({ customer }) => [
    { key: 'QB_ACCESS', value: Number(isOn(customer.config['QB_ACCESS'])) },
  ]);

  server.post('/invoices/getQBPayment', 'invoices', { invoice }, (call) => {
    const { invoice } = call.sent;
    if (!isOn(call.customer.config['QB_ACCESS'])) throw new Refusal(409, 'QuickBooks is not connected');
    const status = statusNow(store, invoice);
    if (!takesPayments(status)) throw refusedAs(status, "It doesn't take a payment.");
    const found = paymentsInBooks(store).by('invoiceId', invoice.id);
    // Finding nothing is a normal result and not an error, so it is answered with a plain message.
    if (!found.length) return 'QuickBooks has no new payment for this invoice';
    changeInvoice(server, call, invoice.id, () => {
      // Each payment is removed in the same change that books it, so the next request doesn't book
      // it again. The amounts aren't compared with the open amount.
      for (const { id, amount } of found) {
        const source = { sourceId: PaymentSource.accounting, sourceName: 'QuickBooks' };
        book(store, invoice, { paymentamount: amount, paymentmethodId: PaymentMethod.check, ...source });
        paymentsInBooks(store).remove(id);
      }
    });
    return `${shownMoney(sum(found.map(({ amount }) => amount)))} taken over from QuickBooks`;
  });
}

/**
 * Books a payment, or returns the reason for a refusal. Only a payment that has already happened, e.g. in cash, may exceed the
 * open amount.
 */
export function pay(server: Server, call: Call, asked: Payment): string | undefined {
  const { store, customer } = call;
  const { invoice, paymentmethodId, paymentnotes } = asked;
  const status = statusNow(store, invoice);
  const remaining = minus(invoice.total, invoice.paid);
  // With payFull, a sent amount is ignored. A missing amount becomes 0 and is refused below.
  const amount = asked.payFull ? remaining : (asked.amount ?? 0);
  const payee = contacts(store).get(invoice.payeeId)!;
  const means = meansOf(call, asked);
  const isCredit = paymentmethodId === PaymentMethod.creditMemo;
  // Removes memos that were sent twice, because useCredit would count their credit twice. For
  // other payment methods the list stays empty, and useCredit then writes nothing.
  const memos = isCredit ? [...new Set(asked.memos)] : [];

  if (!takesPayments(status)) return refusedAs(status, "It doesn't take a payment.").message;
  // The total that the user saw matters only for payFull, where it determines the amount. With an
  // amount of their own, a new charge on the invoice changes nothing about what they meant to pay.
  // The paid amount is compared in both cases.
  const lateness = overtaken(invoice, asked.paidAsSeen, asked.payFull ? asked.totalAsSeen : null);
  if (lateness) return `${lateness}. ${shownMoney(remaining)} remains`;
  if (!paymentmethodId) return 'Choose a payment method';
  if (amount <= 0) return 'The amount must be more than $0.00';
  if (isCredit && !memos.length) return 'No credit memo is chosen';
  // Credit and gateway payments are limited to the open amount. On an invoice with 100 open, 120
  // in cash passes, but 100.01 by card doesn't.
  if ((isCredit || means) && amount > remaining) return `Only ${shownMoney(remaining)} of this invoice is still unpaid`;
  if (memos.some(({ payeeId }) => payeeId !== payee.id)) return 'This credit memo belongs to another payee';
  const credit = sum(memos.map((memo) => creditLeft(store, memo)));
  if (isCredit && amount > credit) return `Only ${shownMoney(credit)} is left of the chosen credit`;
  // The gateway comes last, after the checks that need only stored data.
  const words = means && declined(customer, payee, means);
  if (words) return `Payment failed: ${words}`;

  changeInvoice(server, call, invoice.id, () => {
    const entry = { paymentamount: amount, paymentmethodId, paymentnotes };
    // The receipt's source replaces the default source in book, because book spreads the given
    // entry last.
    const booked = book(store, invoice, { ...entry, ...(means && receipt(customer, payee, means)) });
    useCredit(store, booked, memos);
    // The references contain the id of the payment, so they can be written only after it is
    // booked. Payment 40 on invoice 12 gives WN40 and 12-40.
    if (booked.sourceId !== PaymentSource.worldNet) return;
    const reference = { wn_uniqueREF: `WN${booked.id}`, wn_orderId: `${invoice.id}-${booked.id}` };
    invoices(store).update(invoice.id, { ...reference, wn_status: 'COMPLETE' });
  });
  return undefined;
}

/** The means that the gateway has to charge. Undefined for a payment that is only recorded. */
function meansOf({ customer }: Call, asked: Payment): Means | undefined {
  // A bank account payment without the flag is only recorded, and the gateway isn't involved.
  if (asked.paymentmethodId === PaymentMethod.bankAccount && asked.chargeBankAcFlag) return 'bank account';
  // The console also sends the second gateway's box as ticked when it is hidden.
  const isAsked = asked.payViaStripe || (asked.payViaWn && usesWorldNet(customer));
  return asked.paymentmethodId === PaymentMethod.card && isAsked ? 'card' : undefined;
}
