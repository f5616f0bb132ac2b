import type { Fields } from './fields.ts';

/** A fixed list whose ids count from 1. Stored records refer to these ids, so new entries may only be added at the end. */
export const numbered = <Id extends string, Name extends string>(id: Id, name: Name, names: string[]) =>
  names.map((text, index) => ({ [id]: index + 1, [name]: text }) as Record<Id, number> & Record<Name, string>);

/** Orders names and room numbers as people do: 9 before 10. */
export const compareNames = new Intl.Collator('en', { numeric: true }).compare;

type Unused = false | 0 | '' | null | undefined;

/**
 * The tests of a filter, one for each of its fields. If the user has left a field empty, its test is missing. The compiler finds a
 * field that is read but has no test, and so would not limit the list. `NoTest` are fields that need none, such as the order.
 */
export type TestsOf<F extends Fields, Test, NoTest extends keyof F = never> = Record<
  Exclude<keyof F, NoTest>,
  Test | Unused
>;

/** Combines the tests of a filter: `list.filter(passes(tests))`. */
export function passes<T>(tests: Record<string, ((record: T) => unknown) | Unused>): (record: T) => boolean {
  const used = Object.values(tests).flatMap((test) => test || []);
  return (record) => used.every((test) => test(record));
}
