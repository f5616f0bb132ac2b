/** A fixed list whose ids count from 1. Records keep these ids: new entries are added at its end. */
export const numbered = <Id extends string, Name extends string>(id: Id, name: Name, names: string[]) =>
  names.map((text, index) => ({ [id]: index + 1, [name]: text }) as Record<Id, number> & Record<Name, string>);

/** Names and room numbers as people read them: 9 before 10. */
export const compareNames = new Intl.Collator('en', { numeric: true }).compare;
