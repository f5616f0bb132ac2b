/** Puts the rows `shown` in their new order. All other rows (those that a filter hides) keep their places in the list. */
export function arranged<T>(all: readonly T[], shown: readonly T[]): T[] {
  const known = new Set(all);
  const moving = new Set(shown.filter((row) => known.has(row)));
  const inOrder = moving.values();
  return all.map((row) => (moving.has(row) ? inOrder.next().value! : row));
}
