import type { NavGroup, NavMenuItem, NavSortEntry } from './configuration.model';

export interface ShownNavGroup extends NavGroup {
  order: number;
  children: NavMenuItem[];
}

/**
 * Arranges entries and groups. Only entries have a stored position, so a group takes that of its first entry. Empty groups come
 * last.
 */
export function shownNavGroups({ items, groups }: { items: NavMenuItem[]; groups: NavGroup[] }): ShownNavGroup[] {
  return [...groups, { navGroupId: null, navGroupTitle: 'Ungrouped' }]
    .map((group, place) => {
      const children = items.filter(({ navGroupId }) => String(navGroupId ?? null) === String(group.navGroupId));
      return { ...group, children, order: children[0]?.order ?? 100 + place };
    })
    .sort((a, b) => a.order - b.order);
}

export const sortDataOf = (groups: ShownNavGroup[]): NavSortEntry[] =>
  groups.flatMap(({ navGroupId, children }) => children.map(({ key }) => ({ key, groupd: navGroupId })));
