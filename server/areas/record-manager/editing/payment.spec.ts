/*
 * Checks over HTTP who may move a stored card, and that it leaves one contact and arrives whole at
 * the other.
 */
import { afterAll, expect, test } from 'vitest';

import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { startTestServer } from '../../../test-client.ts';
import { contacts } from '../../records/records.service.ts';

const running = await startTestServer();
afterAll(running.close);

test('only a super-admin can move a stored card from one contact to another', async () => {
  const { store } = running.server;
  const source = contacts(store).find(({ customerId, cctype }) => customerId === 1 && cctype !== null)!;
  const target = contacts(store).find(({ customerId, cctype }) => customerId === 1 && cctype === null)!;
  const move = { sourceContact: source.id, targetContact: target.id };
  // The refused call comes first: had it moved the card, the source would have none left, and the
  // second call would get 400 instead of 200.
  expect((await running.as('manager@demo.test').call(recordAddresses.transferCard, move)).status).toBe(403);
  expect((await running.as('admin@demo.test').call(recordAddresses.transferCard, move)).status).toBe(200);
  expect(contacts(store).get(source.id)).toMatchObject({ cctype: null, ccdigits: null, stripeCustomer: 0 });
  // `source` was read before the move, so it still tells which card to expect.
  expect(contacts(store).get(target.id)).toMatchObject({
    cctype: source.cctype,
    ccdigits: source.ccdigits,
    stripeCustomer: 1,
  });
});
