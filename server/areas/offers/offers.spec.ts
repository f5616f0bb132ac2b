/*
 * Tests ordering and loyalty statuses through real requests to one server, which both tests share
 * along with its data. The first counts on the five sample offers, and the second adds another at
 * the end.
 */
import { afterAll, expect, test } from 'vitest';

import type { Offer } from '../../../src/app/offers/offer.model.ts';
import type { LoyaltyType } from '../../../src/app/rooms/room.model.ts';
import { startTestServer } from '../../test-client.ts';

const { as, close } = await startTestServer();
afterAll(close);
const { call } = as('admin@demo.test');

const listed = async () => (await call<Offer[]>('/offer/getAllOffersByCustomerId/1')).data;

test('offers that are missing in a new order keep their places', async () => {
  // Offer 3 is left out on purpose: it was third and has to stay third, with the others placed
  // around it.
  await call('/offer/updateOfferOrder/', { IdList: [5, 1, 2, 4] });
  expect((await listed()).map(({ offerId }) => offerId)).toEqual([5, 1, 3, 2, 4]);
});

test('a new loyalty status can be used in filters and offers, but only by its own customer', async () => {
  const [status] = (await call<LoyaltyType[]>('/loyalty/newLoyaltyType/', { title: 'Platinum' })).data;
  const loyaltyStatusId = status!.gueststatusid;
  const { data } = await call<{ loyalty: object[] }>('/guestFilter/getGMFilterMetaData');
  expect(data.loyalty.at(-1)).toEqual({ loyaltyStatusId, loyaltyStatusDescription: 'Platinum' });

  const offer = { offerHeadline: 'Lounge', loyaltyStatusId };
  await call('/offer/create', { ...offer, roomtypes: '2,1' });
  expect((await listed()).at(-1)).toMatchObject({ ...offer, roomtypes: '2,1', offerStatus: 1 });
  // The same offer fails for another customer, because the form looks the status up among that
  // customer's own.
  expect((await as('admin@other.test').call('/offer/create', offer)).status).toBe(400);
});
