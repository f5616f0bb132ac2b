/*
 * Runs the building search of a test server against a small tree of buildings that is prepared
 * once for all cases. Each case sends one filter and compares the names found, including their
 * order.
 */
import { afterAll, expect, test } from 'vitest';

import type { BuildingRecord } from '../../../src/app/buildings/building.model.ts';
import { startTestServer } from '../../test-client.ts';
import { buildings, listValues } from '../labels/labels.service.ts';
import { addBuilding } from './buildings.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);

const all = buildings(server.store, 1);
const lighthouse = all.find(({ valuename }) => valuename === 'Lighthouse')!;
const parent = all.find(({ id }) => id === lighthouse.parenttagvalueId)!;
// The cases below rely on this state and city: only this building is expected for state 2, and
// "ellen" has to match "Port Ellen".
listValues(server.store).update(lighthouse.id, { active: 2, address: { city: 'Port Ellen' } });
// This makes the Lighthouse a parent too. It must still be found with `onlyShowBuildings`, unlike
// its own parent.
addBuilding(server.store, 1, { valuename: 'East Wing', parenttagvalueId: lighthouse.id });

test.each([
  ['a part of the name', { name: 'LIGHT' }, ['Lighthouse']],
  ['state', { active: [2] }, ['Lighthouse']],
  ["a state that doesn't match", { name: 'light', active: [0, 1] }, []],
  ['address', { address: { city: 'ellen' }, labels: {} }, ['Lighthouse']],
  ['the tree', { buildings: [parent.id, lighthouse.id] }, [parent.valuename, 'Lighthouse']],
  [
    'the tree without buildings that only group others',
    { buildings: [parent.id, lighthouse.id], onlyShowBuildings: true },
    ['Lighthouse'],
  ],
])('buildings are found by %s', async (_, filter, names) => {
  const { data } = await as('contacts@demo.test').call<BuildingRecord[]>('/buildings/searchBuildings', filter);
  expect(data.map(({ valuename }) => valuename)).toEqual(names);
});
