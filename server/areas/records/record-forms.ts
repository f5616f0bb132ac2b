import { isDeepStrictEqual } from 'node:util';

import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { isOn } from '../../platform/read.ts';
import type { Caller } from '../../platform/credentials.ts';
import type { Collection, Store } from '../../platform/store.ts';
import { labelChanges, writeHistory, type Transaction } from '../labels/history.service.ts';
import { withLabels, type SentLabels } from '../labels/label-values.service.ts';
import { labels } from '../labels/labels.service.ts';
import { changesInWords, contactFields, readFields, stayFields, type RecordField } from './record-fields.ts';
import { contacts, stays, type Contact, type Stay } from './records.service.ts';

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

/** What a record's form was filled with, as it is stored. */
export function loadedValues<T extends Contact | Stay>({ fields }: RecordForm<T>, from: T): Record<string, unknown> {
  return Object.fromEntries([...fields.map(({ key }) => [key, from[key]]), ...from.labels.map((value) => [`label ${value.tagId}`, value])]);
}

export interface Saved {
  /** Absent when nothing has changed. */
  transaction: Transaction | undefined;
  /** The titles of fields that somebody else had changed since the form was filled, and that now hold this form's value. */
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
  const isEdited = (key: string, value: unknown) => !loaded || !isSame(value, loaded[key]);
  const read = Object.entries(readFields(form.fields, sent.fields, { store, customerId: caller.customer.id }));
  const values = Object.fromEntries(read.filter(([key, value]) => isEdited(key, value)));
  const editedLabels = [...ownLabels(store, form, sent.labels)].filter(([tagId, value]) => isEdited(`label ${tagId}`, value));

  const after = { ...stored, ...values, labels: withLabels(stored.labels, new Map<number, LabelValue | undefined>(editedLabels)) };
  const changes = [...changesInWords(store, form.fields, stored, after), ...labelChanges(store, stored.labels, after.labels)];
  const transaction = writeHistory(store, caller, form.subject, stored.id, changes);
  if (transaction) form.collection(store).update(stored.id, after);
  const replaced = form.fields.filter(({ key }) => key in values && loaded && !isSame(stored[key], loaded[key]));
  return { transaction, replaced: replaced.map(({ title }) => title) };
}

/** An emptied text is no value. */
const isSame = (one: unknown, other: unknown): boolean => isDeepStrictEqual(one || null, other || null);
