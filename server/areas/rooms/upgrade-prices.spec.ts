/*
 * Checks the list of upgrades with its filters, and who may change prices and how. The tests share
 * one server and its sample upgrades, and the second test leaves changed prices behind.
 */
import { afterAll, expect, test } from 'vitest';

import type { RoomUpgradeOffer } from '../../../src/app/rooms/room.model.ts';
import { startTestServer } from '../../test-client.ts';
import { upgrades } from './upgrades.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const desk = as('frontdesk@demo.test');
/**
 * Reads the store anew on each call, so it shows the prices after a request.
 */
const stored = () => upgrades(server.store).all().toArray();
const listed = async (query = '') =>
  (await desk.call<RoomUpgradeOffer[]>(`/roomType/getRoomUpgradesByCustomer/?${query}`)).data;

test('the list of upgrades can be filtered by loyalty status and by the former room type', async () => {
  const described = async (query: string) => new Set((await listed(query)).map(({ description }) => description));
  expect(await listed('loyaltyFilter=ALL&roomTypeFilter=ALL')).toHaveLength(stored().length);
  // "NONE" selects the upgrades for all guests, which have no status to describe.
  expect(await described('loyaltyFilter=NONE')).toEqual(new Set([null]));
  expect(await described('loyaltyFilter=3')).toEqual(new Set(['Gold']));
  const fromStudio = await listed(`roomTypeFilter=${stored()[0]!.fromId}`);
  expect(new Set(fromStudio.map(({ fromName }) => fromName))).toEqual(new Set(['Studio']));
});

test('a single price can be cleared, but a change of several prices needs a number', async () => {
  const [first, second, third] = stored();
  await desk.call('/roomType/updateRoomUpgradesAll/', { upgrades: [first!.id, second!.id], rate: 12.5 });
  await desk.call('/roomType/updateRoomUpgrade/', { linkId: first!.id, rate: null });
  // The refused request must leave the 12.5 of the second upgrade in place, as the last check
  // confirms.
  expect((await desk.call('/roomType/updateRoomUpgradesAll/', { upgrades: [second!.id], rate: null })).status).toBe(
    400,
  );
  expect(
    stored()
      .slice(0, 3)
      .map(({ rate }) => rate),
  ).toEqual([null, 12.5, third!.rate]);
});

// The first user belongs to the customer but is refused; for the other customer, the upgrade
// counts as not found.
test.each([
  ['travel@northwind.test', 403],
  ['admin@other.test', 404],
])("%s can't change a price", async (username, status) => {
  const change = { linkId: stored()[0]!.id, rate: 1 };
  expect((await as(username).call('/roomType/updateRoomUpgrade/', change)).status).toBe(status);
});
