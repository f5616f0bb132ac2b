/**
 * A newer answer in which each row that is as before is the same object, so that nothing of it is drawn anew. Where all are,
 * it is the former list itself.
 */
export function keepUnchanged<T>(before: T[], now: T[]): T[] {
  let written: Map<string, T> | undefined;
  const moved = (row: T) => {
    written ??= new Map(before.map((each) => [JSON.stringify(each), each]));
    return written.get(JSON.stringify(row));
  };
  // Nearly all stand where they stood: to compare ten thousand rows takes a tenth of the time of writing them out.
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
