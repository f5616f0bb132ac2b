/*
 * Stores cards through the public endpoint of the Stripe gateway, as a guest with a link would.
 * One link for two contacts is made at the start and used by all tests, so their order counts.
 */
import { afterAll, expect, test } from 'vitest';

import { startTestServer } from '../../test-client.ts';
import { contacts } from '../records/records.service.ts';
import { cardLinkFor, cardLinks } from './links.service.ts';

const { server, address, close } = await startTestServer();
afterAll(close);
const { store } = server;
/**
 * Takes three contacts of customer 1 that have no card yet. The third gets no part in the link and
 * serves as the stranger.
 */
const [guest, partner, stranger] = contacts(store)
  .filter(({ customerId, cctype }) => customerId === 1 && !cctype)
  .map(({ id }) => id) as [number, number, number];
const { id, shortCode } = cardLinkFor(store, 1, [guest, partner]);

/**
 * Sends a valid request, changed by `more`, and returns the error text or undefined. A field set
 * to undefined drops out of the JSON, which is how the case without a choice is made.
 */
async function storeCard(more: object): Promise<unknown> {
  const body = JSON.stringify({ shortCode, cardOwnerId: guest, cardToken: 'src_local_Visa_1111_1299', ...more });
  const headers = { 'content-type': 'application/json' };
  const response = await fetch(`${address}/stripe/updateCustomerCard/`, { method: 'POST', headers, body });
  return ((await response.json()) as { error?: string }).error;
}

test.each([
  ['an unknown code', { shortCode: 'nothing' }, 'not valid'],
  ['somebody whom the link is not for', { cardOwnerId: stranger }, 'choose payee'],
  ['no choice between two', { cardOwnerId: undefined }, 'choose payee'],
  ['a card number in place of a source', { cardToken: '4111111111111111' }, 'card source'],
  ['a card that the gateway refuses', { cardToken: 'src_local_Visa_0002_1299' }, 'declined'],
])('no card is stored for %s', async (_name, more, words) => {
  expect(await storeCard(more)).toContain(words);
  expect([guest, partner, stranger].map((id) => contacts(store).get(id)!.cctype)).toEqual([null, null, null]);
});

test('a card can be stored by a link until the link expires', async () => {
  expect(await storeCard({ cardOwnerId: partner })).toBeUndefined();
  expect(contacts(store).get(partner)).toMatchObject({ cctype: 'Visa', ccdigits: '1111', ccexp: '12/99' });
  // From here on the link is unusable for good, so tests that need it must come earlier.
  cardLinks(store).update(id, { validUntil: '2020-01-01' });
  expect(await storeCard({})).toContain('not valid');
});
