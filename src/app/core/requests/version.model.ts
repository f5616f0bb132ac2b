/** The refusal of a save whose version is stale. */
export const changedMeanwhile = 'Somebody else has just changed this. Please try again.';

/** Optimistic locking: the save was refused, because a colleague has changed the record. `newest.ts` repeats it. */
export class ChangedMeanwhile extends Error {
  constructor() {
    super(changedMeanwhile);
  }
}

/** Converts the server's error text to an error. Only a stale version has a class of its own. */
export const refusalOf = (reason: unknown): unknown => (reason === changedMeanwhile ? new ChangedMeanwhile() : reason);

/** A symbol is copied by `{ ...record }`, but it is neither compared nor sent. */
const version = Symbol('version');

/** A record, or a list of records, with its version. */
interface Versioned {
  [version]?: number;
}

/** Marks a record or a list from a reply with the version of the server's data at that time. */
export function setVersion(value: object, asOf: number): void {
  (value as Versioned)[version] = asOf;
}

/**
 * The version of a stored record, for optimistic locking. Copies of the record keep it. If a save sends it, the server refuses
 * the save when somebody else has changed the record since. A new list has the oldest version of its records.
 */
export function versionOf(stored: object | undefined): number | undefined {
  const own = (stored as Versioned | undefined)?.[version];
  if (own !== undefined || !Array.isArray(stored)) return own;
  const versions = stored.map((row) => (Object(row) as Versioned)[version]).filter((known) => known !== undefined);
  return versions.length ? Math.min(...versions) : undefined;
}

/** The body of a request that isn't a changed copy of what is stored, like an order of ids, but was made from it. */
export function basedOn<T extends object>(stored: object | undefined, body: T): T {
  const known = versionOf(stored);
  return known === versionOf(body) ? body : { ...body, [version]: known };
}
