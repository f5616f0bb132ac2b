import { Refusal } from './refusal.ts';
import type { Collection, Store, Stored } from './store.ts';

/** What others hang on. "label value" is a label as far as its type goes: released also when that changes. */
export type Anchor =
  'stay' | 'contact' | 'room' | 'label' | 'label value' | 'financial list item' | 'discount template' | 'service';

/**
 * Whether a record goes with what it hangs on, stays and lets go of it, or forbids the deletion with a sentence. One for which
 * there is no sentence goes too.
 */
export type WhenDeleted<T> = 'remove' | 'let go' | { refuse: string | ((record: T, store: Store) => string) };

/** Where a record keeps the id of what it hangs on. */
export interface Link<T extends Stored> {
  holders(collection: Collection<T>, id: number, anchor: Anchor): readonly T[];
  /** The change that makes the record point to `to` in place of `from`; null is nothing. */
  repoint(record: T, from: number, to: number | null, anchor: Anchor): Partial<T>;
  /** True when `to` had a record like it, which now stands for both. */
  absorb?(collection: Collection<T>, record: T, to: number): boolean;
}

interface Dependent {
  move(store: Store, from: number, to: number): void;
  release(store: Store, id: number): void;
}

const dependents: Record<Anchor, Dependent[]> = {
  stay: [],
  contact: [],
  room: [],
  label: [],
  'label value': [],
  'financial list item': [],
  'discount template': [],
  service: [],
};

/**
 * Says that the records of a collection hang on a stay, a contact, a room or a label. Write one line for each such
 * field, right below the collection; merging and deleting know nothing else of an area:
 *
 *     hangsOn('stay', charges, inField('stayId'), { refuse: 'This stay has charges' });
 *     hangsOn('stay', documents, inField('stayId'), 'remove');
 *     hangsOn('room', tasks, inField('roomId'), 'let go');
 *
 * A merge always takes them along. A collection with label values says `holdsLabelValues(collection)` instead, one
 * with a label filter `holdsLabelFilter(collection, field)`.
 */
export function hangsOn<T extends Stored>(
  anchor: Anchor,
  collection: (store: Store) => Collection<T>,
  link: Link<NoInfer<T>>,
  whenDeleted: WhenDeleted<NoInfer<T>>,
): void {
  const move = (store: Store, from: number, to: number | null) => {
    for (const record of link.holders(collection(store), from, anchor)) {
      if (to !== null && link.absorb?.(collection(store), record, to)) continue;
      collection(store).update(record.id, link.repoint(record, from, to, anchor));
    }
  };
  const release = (store: Store, id: number) => {
    if (whenDeleted === 'let go') return move(store, id, null);
    for (const record of link.holders(collection(store), id, anchor)) {
      const { refuse = '' } = whenDeleted === 'remove' ? {} : whenDeleted;
      const why = typeof refuse === 'string' ? refuse : refuse(record, store);
      if (why) throw new Refusal(400, why);
      collection(store).remove(record.id);
    }
  };
  dependents[anchor].push({ move, release });
}

/** For a merge: everything that hung on `from` hangs on `to`. */
export function moveDependents(store: Store, anchor: Anchor, from: number, to: number): void {
  for (const { move } of dependents[anchor]) move(store, from, to);
}

/** Before a deletion: afterwards nothing hangs on the record any more, or this has refused and changed nothing. */
export function releaseDependents(store: Store, anchor: Anchor, id: number): void {
  store.transaction(() => {
    for (const { release } of dependents[anchor]) release(store, id);
  });
}

/** A field that holds the id. */
export const inField = <T extends Stored>(field: keyof T): Link<T> => ({
  holders: (collection, id) => collection.by(field, id as T[keyof T]),
  repoint: (_record, _from, to) => ({ [field]: to }) as Partial<T>,
});

/**
 * A field that holds the id, where an anchor has at most one record, or one of those that are the same. When a merge brings two
 * together, the target's stands and takes from the other those fields of `fill` that it has empty.
 */
export const onceInField = <T extends Stored>(
  field: keyof T,
  { isSame = () => true, fill }: { isSame?: (one: T, other: T) => boolean; fill: (keyof T)[] },
): Link<T> => ({
  ...inField(field),
  absorb(collection, moved, to) {
    const standing = collection.by(field, to as T[keyof T]).find((other) => isSame(other, { ...moved, [field]: to }));
    if (!standing) return false;
    const filled = Object.fromEntries(fill.map((name) => [name, standing[name] ?? moved[name]]));
    collection.update(standing.id, filled as Partial<T>);
    collection.remove(moved.id);
    return true;
  },
});

/** A field that holds a list of ids. */
export const inList = <T extends Stored>(field: keyof T): Link<T> => ({
  holders: (collection, id) =>
    collection.filter((record) => Boolean((record[field] as number[] | undefined)?.includes(id))),
  repoint: (record, from, to) =>
    ({
      [field]: [...new Set((record[field] as number[]).flatMap((id) => (id === from ? (to ?? []) : id)))],
    }) as Partial<T>,
});

/** The field `subject`, which holds kind and id, as in "stay 42". */
export const inSubject = <T extends Stored & { subject: string }>(): Link<T> => ({
  holders: (collection, id, anchor) => collection.by('subject', `${anchor} ${id}`),
  repoint: (_record, _from, to, anchor) => ({ subject: `${anchor} ${to}` }) as Partial<T>,
});
