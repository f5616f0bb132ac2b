/*
 * Starts one server for the whole file and follows an option through its life over the same
 * addresses that the client uses. The store is read directly only to pick a stay and a room and to
 * look at the history.
 */
import { afterAll, expect, test } from 'vitest';

import { recordAddresses } from '../../../src/app/records/record-addresses.model.ts';
import type { Deal } from '../../../src/app/records/open-record.model.ts';
import { startTestServer } from '../../test-client.ts';
import { historyOf } from '../history/history.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { stays } from '../records/records.service.ts';

const running = await startTestServer();
afterAll(running.close);

const desk = () => running.as('frontdesk@demo.test');
/**
 * The store must already hold a matching stay, as the result is used without a check.
 */
const someStay = () =>
  stays(running.server.store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 2)!;

test('options are offered, changed in part and withdrawn', async () => {
  const { call } = desk();
  const { store } = running.server;
  const room = rooms(store).find(({ TabletStatus }) => TabletStatus === 2)!;
  const customerGuestInstanceId = someStay().id;
  const offer = {
    customerGuestInstanceId,
    customerTabletId: room.id,
    openedDate: '2031-03-05T10:00:00-05:00',
    estimatedSize: '1200.5',
  };
  expect((await call('/deals/saveDeal/', { ...offer, customerTabletId: null })).error).toBe('Choose a room first');
  const { dealId } = (await call<Deal>('/deals/saveDeal/', offer)).data;
  // Leaves out the room, the day and the size, so the expectations below prove that a partial save
  // keeps them.
  await call('/deals/saveDeal/', { dealId, customerGuestInstanceId, dealIndex: 2, dealStatusId: 3 });
  const [stored] = (await call<Deal[]>('/deals/getDeals/', { customerGuestInstanceId })).data;
  // The day has lost its time, and the size that was sent as text comes back as a number.
  expect(stored).toMatchObject({
    dealId,
    customerTabletId: room.id,
    openedDate: '2031-03-05',
    estimatedSize: 1200.5,
    dealStatusId: 3,
    dealIndex: 2,
  });
  // Each of the two saves leaves one entry, and the action tells the creation from the change.
  expect(historyOf(store, ['option', dealId!]).map(({ actionId }) => actionId)).toEqual([2, 1]);
  await call(recordAddresses.deleteOptions, { deals: [stored] });
  expect((await call<Deal[]>('/deals/getDeals/', { customerGuestInstanceId })).data).toEqual([]);
});
