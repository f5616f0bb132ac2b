import { asText } from './draft';

type Filled<V> = { [Name in keyof V]: NonNullable<V[Name]> };

/** For the request that creates a record: the fields that hold a value, and no nulls for the others. */
export const filledIn = <V extends object>(values: V) => changes(values, {}) as Filled<V>;

/** For the request that changes a record, to be laid over it: the fields that differ from it. */
export function changes<V extends object>(values: V, stored: object): Partial<Filled<V>> {
  const before = stored as Record<string, unknown>;
  const changed = Object.entries(values).filter(([name, value]) => asText(value) !== asText(before[name]));
  return Object.fromEntries(changed) as Partial<Filled<V>>;
}
