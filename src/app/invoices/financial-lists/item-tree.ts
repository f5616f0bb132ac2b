import type { FinancialListItem } from '../billing-setup.model';

export interface Branch extends FinancialListItem {
  children: Branch[];
}

/** Builds the tree of a list's items. Items without a path to a top-level item are left out. */
export function itemTree(items: readonly FinancialListItem[], isTop: (item: FinancialListItem) => boolean): Branch[] {
  const below = items.filter((item) => !isTop(item));
  const branch = (item: FinancialListItem): Branch => ({
    ...item,
    children: below.filter((other) => other.parentfinanciallistId === item.financiallistId).map(branch),
  });
  return items.filter(isTop).map(branch);
}

export const holdsMore = ({ children, refAccounts }: Branch): boolean =>
  Boolean(children.length || refAccounts?.length);
