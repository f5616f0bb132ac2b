import { Refusal } from './refusal.ts';
import type { Collection, Store, Stored } from './store.ts';

/**
 * Kinds of records to which others refer (the targets of foreign keys). "label value" covers records that hold a value of a
 * label: these are also released when the label gets another type, because the values don't fit any more.
 */
export type Anchor =
  'stay' | 'contact' | 'room' | 'label' | 'label value' | 'financial list item' | 'discount template' | 'service';

/**
 * What happens to a record when the record that it refers to is deleted: it is deleted too ("remove"), it stays with an empty
 * reference ("set null"), or it prevents the deletion (`refuse`, with the sentence for the user). If `refuse` gives an empty
 * text for a record, that record is deleted too.
 */
export type WhenDeleted<T> = 'remove' | 'set null' | { refuse: string | ((record: T, store: Store) => string) };

/** Where a record stores the id of the other one. Use `inField`, `inList`, `onceInField` or `inSubject`. */
export interface Link<T extends Stored> {
  holders(collection: Collection<T>, id: number, anchor: Anchor): readonly T[];
  /** The change by which the record refers to `to` instead of `from`. Null clears the reference. */
  repoint(record: T, from: number, to: number | null, anchor: Anchor): Partial<T>;
  /** For a merge: true when `to` already had an equal record, and both are now joined in that one. */
  absorb?(collection: Collection<T>, record: T, to: number, store: Store): boolean;
}

interface Dependent {
  anchor: Anchor;
  move(store: Store, from: number, to: number): void;
  release(store: Store, id: number): void;
}

const dependents: Dependent[] = [];
const dependentsOf = (anchor: Anchor) => dependents.filter((dependent) => dependent.anchor === anchor);

/**
 * Declares a foreign key: the records of this collection refer to a stay, a contact, a room or a label. Write one line for
 * each such field, right below the collection. Merging and deleting records rely on these lines alone:
 *
 *     foreignKey('stay', invoiceItems, inField('stayId'), { refuse: 'This stay has charges' });
 *     foreignKey('stay', documents, inField('stayId'), 'remove');
 *     foreignKey('room', tasks, inField('roomId'), 'set null');
 *
 * When two records are merged, all references move to the one that stays. For label values, write
 * `holdsLabelValues(collection)` instead, and for a label filter `holdsLabelFilter(collection, field)`.
 */
export function foreignKey<T extends Stored>(
  anchor: Anchor,
  collection: (store: Store) => Collection<T>,
  link: Link<NoInfer<T>>,
  whenDeleted: WhenDeleted<NoInfer<T>>,
): void {
  const move = (store: Store, from: number, to: number | null) => {
    for (const record of link.holders(collection(store), from, anchor)) {
      if (to !== null && link.absorb?.(collection(store), record, to, store)) continue;
      collection(store).update(record.id, link.repoint(record, from, to, anchor));
    }
  };
  const release = (store: Store, id: number) => {
    if (whenDeleted === 'set null') return move(store, id, null);
    const refuse = whenDeleted === 'remove' ? '' : whenDeleted.refuse;
    for (const record of link.holders(collection(store), id, anchor)) {
      const why = typeof refuse === 'string' ? refuse : refuse(record, store);
      if (why) throw new Refusal(400, why);
      collection(store).remove(record.id);
    }
  };
  dependents.push({ anchor, move, release });
}

/** For a merge: all references to `from` become references to `to`. */
export function moveDependents(store: Store, anchor: Anchor, from: number, to: number): void {
  for (const { move } of dependentsOf(anchor)) move(store, from, to);
}

/** Call it before a deletion. It removes all references to the record, or throws a `Refusal` and changes nothing. */
export function releaseDependents(store: Store, anchor: Anchor, id: number): void {
  store.transaction(() => {
    for (const { release } of dependentsOf(anchor)) release(store, id);
  });
}

/** The id stands in this field. */
export const inField = <T extends Stored>(field: keyof T): Link<T> => ({
  holders: (collection, id) => collection.by(field, id as T[keyof T]),
  repoint: (_record, _from, to) => ({ [field]: to }) as Partial<T>,
});

/**
 * The id stands in this field, and there must be only one such record (or only one among equal ones, by `isSame`). When a merge
 * brings two together, the record of the merge's target is kept. Its empty fields named in `fill` are taken from the other one.
 */
export const onceInField = <T extends Stored>(
  field: keyof T,
  { isSame = () => true, fill }: { isSame?: (a: T, b: T) => boolean; fill: (keyof T)[] },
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

/** The id stands in a list in this field. */
export const inList = <T extends Stored>(field: keyof T): Link<T> => ({
  holders: (collection, id) =>
    collection.filter((record) => Boolean((record[field] as number[] | undefined)?.includes(id))),
  repoint: (record, from, to) =>
    ({
      [field]: [...new Set((record[field] as number[]).flatMap((id) => (id === from ? (to ?? []) : id)))],
    }) as Partial<T>,
});

/** The id stands in the field `subject` together with its kind, as in "stay 42". */
export const inSubject = <T extends Stored & { subject: string }>(): Link<T> => ({
  holders: (collection, id, anchor) => collection.by('subject', `${anchor} ${id}`),
  repoint: (_record, _from, to, anchor) => ({ subject: `${anchor} ${to}` }) as Partial<T>,
});
