import type { ValidatorFn } from '@angular/forms';

import { type Amount, minus, roundCurrency, shownMoney } from '../../shared/money/money.model';
import { type Invoice, type InvoicePayment, InvoiceStatus, PaymentMethod } from '../invoice.model';
import { invoiceTotals } from '../pricing/totals.model';
import { PaymentGateway, PaymentSource } from './payment.model';
import { nextToRefund } from './refundable.model';

export interface GatewaySettings {
  gateway: number;
  hasStripe: boolean;
  hasBooks: boolean;
}

/** Whether the accounting system and the gateway have the same total as the invoice. Systems that aren't in use don't count. */
export function getAmountSyncCheck(invoice: Invoice, { gateway, hasStripe, hasBooks }: GatewaySettings): boolean {
  const { invoicestatusId: status, syncInfo } = invoice;
  if (status === InvoiceStatus.pastDue || status === InvoiceStatus.partiallyPaid) return true;
  if (gateway !== PaymentGateway.stripe && gateway !== PaymentGateway.worldNet) return false;
  const total = roundCurrency(invoiceTotals(invoice).full);
  const copies = [
    ...(hasBooks ? [syncInfo?.sId2] : []),
    ...(hasStripe && gateway === PaymentGateway.stripe ? [syncInfo?.sId3] : []),
  ];
  return copies.every((copy) => copy && roundCurrency(copy.totalAmt) === total);
}

export interface GatewayBoxes {
  payVia: boolean;
  payViaWn: boolean;
  chargeBankAc: boolean;
}

/** The payment request's flags for the gateways. A ticked box counts only if the payee has a card or an account there. */
export function gatewayFlags(invoice: Invoice, method: number | null, boxes: GatewayBoxes) {
  const [hasCard, isAtStripe] = [invoice.autopayment === 1, Boolean(invoice.stripeinvoiceId)];
  return {
    payViaStripe: isAtStripe && hasCard && boxes.payVia,
    payViaWn: !isAtStripe && hasCard && boxes.payViaWn,
    chargeBankAcFlag: isAtStripe && method === PaymentMethod.bankAccount && boxes.chargeBankAc,
  };
}

/** The payment that the next refund gives back, and how much of it is left. */
export const refundable = ({ payments }: Invoice) =>
  nextToRefund((payments ?? []).toSorted((a, b) => a.invoicepaymentId - b.invoicepaymentId));

export function offersRefund({ invoicestatusId, wn_status, wn_uniqueREF }: Invoice, gateway: number): boolean {
  const isSettled = gateway !== PaymentGateway.worldNet || wn_status === 'COMPLETE' || wn_uniqueREF === 'N/A';
  return invoicestatusId === InvoiceStatus.paid && isSettled;
}

export const mayBeCorrected = ({ sourceId, stripePaymentInfo, paymentmethodId, paymentamount }: InvoicePayment) =>
  sourceId === PaymentSource.console &&
  !stripePaymentInfo &&
  paymentmethodId !== PaymentMethod.creditMemo &&
  paymentamount >= 0;

export const notBelowZero: ValidatorFn = ({ value }) =>
  Number(value) < 0 ? { negative: "The amount can't be below $0.00" } : null;

/** The hint at an amount that is higher than the open one. In cash this is allowed, but it may be a typing error. */
export function moreThanOpen(amount: Amount, open: number): string {
  const more = minus(amount, Math.max(0, open));
  return more > 0 ? `${shownMoney(more)} more than is open` : '';
}
