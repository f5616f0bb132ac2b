/**
 * Reuses the old objects for all rows that haven't changed, so that Angular doesn't render them again. If no row has changed,
 * it returns the old list.
 */
export function reuseRows<T>(before: T[], now: T[]): T[] {
  let written: Map<string, T> | undefined;
  const moved = (row: T) => {
    written ??= new Map(before.map((each) => [JSON.stringify(each), each]));
    return written.get(JSON.stringify(row));
  };
  // Most rows keep their place, and comparing two objects is ten times faster than converting them to JSON.
  const rows = now.map((row, place) => (isAlike(row, before[place]) ? before[place]! : (moved(row) ?? row)));
  return rows.length === before.length && rows.every((row, place) => row === before[place]) ? before : rows;
}

function isAlike(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  const members = Object.keys(one) as (keyof typeof one)[];
  return (
    Array.isArray(one) === Array.isArray(other) &&
    members.length === Object.keys(other).length &&
    members.every((member) => isAlike(one[member], other[member]))
  );
}
