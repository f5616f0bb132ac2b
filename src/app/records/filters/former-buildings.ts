import { computed, effect, inject, Injector } from '@angular/core';

import { BuildingService } from '../../buildings/building.service';
import { LoadedList } from '../../core/loaded-list';
import type { BuildingTreeNode } from './filter-meta.model';

/** Buildings that a filter still names and nobody can choose any more, like one that was closed. */
export function injectFormerBuildings(ids: () => readonly number[]) {
  const injector = inject(Injector);
  // Few filters name any, and the service has a request of its own.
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
