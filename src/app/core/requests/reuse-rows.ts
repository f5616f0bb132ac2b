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

function isAlike(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const members = Object.keys(a) as (keyof typeof a)[];
  return (
    Array.isArray(a) === Array.isArray(b) &&
    members.length === Object.keys(b).length &&
    members.every((member) => isAlike(a[member], b[member]))
  );
}
