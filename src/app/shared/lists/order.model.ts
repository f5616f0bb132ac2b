/** All rows after a move among some of them: those that aren't shown keep their places. */
export function arranged<T>(all: readonly T[], shown: readonly T[]): T[] {
  const known = new Set(all);
  const moving = new Set(shown.filter((row) => known.has(row)));
  const inOrder = moving.values();
  return all.map((row) => (moving.has(row) ? inOrder.next().value! : row));
}
