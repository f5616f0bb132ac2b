import type { Area } from '../../platform/area.ts';
import { buildingSearch, searchBuildings } from './search.ts';

/** Buildings are stored as the choices of one label. */
export const buildingsArea: Area = {
  name: 'buildings',
  setUp(server) {
    // All users can ask, because forms of several areas have a field for a building.
    server.post('/buildings/searchBuildings', 'everyone', buildingSearch, searchBuildings);
  },
};
