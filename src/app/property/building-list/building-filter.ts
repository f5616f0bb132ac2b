import type { BuildingSearchFilter } from '../../buildings/building.model';

export const buildingFilterKey = 'buildingSearchFilter1122';

/** The initial filter, which shows all active buildings. */
export const emptyBuildingFilter = (): Required<BuildingSearchFilter> => ({
  name: '',
  active: [1],
  onlyShowBuildings: false,
  buildings: [],
  labels: {},
  address: {},
});
