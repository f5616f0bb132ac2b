type Key = string | number;

/**
 * The first `count` items by their keys; equal ones keep their order. The first page out of many thousands is found
 * without sorting them all.
 */
export function firstInOrder<T>(items: T[], count: number, keyOf: (item: T) => Key, descending: boolean): T[] {
  const isBefore = descending ? (one: Key, other: Key) => one > other : (one: Key, other: Key) => one < other;
  if (count * 4 > items.length) {
    const keyed = items.map((item) => ({ item, key: keyOf(item) }));
    keyed.sort((one, other) => (isBefore(one.key, other.key) ? -1 : isBefore(other.key, one.key) ? 1 : 0));
    return keyed.slice(0, count).map(({ item }) => item);
  }
  const best: { item: T; key: Key }[] = [];
  for (const item of items) {
    const key = keyOf(item);
    if (best.length === count && !isBefore(key, best[count - 1]!.key)) continue;
    let [from, to] = [0, best.length];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (isBefore(key, best[middle]!.key)) to = middle;
      else from = middle + 1;
    }
    best.splice(from, 0, { item, key });
    if (best.length > count) best.pop();
  }
  return best.map(({ item }) => item);
}
