import { companyFields, contactFields } from '../../../src/app/placeholders/sub-fields.model.ts';
import { withoutEntities } from '../../platform/html.ts';
import type { Collection, Store, Stored } from '../../platform/store.ts';
import type { StoredLabel } from './labels.service.ts';

interface Holder extends Stored {
  customerId?: number;
}

interface Holders {
  collection(store: Store): Collection<Holder>;
  nameOf(record: Holder): string | false;
  /** Where a record holds the id of its customer. */
  owner: 'customerId' | 'id';
}

const holders: Holders[] = [];

/**
 * Declares that the texts of a collection's records may contain placeholders. When a label is renamed, its placeholders in all
 * these texts are renamed too. `nameOf` describes a record to a user who wants to delete the label, or is false if it isn't
 * used any more.
 */
export function holdsPlaceholders<T extends Holder>(
  collection: (store: Store) => Collection<T>,
  nameOf: (record: T) => string | false,
  owner: Holders['owner'] = 'customerId',
): void {
  holders.push({ collection, nameOf, owner } as unknown as Holders);
}

type Named = Pick<StoredLabel, 'id' | 'customerId' | 'placeholderident'>;

/** The name of a label in placeholders. */
export const identOf = ({ id, placeholderident }: Pick<Named, 'id' | 'placeholderident'>): string =>
  placeholderident || String(id);

export function carryName(store: Store, before: Named, after: Named): void {
  const [from, to] = [identOf(before), identOf(after)];
  if (from === to) return;
  for (const { collection, owner } of holders)
    for (const record of collection(store).by(owner, before.customerId)) {
      const renamed = naming(record, from, to);
      if (renamed) collection(store).update(record.id, renamed);
    }
}

/** Descriptions of all records whose texts use one of these labels. */
export function textsNaming(store: Store, labels: Named[]): string[] {
  const isNamed = (record: Holder) => labels.some((label) => naming(record, identOf(label), identOf(label)));
  return holders
    .flatMap(({ collection, nameOf, owner }) =>
      collection(store)
        .by(owner, labels[0]!.customerId)
        .flatMap((record) => (isNamed(record) && nameOf(record)) || []),
    )
    .sort();
}

/** "[label.employer]", "[label.employer:city]", "[if|label.employer]" */
const token = /(\[(?:(?:if|ifnot)\|)?label\.)([^[\]:]*)(?::([^[\]]*))?(?=\])/gi;

/** Replaces a label's name in all placeholders of a record. Undefined if the record doesn't use the label. */
function naming<T>(record: T, from: string, to: string): T | undefined {
  // After the colon, a field of the contact or the company comes before a label of that name.
  const isField = Object.hasOwn(contactFields, from) || Object.hasOwn(companyFields, from);
  let isNamed = false;
  const renamed = (name: string) => {
    if (withoutEntities(name) !== from) return name;
    isNamed = true;
    return to;
  };
  const carried = (text: string) =>
    text.replace(token, (_token, start: string, name: string, detail: string | undefined) => {
      // Older labels may have a colon in their own name.
      const whole = [name, detail].filter((part) => part !== undefined).join(':');
      if (detail === undefined || withoutEntities(whole) === from) return start + renamed(whole);
      return `${start}${renamed(name)}:${isField ? detail : renamed(detail)}`;
    });
  const changed = JSON.parse(JSON.stringify(record), (_key, value: unknown) =>
    typeof value === 'string' ? carried(value) : value,
  ) as T;
  return isNamed ? changed : undefined;
}
