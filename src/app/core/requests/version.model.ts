/** The refusal of a save whose version is stale. */
export const changedMeanwhile = 'Somebody else has just changed this. Please try again.';

/** A symbol is copied by `{ ...record }`, but it is neither compared nor sent. */
const version = Symbol('version');

/** Both records and lists of them have one. */
interface Versioned {
  [version]?: number;
}

/** For the replies of the server: notes with which count of its changes the record or list was read. */
export function setVersion(value: object, asOf: number): void {
  (value as Versioned)[version] = asOf;
}

/**
 * For optimistic locking: the version of a stored record, which a changed copy still has. A save that sends it back is refused
 * when somebody else has changed the record since. Of a list that was put together anew, it is the oldest of its records'.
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
