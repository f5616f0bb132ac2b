import type { Area } from '../../platform/area.ts';
import { buildingSearch, searchBuildings } from './search.ts';

/** The buildings, which are stored as the values of one label. */
export const buildingsArea: Area = {
  name: 'buildings',
  setUp(server) {
    // Forms of several areas choose a building.
    server.post('/buildings/searchBuildings', 'everyone', buildingSearch, searchBuildings);
  },
};
