/*
 * Checks the import of payment methods through requests to a test server, for one customer with a
 * connected accounting system and one without.
 */
import { afterAll, expect, test } from 'vitest';

import type { PaymentMethodEntry } from '../../../../src/app/invoices/invoice.model.ts';
import { startTestServer } from '../../../test-client.ts';
import { paymentMethodName } from './payment-methods.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);

test('a refresh imports each payment method of the accounting system once, for the requesting customer only', async () => {
  const [own, other] = [as('admin@demo.test').call, as('admin@other.test').call];
  const refresh = '/invoiceUtilities/getpaymentmethodfromqb';
  await own(refresh, {});
  // The second refresh finds all names already known, so it adds nothing.
  expect((await own(refresh, {})).data).toBe('The payment methods are up to date');
  // Imported methods follow the standard ones, so the last entry is an imported one, and its
  // shifted id must lead back to the same name.
  const last = (await own<PaymentMethodEntry[]>('/invoices/getPaymentMethod', {})).data.at(-1)!;
  expect([last.paymentmethodname, paymentMethodName(server.store, last.paymentmethodId)]).toEqual([
    'Wire Transfer',
    'Wire Transfer',
  ]);

  expect((await other(refresh, {})).error).toBe('QuickBooks is not connected');
  expect((await other('/financial/getPaymentMethodbycustomer', {})).data).not.toContainEqual(last);
});
