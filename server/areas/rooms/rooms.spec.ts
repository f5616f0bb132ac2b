/*
 * Sends requests to one test server that all tests here share, and compares the answers with the
 * sample rooms. The tests look at how rooms are listed, filtered and kept apart by customer, and
 * at what a company-limited administrator gets. The last test raises the rights of a stored user
 * and leaves them raised, so a test that needs that user unchanged has to run before it.
 */
import { afterAll, expect, test } from 'vitest';

import type { RoomRecord } from '../../../src/app/rooms/room.model.ts';
import { users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';
import { buildings } from '../labels/labels.service.ts';

const running = await startTestServer();
afterAll(running.close);

test('rooms are listed with their type and building, and only for their own customer', async () => {
  const { call } = running.as('frontdesk@demo.test');
  const { data: rooms } = await call<RoomRecord[]>('/customerTablet/fetchAllCustomerRooms2/1');
  expect(rooms.find(({ LocationNumber }) => LocationNumber === 'L101')).toMatchObject({
    buildingName: 'Lighthouse',
    city: 'New York',
  });
  expect(new Set(rooms.map(({ TabletStatus }) => TabletStatus))).toEqual(new Set([0, 1, 2]));
  const elsewhere = await running.as('admin@other.test').call<RoomRecord[]>('/customerTablet/fetchAllCustomerRooms2/1');
  expect(elsewhere.data.map(({ LocationNumber }) => LocationNumber)).not.toContain('L101');
});

test('the room filter returns only matching rooms, with their alerts', async () => {
  const { call } = running.as('manager@demo.test');
  const all = (await call<RoomRecord[]>('/roomType/getRooms/', {})).data;
  expect(all.some(({ alert }) => alert === 1)).toBe(true);
  // The lower-case "l1" also checks that the number filter ignores case, as the sample numbers
  // start with "L".
  const filtered = (
    await call<RoomRecord[]>('/roomType/getRooms/', { roomNum: 'l1', TabletStatus: 1, roomType: all[1]!.roomTypeId })
  ).data;
  // Without this check, two empty lists would count as equal below.
  expect(filtered.length).toBeGreaterThan(0);
  expect(filtered).toEqual(
    all.filter(
      (room) => /l1/i.test(room.LocationNumber) && room.TabletStatus === 1 && room.roomTypeId === all[1]!.roomTypeId,
    ),
  );
  expect((await call('/roomType/getRooms/', { TabletStatus: 'open' })).status).toBe(400);
});

test("an administrator who is limited to a company can't open rooms or change buildings", async () => {
  const { store } = running.server;
  const { id } = users(store).by('username', 'travel@northwind.test')[0]!;
  // With the admin right in place, a 403 below can't come from a lack of that right. Reading gives
  // an empty list instead of a refusal.
  users(store).update(id, { security: { admin: 1, recordManager: 1 } });
  const { call } = running.as('travel@northwind.test');
  const { id: tagValueId, tagId } = buildings(store, 1)[0]!;

  expect((await call('/customerTablet/fetchAllCustomerRooms2/1?roomId=2')).data).toEqual([]);
  expect((await call('/tagging/saveValue', { tagId, values: [{ tagValueId, valuename: 'Ours' }] })).status).toBe(403);
  expect((await call('/tagging/saveBuildingBaseRoom', { tagValueId })).status).toBe(403);
});
