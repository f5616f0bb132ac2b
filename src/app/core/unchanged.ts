/**
 * A newer answer in which each row that is as before is the same object, so that nothing of it is drawn anew. Where all are,
 * it is the former list itself.
 */
export function keepUnchanged<T>(before: T[], now: T[]): T[] {
  const known = new Map(before.map((row) => [JSON.stringify(row), row]));
  const rows = now.map((row) => known.get(JSON.stringify(row)) ?? row);
  return rows.length === before.length && rows.every((row, place) => row === before[place]) ? before : rows;
}
