/*
 * Checks the editing of guest content as one customer's admin, and then that another customer's
 * admin can't reach it. Both tests use the same server, and the second relies on records with id 1
 * that belong to the first customer.
 */
import { afterAll, expect, test } from 'vitest';

import type { GuestInfoItem, GuestInfoSubCategory } from '../../../src/app/administration/info/info.model.ts';
import { startTestServer } from '../../test-client.ts';

const { as, close } = await startTestServer();
afterAll(close);
const { call } = as('admin@demo.test');

test('a new sub-category gets an item, and an update without a picture keeps the stored one', async () => {
  const section = { category: 'FOOD', title: 'Markets', titleImage: 'dining.png' };
  const [added] = (await call<GuestInfoSubCategory[]>('/customerInfo/addCustomerInfoTitle/', section)).data;
  const { customerInfoCategoryId } = added!;
  // The empty titleImage stands for no new picture, so only the title changes.
  const changed = await call('/customerInfo/updateTitle/', { customerInfoCategoryId, title: 'Stalls', titleImage: '' });
  expect(changed.data).toMatchObject({ title: 'Stalls', titleimage: 'dining.png' });

  // Moves the new sub-category before number 1. Its item then comes first in the next answer,
  // where the empty itemName shows that it was created along with the sub-category.
  await call('/customerInfo/updateCustomerInfoCategoryOrder/', { sortedIds: [customerInfoCategoryId, 1] });
  const [first] = (await call<GuestInfoItem[]>('/customerinformation/getOpen/')).data;
  expect(first).toMatchObject({ itemName: '', title: 'Stalls', category: 'FOOD' });
});

test('other customers have no access to the guest content', async () => {
  const other = as('admin@other.test').call;
  const answers = await Promise.all([
    other('/customerInfo/removeInfoImage', { customerInfoId: 1 }),
    other('/customerInfo/addCustomerInfo/', { itemName: 'Pool', customerInfoCategoryId: 1 }),
    other('/customPage/saveCustomPage', { customPageId: 1 }),
    other('/externalReviewSites/remove/', { externalReviewSiteId: 1 }),
    other('/diningRooms/add/', { diningRoomName: 'Hall', diningRoomDescription: 'Lunch', bannerImage: 'dining.png' }),
  ]);
  // Changing or removing a foreign record gives 404. A new record that refers to a foreign
  // sub-category or picture gives 400, as the fault is then in a field.
  expect(answers.map(({ status }) => status)).toEqual([404, 400, 404, 404, 400]);
  expect((await other('/customPage/getCustomPages', { customPageId: '1' })).data).toEqual([]);
  expect((await other('/diningRooms/get/')).data).toEqual({ result: [] });
});
