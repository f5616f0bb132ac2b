/*
 * Takes requests that pay money back on an invoice or correct a payment entered on it. Both
 * handlers first hold the paid amount that the caller sent against the invoice, then run their own
 * checks, and write only inside `changeInvoice`, so a refused request stores nothing. A refund
 * leaves its payment as it is and books a negative one beside it, then adjusts the charges. A
 * correction overwrites or removes the payment itself and leaves the charges alone.
 */
import { InvoiceStatus, PaymentMethod } from '../../../../src/app/invoices/invoice.model.ts';
import { PaymentSource, resetActions } from '../../../../src/app/invoices/payments/payment.model.ts';
import { nextToRefund, unrefunded } from '../../../../src/app/invoices/payments/refundable.model.ts';
import { invoiceTotals } from '../../../../src/app/invoices/pricing/totals.model.ts';
import { minus, shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { closeSettled } from '../changed-stays/charge-updates.service.ts';
import { staysOn } from '../changed-stays/lost-days.ts';
import { changeInvoice, refusedAs } from '../changes.ts';
import { billAnew, takeOff } from '../charges/refund-lines.ts';
import {
  amountField,
  ownInvoices,
  PaymentKind,
  payments,
  statusNow,
  type StoredInvoice,
  type StoredPayment,
} from '../invoices.service.ts';
import { returnCredit } from '../memos/memos.service.ts';
import { book, overtaken, paidAsSeen } from './book.ts';

const invoice = field.record(ownInvoices).sentAs('invoiceId');

/** A refund uses the same way as its payment. Flags for gateways in the request are ignored. */
const refund = {
  invoice,
  amount: amountField()
    .must('more than 0', (amount) => amount > 0)
    .sentAs('refAmount')
    .titled('Refund Amount'),
  refundReason: field.text(1000).titled('Note'),
  createChargeOnRefund: field.flag(),
  paidAsSeen,
};

const reset = {
  invoice,
  invoicepaymentId: field.id(),
  resetAmount: amountField().optional().titled('Amount'),
  resetAmountAction: field.oneOf(resetActions),
  paidAsSeen,
};

export function addRefunds(server: Server): void {
  // Both addresses take the same fields and run the same handler, so a change to `refund` or
  // `giveBack` affects both.
  for (const address of ['/invoices/refundPayment', '/invoices/wnRefundPayment'])
    server.post(address, 'invoices', refund, (call) => giveBack(server, call));
  server.post('/invoices/resetPaymentAmount', 'invoices', reset, (call) => correct(server, call));
}

const isPayment = ({ invoicedatetypeId }: StoredPayment): boolean => invoicedatetypeId === PaymentKind.payment;

/**
 * `now` is added to the reason for the refusal, so that the caller learns the present state along
 * with it.
 */
function checkPaid({ invoice, paidAsSeen }: { invoice: StoredInvoice; paidAsSeen: number | null }, now: string): void {
  const lateness = overtaken(invoice, paidAsSeen);
  if (lateness) throw new Refusal(409, `${lateness}. ${now}`);
}

function giveBack(server: Server, call: Call<typeof refund>) {
  const { store } = call;
  const { invoice, amount, refundReason, createChargeOnRefund } = call.sent;
  // Only one payment is open to a refund at a time. Without one, the message below says that
  // nothing is left.
  const next = nextToRefund(payments(store).by('invoiceId', invoice.id));
  checkPaid(call.sent, `${next ? shownMoney(next.left) : 'Nothing'} is left to refund`);
  const status = statusNow(store, invoice);
  if (status !== InvoiceStatus.paid) throw refusedAs(status, 'Only a paid invoice can be refunded.');
  const { payment: last, left: most } = next!;
  // A request never reaches into a second payment. With $40.00 left of this one, 50 is refused,
  // and the rest needs another request.
  if (amount > most) throw new Refusal(409, `Only ${shownMoney(most)} of the last payment can be refunded`);

  const { paymentmethodId, sourceId, sourceName, cctype } = last;
  changeInvoice(server, call, invoice.id, () => {
    const way = { paymentmethodId, sourceId, sourceName, cctype };
    const booked = book(store, invoice, { ...way, paymentamount: -amount, paymentnotes: refundReason });
    returnCredit(store, booked, last.id);
    // What the invoice lacks after the refund. With a total of 100, 120 paid and 30 refunded, 90
    // stays paid and 10 is open. With 150 paid, 120 would stay, and the result is 0 instead of
    // -20.
    const open = Math.max(0, minus(invoice.total, minus(invoice.paid, amount)));
    if (createChargeOnRefund) billAnew(store, invoice, amount, open);
    else takeOff(store, invoice, open);
  });
  closeSettled(server, staysOn(store, invoice.id));
  const where = paymentmethodId === PaymentMethod.creditMemo ? 'returned to the credit memo' : 'refunded';
  return { result: `${shownMoney(amount)} ${where}${createChargeOnRefund ? ' and put on a new charge' : ''}` };
}

function correct(server: Server, call: Call<typeof reset>) {
  const { store } = call;
  const { invoice, invoicepaymentId, resetAmount, resetAmountAction } = call.sent;
  checkPaid(call.sent, 'Please check the amounts');
  const payment = payments(store).get(invoicepaymentId);
  // An unknown id gives no payment, so its `invoiceId` is undefined and it is refused here too.
  // The lines below can rely on a payment.
  if (payment?.invoiceId !== invoice.id) throw new Refusal(404, "This payment doesn't belong to this invoice");
  if (invoice.isVoid) throw refusedAs(InvoiceStatus.void, "Its payments can't be changed.");
  if (!isPayment(payment)) throw new Refusal(409, "A refund can't be changed");
  if (payment.sourceId !== PaymentSource.console || payment.paymentmethodId === PaymentMethod.creditMemo)
    throw new Refusal(409, "This payment can't be changed. You can refund it.");

  const isDeleted = resetAmountAction === 'delete';
  // Deleting counts as a change to 0, so the checks below cover it as well: a payment that has
  // been refunded in part can't be deleted.
  const amount = isDeleted ? 0 : resetAmount;
  const booked = payments(store).by('invoiceId', invoice.id);
  // Only the payments matter for this sum, so the charges are left empty.
  const { refunded: allRefunded } = invoiceTotals({ charges: [], payments: booked });
  const most = sum([invoice.total, allRefunded]);
  // The amount is optional in the request because deleting needs none. For other actions, a
  // missing one ends here.
  if (amount === null || amount < 0 || amount > most)
    throw new Refusal(400, `The amount must lie between 0 and ${shownMoney(most)}`);
  const { left } = unrefunded(booked).find((candidate) => candidate.payment.id === payment.id)!;
  // With a payment of 100 of which 60 is left, 40 has been refunded. The payment may then be
  // lowered to 40, but not to 39.99.
  const refunded = minus(payment.paymentamount, left);
  if (amount < refunded) throw new Refusal(409, `${shownMoney(refunded)} of this payment has been refunded`);

  changeInvoice(server, call, invoice.id, () =>
    isDeleted ? payments(store).remove(payment.id) : payments(store).update(payment.id, { paymentamount: amount }),
  );
  return { result: isDeleted ? 'Payment deleted' : `Payment changed to ${shownMoney(amount)}` };
}
