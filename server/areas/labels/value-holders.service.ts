import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { foreignKey, type Link, type WhenDeleted } from '../../platform/dependents.ts';
import type { Collection, Store, Stored } from '../../platform/store.ts';

type Labelled = Stored & { labels: LabelValue[] };

/** Declares that the records of a collection have label values. These refer to their label, and some of them to a contact. */
export function holdsLabelValues<T extends Labelled>(collection: (store: Store) => Collection<T>): void {
  foreignKey('label value', collection, inValues('tagId'), 'set null');
  foreignKey('contact', collection, inValues('valuecontact'), 'set null');
}

/** The members of a filter's row that are needed to remove it. */
interface FilterRow {
  tagId?: number | null;
  connectorId?: number | null;
  numberOpenBrackets?: number | null;
  numberCloseBrackets?: number | null;
}

/**
 * Declares that a field of a collection's records holds a label filter. When a label is deleted or gets another type, its rows
 * are removed from the filter. If the filter decides who receives something, it must not become wider without notice: then pass
 * `{ refuse: 'A message filters by this label' }`.
 */
export function holdsLabelFilter<T extends Stored>(
  collection: (store: Store) => Collection<T>,
  field: keyof T,
  whenDeleted: WhenDeleted<NoInfer<T>> = 'set null',
): void {
  const rowsOf = (record: T) => (record[field] ?? []) as FilterRow[];
  const link: Link<T> = {
    holders: (records, id) => records.filter((record) => rowsOf(record).some(({ tagId }) => tagId === id)),
    repoint: (record, id) => ({ [field]: withoutLabel(rowsOf(record), id) }) as Partial<T>,
  };
  foreignKey('label value', collection, link, whenDeleted);
}

/** Removes the rows of one label from a filter. Their brackets and connectors move to the neighbouring rows. */
export function withoutLabel<Row extends FilterRow>(rows: readonly Row[], tagId: number): Row[] {
  const left = rows.map((row) => ({ ...row }));
  const opens = (row: Row) => Number(row.numberOpenBrackets ?? 0);
  const closes = (row: Row) => Number(row.numberCloseBrackets ?? 0);
  for (let place = left.length - 1; place >= 0; place--) {
    if (Number(left[place]!.tagId) !== tagId) continue;
    const [before, gone, after] = [left[place - 1], left.splice(place, 1)[0]!, left[place]];
    const opened = opens(gone) - closes(gone);
    if (before && opened < 0) before.numberCloseBrackets = closes(before) - opened;
    if (after && opened > 0) after.numberOpenBrackets = opens(after) + opened;
    if (after && (opened > 0 || (!opened && (!before || gone.connectorId === 2)))) after.connectorId = gone.connectorId;
  }
  return left;
}

/** A link through a record's label values. `member` is the member of each value that holds the id. */
export function inValues<T extends Stored>(member: 'tagId' | 'valuecontact', field = 'labels' as keyof T): Link<T> {
  const valuesOf = (record: T) => (record[field] ?? []) as LabelValue[];
  return {
    holders: (collection, id) => collection.filter((record) => valuesOf(record).some((value) => value[member] === id)),
    repoint: (record, from, to) => {
      const kept = valuesOf(record).filter((value) => value[member] !== from);
      const pointing = valuesOf(record).filter((value) => value[member] === from);
      const moved = to ? pointing.map((value) => ({ ...value, [member]: to })) : [];
      // A record has one value for each label.
      const added = moved.filter(({ tagId }) => !kept.some((value) => value.tagId === tagId));
      return { [field]: [...kept, ...added] } as Partial<T>;
    },
  };
}
