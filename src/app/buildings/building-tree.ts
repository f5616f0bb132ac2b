import type { BuildingRecord } from './building.model';

/**
 * The buildings that can be the parent of a building: not itself, and none of its descendants. `known` contains the whole tree.
 */
export function possibleParents(
  id: number | undefined,
  offered: readonly BuildingRecord[],
  known: readonly BuildingRecord[] = [],
): BuildingRecord[] {
  const children = Map.groupBy([...offered, ...known], ({ parenttagvalueId }) => parenttagvalueId || null);
  const below = new Set([id]);
  for (const placeId of below)
    for (const child of (placeId && children.get(placeId)) || []) below.add(child.tagvalueId);
  return offered.filter(({ tagvalueId }) => !below.has(tagvalueId));
}
