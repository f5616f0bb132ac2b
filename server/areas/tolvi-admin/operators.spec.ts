/*
 * Checks the super-admin requests through a running test server: who may use them, and what they
 * change for customers. The tests share one server and its sample data, so what one test stores is
 * still there for the next. Some results are read from the store directly, because no request used
 * here shows them.
 */
import { afterAll, expect, test } from 'vitest';

import type { ApiCustomerAccess, TaxRateMatch } from '../../../src/app/tolvi-admin/tolvi-admin.model.ts';
import { users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';
import { taxRates } from '../invoices/setup/setup.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const operator = as('admin@demo.test');
const call = <T>(operation: string, body = {}) => operator.call<T>(`/tolviAdmin/${operation}`, body);

test("a customer's administrator can't use any request for super-admins", async () => {
  // The status check is left out, because everyone may use it.
  const paths = server.endpoints.map(({ path }) => path).filter((path) => /^\/tolviAdmin\/(?!check)/i.test(path));
  // The count keeps the loop from passing on an empty or incomplete list. It has to change when a
  // request is added.
  expect(paths).toHaveLength(8);
  // The body is empty, so a 403 also shows that rights are checked before the fields.
  for (const path of paths) expect((await as('admin@other.test').call(path, {})).status, path).toBe(403);
});

test('two-factor sign-in can be reset only for a user of the chosen customer', async () => {
  const { id } = as('admin@other.test').user;
  expect((await call('resetTfa', { resetUserId: id, resetCustomerId: 1 })).status).toBe(404);
  // The refused request must leave the user's second factor switched on.
  expect(users(server.store).get(id)!.tfaActive).toBe(1);
  await call('resetTfa', { resetUserId: id, resetCustomerId: 2 });
  expect(users(server.store).get(id)).toMatchObject({ tfaActive: 0, tfaEmail: null });
});

test('an API key belongs to one customer, and the booking widget gets the same key', async () => {
  const listed = async () => (await call<ApiCustomerAccess[]>('getAPICustomerInfo')).data;
  const [first, second] = await listed();
  // The sample data gives customer 3 the key of customer 2, so the second customer is listed as a
  // duplicate.
  expect([first!.duplicateKey, second!.duplicateKey]).toEqual([false, true]);
  expect((await call('updateApiAccess', { apiCustomerId: 2, type: 'extension', access: true })).status).toBe(409);
  expect((await call('updateCustomerKey', { apiCustomerId: 2, customerKey: first!.customerKey })).status).toBe(409);
  await call('updateCustomerKey', { apiCustomerId: 2, customerKey: second!.recommendedKey });
  // One new key is enough: once customer 2 has it, customer 3 is the only holder of the old one.
  expect((await listed()).some(({ duplicateKey }) => duplicateKey)).toBe(false);
  const { data } = await as('admin@other.test').call('/api/v1/getCustomerWidgetKey', {});
  expect(data).toEqual({ customerKey: second!.recommendedKey });
});

test('a tax rate applies to its type from its first day, and reaches customers whose rates are managed centrally', async () => {
  const year = new Date().getUTCFullYear();
  const search = async (taxratetypeId: number) =>
    (await call<TaxRateMatch[]>('getTaxRates', { taxratetypeId, state: 'MA', county: 'Suffolk', city: 'Boston' })).data;
  // The places found are sent back as the list of places to change.
  const taxLocationList = await search(1);
  const update = (taxratetypeId: number, taxratepercentage: number, startDate: string) =>
    call('updateTaxRates', { taxLocationList, taxratetypeId, taxratepercentage, startDate });
  // Midnight of 1 January in a time zone east of UTC.
  await update(1, 0.06, `${year - 1}-12-31T23:00:00.000Z`);
  await update(1, 0.07, `${year + 2}-01-01T00:00:00.000Z`);
  await update(2, 0.01, `${year}-01-01T00:00:00.000Z`);
  // 23:00 on 31 December plus 12 hours less a millisecond is 10:59:59.999 on 1 January, so that is
  // the stored day. The rate of 0.07 starts in two years and must not show yet.
  expect((await search(1)).at(-1)).toMatchObject({ taxratepercentage: 0.06, startDate: `${year}-01-01T12:00:00.000Z` });
  expect((await search(2))[0]!.taxratepercentage).toBe(0.01);
  // Neither the future rate nor the one of type 2 may replace this figure.
  expect(taxRates(server.store).by('keptByOperators', true)[0]!.taxratepercentage).toBe(0.06);
});
