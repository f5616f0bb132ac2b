/** A fixed list whose ids count from 1. Stored records refer to these ids, so new entries may only be added at the end. */
export const numbered = <Id extends string, Name extends string>(id: Id, name: Name, names: string[]) =>
  names.map((text, index) => ({ [id]: index + 1, [name]: text }) as Record<Id, number> & Record<Name, string>);

/** Orders names and room numbers as people do: 9 before 10. */
export const compareNames = new Intl.Collator('en', { numeric: true }).compare;
