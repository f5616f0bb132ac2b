import type { User } from './accounts.ts';
import { Refusal } from './refusal.ts';
import type { Collection, Store, Stored } from './store.ts';

/** Who asks, and of which store. Every call is one. */
export interface Asker {
  store: Store;
  user: User;
}

export interface OwnedRecord extends Stored {
  readonly customerId: number;
}

interface Rules<T> {
  /** What people call a record: a history shows this in place of its id. */
  name?(record: T): string;
  /** Which of the customer's records this user reaches; left out, all. Asked once for a whole list. */
  reach?(asker: Asker): (record: T) => boolean;
  /** What has become of a record that isn't there any more, in a sentence, where that is known. */
  gone?(asker: Asker, id: number): string | undefined;
}

/**
 * A kind of record as a caller reaches it: the one way from a sent id to a record, and to a list of them.
 * What belongs to another customer, or lies outside the kind's own `reach`, is not there.
 *
 *     export const companies = (store: Store) => store.collection<Company>('companies');
 *     export const ownCompanies = new Owned('company', companies, { name: ({ companyname }) => companyname });
 *
 * Endpoints mostly name it among their fields: `field.record(ownCompanies)`, `field.idOf(ownCompanies)`.
 * The plain collection is for writing, and for following an id that a reached record holds.
 * Here and everywhere on the server, `find…` may give nothing and `get…` refuses.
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

  /** For a form that sends back what is stored: only a new choice has to lie within the caller's reach. */
  checkChoice(asker: Asker, id: number | null | undefined, ...stored: (number | null | undefined)[]): void {
    if (id && !stored.includes(id)) this.get(asker, id);
  }

  /** All that the caller reaches, oldest first. */
  list(asker: Asker): T[] {
    return this.by(asker, 'customerId', asker.user.customerId);
  }

  /** Those of them whose `field` holds `value`. */
  by<K extends keyof T>(asker: Asker, field: K, value: T[K]): T[] {
    return this.#collection(asker.store).by(field, value).filter(this.reachedBy(asker));
  }

  /** The test itself, for records that were found some other way, and for deciding who hears of a change. */
  reachedBy(asker: Asker): (record: T) => boolean {
    const { customerId } = asker.user;
    const reaches = this.#rules.reach?.(asker);
    return (record) => record.customerId === customerId && (!reaches || reaches(record));
  }

  /** For an id that is stored already: nobody's reach is asked. */
  nameOf(store: Store, id: number): string | undefined {
    const record = this.#collection(store).get(id);
    return record && this.#rules.name?.(record);
  }
}
