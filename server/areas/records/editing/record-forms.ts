import { isDeepStrictEqual } from 'node:util';

import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { isOn } from '../../../platform/read.ts';
import type { Caller } from '../../../platform/credentials.ts';
import type { Collection, Store } from '../../../platform/store.ts';
import { labelChanges, writeHistory, type Transaction } from '../../history/history.service.ts';
import { withLabels, type SentLabels } from '../../labels/label-values.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { changesInWords, contactFields, readFields, stayFields, type RecordField } from '../record-fields.ts';
import { contacts, stays, type Contact, type Stay } from '../records.service.ts';

/** What a form edits of one kind of record. A stay's form edits its contact too. */
export interface RecordForm<T extends Contact | Stay> {
  subject: 'contact' | 'stay';
  collection(store: Store): Collection<T>;
  fields: RecordField<T>[];
}

export const contactForm: RecordForm<Contact> = { subject: 'contact', collection: contacts, fields: contactFields };
export const stayForm: RecordForm<Stay> = { subject: 'stay', collection: stays, fields: stayFields };

/** The labels that belong to this kind of record, of those that were sent. */
export function ownLabels(store: Store, { subject }: { subject: string }, sent: SentLabels): SentLabels {
  const ofStay = subject === 'stay';
  return new Map([...sent].filter(([tagId]) => isOn(labels(store).get(tagId)?.isguestinstance) === ofStay));
}

/** What a record's form was filled with, as it is stored: fields by the name that the form gives them. */
export function loadedValues<T extends Contact | Stay>({ fields }: RecordForm<T>, from: T): Record<string, unknown> {
  const labelValues = from.labels.map((value) => [labelName(value.tagId), value]);
  return Object.fromEntries([...fields.map(({ name, key }) => [name, from[key]]), ...labelValues]);
}

export interface Saved {
  /** Absent when nothing has changed. */
  transaction: Transaction | undefined;
  /** What somebody else had changed since the form was filled, and what now holds this form's value, by title. */
  replaced: string[];
}

/**
 * Stores what was edited. A form sends every field: one that still holds what was `loaded` is left as it is stored now,
 * so that a colleague's change to another field isn't undone.
 */
export function saveForm<T extends Contact | Stay>(
  store: Store,
  caller: Caller,
  form: RecordForm<T>,
  stored: T,
  sent: { fields: Record<string, unknown>; labels: SentLabels; loaded: Record<string, unknown> | undefined },
): Saved {
  const { loaded } = sent;
  const isEdited = (name: string, value: unknown) => !loaded || !isSame(value, loaded[name]);
  const isReplaced = (name: string, before: unknown, now: unknown) =>
    loaded && !isSame(before, loaded[name]) && !isSame(before, now);
  const read = readFields(form.fields, sent.fields, { store, customerId: caller.customer.id });
  const edited = form.fields.filter(({ name, key }) => key in read && isEdited(name, read[key]));
  const editedLabels = [...ownLabels(store, form, sent.labels)].filter(([tagId, value]) =>
    isEdited(labelName(tagId), value),
  );

  const values = Object.fromEntries(edited.map(({ key }) => [key, read[key]]));
  const after = {
    ...stored,
    ...values,
    labels: withLabels(stored.labels, new Map<number, LabelValue | undefined>(editedLabels)),
  };
  const changes = [
    ...changesInWords(store, form.fields, stored, after),
    ...labelChanges(store, stored.labels, after.labels),
  ];
  const transaction = writeHistory(store, caller, form.subject, stored.id, changes);
  if (transaction) form.collection(store).update(stored.id, after);
  const replaced = edited.filter(({ name, key }) => isReplaced(name, stored[key], read[key])).map(({ title }) => title);
  const replacedLabels = editedLabels
    .filter(([id, value]) =>
      isReplaced(
        labelName(id),
        stored.labels.find(({ tagId }) => tagId === id),
        value,
      ),
    )
    .map(([id]) => labels(store).get(id)!.tagName);
  return { transaction, replaced: [...replaced, ...replacedLabels] };
}

const labelName = (tagId: number): string => `label ${tagId}`;

/** An emptied text is no value. */
const isSame = (one: unknown, other: unknown): boolean => isDeepStrictEqual(one || null, other || null);
