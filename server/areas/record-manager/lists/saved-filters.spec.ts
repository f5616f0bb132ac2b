/*
 * Runs one scenario against a single test server, in which each step builds on the filters saved
 * before it. Front desk requests save and update filters, then other users' lists show who can see
 * them.
 */
import { afterAll, expect, test } from 'vitest';

import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { startTestServer } from '../../../test-client.ts';

const running = await startTestServer();
afterAll(running.close);

const desk = () => running.as('frontdesk@demo.test');

test('saved filters are separate for each kind of list and customer, and their names are unique', async () => {
  const { call } = desk();
  const names = async (who: typeof call, request: object = {}) => {
    const { data } = await who<{ savedguestfiltername: string }[]>(recordAddresses.savedFilters, request);
    return data.map(({ savedguestfiltername }) => savedguestfiltername);
  };
  await call('/guestFilter/saveGuestFilter', { FilterName: 'Families', guestStatus: [3], userId: 3 });
  expect((await call('/guestFilter/saveGuestFilter', { FilterName: 'Families' })).error).toBe(
    'Filter Name already exists',
  );
  await call('/guestFilter/saveGuestFilter', { FilterName: 'Families', savedfiltertypeId: 4 });
  // Without an id, the update looks up the name among filters of other types than 1, so it changes
  // the one of type 4.
  await call('/guestFilter/updateGuestFilter', { FilterName: 'Families', rates: 'weekly' });
  expect(await names(running.as('admin@demo.test').call)).toEqual(['Families']);
  expect(await names(running.as('admin@demo.test').call, { savedfiltertypeId: 4 })).toEqual([]);
  expect(await names(running.as('admin@other.test').call)).toEqual([]);
  const [saved] = (await call<{ savedguestfilterobject: string }[]>(recordAddresses.savedFilters, {})).data;
  // The stay filter has no `rates`, so the update didn't touch it. The sent `userId` is dropped
  // before storing.
  expect(JSON.parse(saved!.savedguestfilterobject)).toEqual({ FilterName: 'Families', guestStatus: [3] });
});
