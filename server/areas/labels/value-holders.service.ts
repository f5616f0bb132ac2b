import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { hangsOn, type Link } from '../../platform/dependents.ts';
import type { Collection, Store, Stored } from '../../platform/store.ts';

type Labelled = Stored & { labels: LabelValue[] };

/** Says that a collection's records carry label values: those hang on their label, and some on a contact. */
export function holdsLabelValues<T extends Labelled>(collection: (store: Store) => Collection<T>): void {
  hangsOn('label', collection, inValues('tagId'), 'let go');
  hangsOn('contact', collection, inValues('valuecontact'), 'let go');
}

const inValues = <T extends Labelled>(field: 'tagId' | 'valuecontact'): Link<T> => ({
  holders: (collection, id) => collection.filter(({ labels }) => labels.some((value) => value[field] === id)),
  repoint: ({ labels }, from, to) => {
    const kept = labels.filter((value) => value[field] !== from);
    const moved = to ? labels.filter((value) => value[field] === from).map((value) => ({ ...value, [field]: to })) : [];
    // A record has one value for each label.
    const added = moved.filter(({ tagId }) => !kept.some((value) => value.tagId === tagId));
    return { labels: [...kept, ...added] } as Partial<T>;
  },
});
