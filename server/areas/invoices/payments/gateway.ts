import { PaymentGateway, PaymentSource } from '../../../../src/app/invoices/payments/payment.model.ts';
import type { Customer } from '../../../platform/accounts.ts';
import type { Contact } from '../../records/records.service.ts';
import type { StoredPayment } from '../invoices.service.ts';
import { cardDeclines, hasExpired } from './cards.service.ts';

export const usesWorldNet = ({ config }: Customer): boolean =>
  Number(config['PAYMENT_GATEWAY']) === PaymentGateway.worldNet;

export type Means = 'card' | 'bank account';

/** The error message of the simulated gateway if it refuses the card or account. Undefined if it accepts the payment. */
export function declined(customer: Customer, payee: Contact, means: Means): string | undefined {
  if (!Number(customer.config['PAYMENT_GATEWAY'])) return 'No payment gateway is set up';
  if (means === 'bank account')
    return Number(payee.stripeBankAccount) && !usesWorldNet(customer)
      ? undefined
      : 'No bank account of the payee is stored';
  if (!payee.cctype) return 'No card of the payee is stored';
  return hasExpired(payee.ccexp) ? 'Your card has expired.' : cardDeclines[payee.ccdigits ?? ''];
}

/** The details of a payment through the gateway, in addition to its amount. */
export function receipt(customer: Customer, payee: Contact, means: Means): Partial<StoredPayment> {
  const cctype = means === 'card' ? payee.cctype : null;
  return usesWorldNet(customer)
    ? { cctype, sourceId: PaymentSource.worldNet, sourceName: 'WorldNet' }
    : { cctype, sourceId: PaymentSource.stripe, sourceName: 'Stripe', stripePaymentInfo: `${means} on file` };
}
