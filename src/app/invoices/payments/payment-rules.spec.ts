/*
 * Pins down two decisions about a payment: whether the totals agree, so that it may be sent, and
 * which gateway flags it carries. Both tables vary one small invoice, so a row shows just the
 * fields that matter to it.
 */
import type { Invoice } from '../invoice.model';
import { gatewayFlags, getAmountSyncCheck } from './payment-rules';

/**
 * In floating point, 0.1 + 0.2 isn't exactly 0.3, so the rows that expect a match with 0.3 also
 * cover rounding.
 */
const invoice = (more: Partial<Invoice>): Invoice => ({
  invoiceId: 1,
  payeeId: 1,
  createdDate: '',
  invoicestatusId: 2,
  charges: [{ chargename: 'Room', payeeId: 1, price: 0.1, tax: 0.2 }],
  ...more,
});

describe('a payment is sent only if the accounting system and the gateway in use have the same total as the invoice', () => {
  // Null means that the system has no copy of the invoice, which blocks the payment only if that
  // system counts.
  const copy = (totalAmt: number | null) => (totalAmt === null ? undefined : { totalAmt });
  // Statuses 5 and 6 pass even with totals of 9, since they are decided before gateway and totals.
  test.each([
    // status, gateway, Stripe on, accounting on, total in accounting, total at Stripe
    [2, 1, true, true, 0.3, 0.3, true],
    [2, 1, true, true, 0.31, 0.3, false],
    [2, 1, true, true, 0.3, null, false],
    [2, 1, true, false, 9, 0.3, true],
    [2, 1, false, true, 0.3, 9, true],
    [2, 1, false, false, null, null, true],
    [2, 2, true, true, 0.3, 9, true],
    [2, 2, true, true, null, 0.3, false],
    [2, 0, false, false, 0.3, 0.3, false],
    [5, 0, true, true, 9, 9, true],
    [6, 1, true, true, 9, 9, true],
  ])(
    'status %s, gateway %s, Stripe on: %s, accounting on: %s, totals %s and %s: may be paid: %s',
    (invoicestatusId, gateway, hasStripe, hasBooks, books, stripe, passes) => {
      const checked = invoice({ invoicestatusId, syncInfo: { sId2: copy(books), sId3: copy(stripe) } });
      expect(getAmountSyncCheck(checked, { gateway, hasStripe, hasBooks })).toBe(passes);
    },
  );
});

test.each([
  [{ autopayment: 1, stripeinvoiceId: 'in_1' }, 2, ['payViaStripe']],
  [{ autopayment: 1 }, 1, ['payViaWn']],
  [{ autopayment: 0, stripeACH: 1, stripeinvoiceId: 'in_1' }, 1, ['chargeBankAcFlag']],
  [{ autopayment: 0, stripeACH: 1, stripeinvoiceId: 'in_1' }, 3, []],
])('with all boxes ticked, an invoice with %o and payment method %i requests %j', (more, method, asked) => {
  const flags = gatewayFlags(invoice(more), method, { payVia: true, payViaWn: true, chargeBankAc: true });
  // Comparing the whole list also catches a second flag that is on by mistake.
  expect(Object.entries(flags).flatMap(([name, isOn]) => (isOn ? name : []))).toEqual(asked);
});
