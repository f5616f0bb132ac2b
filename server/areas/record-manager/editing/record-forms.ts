import { isDeepStrictEqual } from 'node:util';

import type { Call } from '../../../platform/endpoint.ts';
import { field, type Field } from '../../../platform/fields.ts';
import type { Collection, Store } from '../../../platform/store.ts';
import {
  changesOf,
  labelChanges,
  transactions,
  writeHistory,
  type Transaction,
} from '../../history/history.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { contacts, stays, type Contact, type Stay } from '../../records/records.service.ts';
import { replacedDays, roomsLeft } from '../../records/room-nights.service.ts';
import { contactFields, stayFields } from '../record-fields.ts';
import { checkContact, checkStayChange, checkUnlocked } from './rules.ts';
import { labelsOf, withLabels, type SentLabels } from './sent-labels.ts';

/** How the form of a stay or contact is validated and stored. The form of a stay contains the fields of its contact too. */
export interface RecordForm<T extends Contact | Stay> {
  subject: 'contact' | 'stay';
  collection(store: Store): Collection<T>;
  fields: { [K in keyof T]?: Field<unknown> };
  /** Throws an error if the change is not allowed. */
  check(call: Call, after: T, before: T): void;
  /** Further values that follow from the change and are stored with it. */
  beside?(call: Call, after: T, before: T): Partial<T>;
}

export const contactForm: RecordForm<Contact> = {
  subject: 'contact',
  collection: contacts,
  fields: contactFields,
  check: checkContact,
};
export const stayForm: RecordForm<Stay> = {
  subject: 'stay',
  collection: stays,
  fields: stayFields,
  check: checkStayChange,
  beside: ({ store }, after, before) => ({
    ...roomsLeft(store, before, after),
    replacedDays: replacedDays(store, before, after),
  }),
};

/**
 * The stored values with which a record's form is filled. A save sends them back as `asLoaded`, to find out what was edited.
 */
export function loadedValues<T extends Contact | Stay>({ fields }: RecordForm<T>, from: T): Record<string, unknown> {
  const labelValues = from.labels.map((value) => [labelName(value.tagId), value]);
  return Object.fromEntries([...keysOf(fields).map((key) => [key, from[key]]), ...labelValues]);
}

export const asLoaded = field.byName(field.unread()).optional();

interface Edit<T> {
  /** The values by field name. Unknown names are ignored. */
  values: { [K in keyof T]?: unknown };
  labels: SentLabels;
  loaded: Record<string, unknown> | null;
}

export interface Saved {
  /** The entry in the change history. Undefined if nothing has changed. */
  transaction: Transaction | undefined;
  /** The titles of fields that a colleague has changed since the form was loaded, and that this save has overwritten. */
  replaced: string[];
}

/**
 * Stores the edited fields of a form. A field that is missing or still equal to its `loaded` value is left alone, so that a
 * colleague's change to it isn't undone.
 */
export function saveForm<T extends Contact | Stay>(call: Call, form: RecordForm<T>, stored: T, edit: Edit<T>): Saved {
  const { store } = call;
  const { values, loaded } = edit;
  const isEdited = (name: string, value: unknown) => !loaded || !isSame(value, loaded[name]);
  const isReplaced = (name: string, before: unknown, now: unknown) =>
    loaded && !isSame(before, loaded[name]) && !isSame(before, now);
  const storedLabel = (id: number) => stored.labels.find(({ tagId }) => tagId === id);

  const edited = keysOf(form.fields).filter((key) => key in values && isEdited(key, values[key]));
  const editedLabels = [...labelsOf(store, form.subject, edit.labels)].filter(([id, value]) =>
    isEdited(labelName(id), value),
  );
  const after = {
    ...stored,
    ...Object.fromEntries(edited.map((key) => [key, values[key]])),
    labels: withLabels(call, stored.labels, new Map(editedLabels)),
  };
  const changes = [
    ...changesOf(store, form.fields, stored, after),
    ...labelChanges(store, stored.labels, after.labels),
  ];
  const replaced = [
    ...edited.filter((key) => isReplaced(key, stored[key], values[key])).map((key) => form.fields[key]!.parts.title!),
    ...editedLabels
      .filter(([id, value]) => isReplaced(labelName(id), storedLabel(id), value))
      .map(([id]) => labels(store).get(id)!.tagName),
  ];
  // A user whose save got no answer may save the same form again. Their own first save is no colleague's change.
  const history = transactions(store).by('subject', `${form.subject} ${stored.id}`);
  const isOwn = (title: string) =>
    history.findLast(({ details }) => details.some(({ fieldname }) => fieldname === title))?.userId === call.user.id;
  if (changes.length) {
    checkUnlocked(call);
    form.check(call, after, stored);
    form.collection(store).update(stored.id, { ...after, ...form.beside?.(call, after, stored) });
  }
  return {
    transaction: writeHistory(call, form.subject, stored, after, changes),
    replaced: replaced.filter((title) => !isOwn(title)),
  };
}

const keysOf = <T extends object>(table: T) => Object.keys(table) as (keyof T & string)[];

const labelName = (tagId: number): string => `label ${tagId}`;

/** Compares two values. An empty text equals null. */
const isSame = (one: unknown, other: unknown): boolean => isDeepStrictEqual(one || null, other || null);
