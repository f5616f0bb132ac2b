import type { User } from './accounts.ts';
import { Refusal } from './refusal.ts';
import type { Collection, Store, Stored } from './store.ts';

/** The user who asks for records, and the store. Every `Call` is an `Asker`. */
export interface Asker {
  store: Store;
  user: User;
}

export interface OwnedRecord extends Stored {
  readonly customerId: number;
}

interface Rules<T> {
  /** The record's name for people. The change history shows it instead of the id. */
  name?(record: T): string;
  /** Limits which of the customer's records this user may see. Without it, all. It is called once for a whole list. */
  reach?(asker: Asker): (record: T) => boolean;
  /** A sentence that says what happened to a deleted record (for example a merge), if that is known. */
  gone?(asker: Asker, id: number): string | undefined;
}

/**
 * Access control for one kind of record. Every id that a request sends is looked up here, so that nobody reaches records of
 * another customer, or records outside the kind's own `reach`: these are treated as if they didn't exist.
 *
 *     export const companies = (store: Store) => store.collection<Company>('companies');
 *     export const ownCompanies = new Owned('company', companies, { name: ({ companyname }) => companyname });
 *
 * Endpoints mostly use it through their fields: `field.record(ownCompanies)`, `field.idOf(ownCompanies)`. Use the plain
 * collection only for writing, and for ids that stand in a record which was found in this way.
 * Everywhere on the server, `find…` returns undefined when there is nothing, and `get…` throws a `Refusal`.
 */
export class Owned<T extends OwnedRecord> {
  readonly noun: string;
  readonly #collection: (store: Store) => Collection<T>;
  readonly #rules: Rules<T>;

  constructor(noun: string, collection: (store: Store) => Collection<T>, rules: Rules<T> = {}) {
    this.noun = noun;
    this.#collection = collection;
    this.#rules = rules;
  }

  get(asker: Asker, id: number): T {
    const record = this.find(asker, id);
    if (!record) throw new Refusal(404, this.#rules.gone?.(asker, id) ?? `There is no such ${this.noun}`);
    return record;
  }

  find(asker: Asker, id: number | null | undefined): T | undefined {
    const record = id ? this.#collection(asker.store).get(id) : undefined;
    return record && this.reachedBy(asker)(record) ? record : undefined;
  }

  /** For a form that sends back a stored id which this user may not see: only a newly chosen id is checked. */
  checkChoice(asker: Asker, id: number | null | undefined, ...stored: (number | null | undefined)[]): void {
    if (id && !stored.includes(id)) this.get(asker, id);
  }

  /** All records that the caller may see, oldest first. */
  list(asker: Asker): T[] {
    return this.by(asker, 'customerId', asker.user.customerId);
  }

  /** Those of them whose `field` holds `value`. */
  by<K extends keyof T>(asker: Asker, field: K, value: T[K]): T[] {
    return this.#collection(asker.store).by(field, value).filter(this.reachedBy(asker));
  }

  /** A test whether the caller may see a record, for example to decide who gets an event about it. */
  reachedBy(asker: Asker): (record: T) => boolean {
    const { customerId } = asker.user;
    const reaches = this.#rules.reach?.(asker);
    return (record) => record.customerId === customerId && (!reaches || reaches(record));
  }

  /** The name of a record whose id is already stored. Rights aren't checked. */
  nameOf(store: Store, id: number): string | undefined {
    const record = this.#collection(store).get(id);
    return record && this.#rules.name?.(record);
  }
}
