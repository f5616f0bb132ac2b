import { computed, effect, inject, Injector } from '@angular/core';

import { BuildingService } from '../../buildings/building.service';
import { LoadedList } from '../../core/requests/loaded-list';
import type { BuildingTreeNode } from './filter-meta.model';

/**
 * Loads the names of buildings that a stored filter still contains but that are no longer offered, for example because they
 * were closed.
 */
export function injectFormerBuildings(ids: () => readonly number[]) {
  const injector = inject(Injector);
  // The service is created only when it is needed, because it sends a request when it is created, and few filters contain such
  // buildings.
  const list = new LoadedList((former: readonly number[]) => injector.get(BuildingService).getBuildings([...former]));
  effect(() => {
    if (ids().length) list.load(ids());
  });
  const nodes = computed((): BuildingTreeNode[] => {
    const names = new Map(list.rows().map(({ tagvalueId, valuename }) => [tagvalueId, valuename]));
    return ids().map((data) => ({ data, label: `${names.get(data) ?? 'Building'} (not available)` }));
  });
  return { list, nodes };
}
