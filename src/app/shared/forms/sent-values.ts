import { asText } from './draft';

type Filled<V> = { [Name in keyof V]: NonNullable<V[Name]> };

/** The values for a request that creates a record. Empty fields are left out. */
export const filledIn = <V extends object>(values: V) => changes(values, {}) as Filled<V>;

/** The values that differ from the stored record: `{ ...stored, ...changes(values, stored) }`. */
export function changes<V extends object>(values: V, stored: object): Partial<Filled<V>> {
  const before = stored as Record<string, unknown>;
  const changed = Object.entries(values).filter(([name, value]) => asText(value) !== asText(before[name]));
  return Object.fromEntries(changed) as Partial<Filled<V>>;
}
