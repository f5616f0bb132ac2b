import type { BuildingSearchFilter } from '../../buildings/building.model';

export const buildingFilterKey = 'buildingSearchFilter1122';

/** Of the active buildings it leaves none out. */
export const emptyBuildingFilter = (): Required<BuildingSearchFilter> => ({
  name: '',
  active: [1],
  onlyShowBuildings: false,
  buildings: [],
  labels: {},
  address: {},
});
