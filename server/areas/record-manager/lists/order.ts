import { field } from '../../../platform/fields.ts';
import type { Stored } from '../../../platform/store.ts';

/** The requested sort order. A list that doesn't know `orderBy` uses its usual order. */
export const orderFields = {
  orderBy: field.text(50).optional(),
  /** "ASC" or "DESC". */
  orderType: field.text(10).optional(),
};

type Key = string | number;

/**
 * The first `count` records in order, without sorting all of the many thousands. Records with equal keys are sorted by `among`,
 * always ascending.
 */
export function firstInOrder<T extends Stored>(
  records: T[],
  count: number,
  keyOf: (record: T) => Key,
  descending: boolean,
  among: (record: T) => number = () => 0,
): T[] {
  interface Keyed {
    key: Key;
    record: T;
    place?: number;
  }
  const order = (a: Keyed, b: Keyed): number => {
    if (a.key !== b.key) return a.key < b.key !== descending ? -1 : 1;
    a.place ??= among(a.record);
    b.place ??= among(b.record);
    return a.place - b.place || a.record.id - b.record.id;
  };
  if (count * 4 > records.length) {
    const keyed = records.map((record) => ({ key: keyOf(record), record }));
    return keyed
      .sort(order)
      .slice(0, count)
      .map(({ record }) => record);
  }
  const best: Keyed[] = [];
  for (const record of records) {
    const candidate = { key: keyOf(record), record };
    if (best.length === count && order(candidate, best[count - 1]!) > 0) continue;
    let [from, to] = [0, best.length];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (order(candidate, best[middle]!) < 0) to = middle;
      else from = middle + 1;
    }
    best.splice(from, 0, candidate);
    if (best.length > count) best.pop();
  }
  return best.map(({ record }) => record);
}
