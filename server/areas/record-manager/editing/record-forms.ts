import { isDeepStrictEqual } from 'node:util';

import type { Call } from '../../../platform/endpoint.ts';
import { field, type Field } from '../../../platform/fields.ts';
import { changesOf, labelChanges, transactions } from '../../history/history.service.ts';
import { labels } from '../../labels/labels.service.ts';
import type { Contact, Stay } from '../../records/records.service.ts';
import { contactFields, stayFields } from '../record-fields.ts';
import { checkContact, checkStayChange, checkUnlocked } from './rules.ts';
import { labelsOf, withLabels, type SentLabels } from './sent-labels.ts';

/** How the form of a stay or contact is validated. The form of a stay contains the fields of its contact too. */
export interface RecordForm<T extends Contact | Stay> {
  subject: 'contact' | 'stay';
  fields: { [K in keyof T]?: Field<unknown> };
  /** Throws an error if the change is not allowed. */
  check(call: Call, after: T, before: T): void;
}

export const contactForm: RecordForm<Contact> = { subject: 'contact', fields: contactFields, check: checkContact };
export const stayForm: RecordForm<Stay> = { subject: 'stay', fields: stayFields, check: checkStayChange };

/**
 * The stored values with which a record's form is filled. A save sends them back as `asLoaded`, to find out what was edited.
 */
export function loadedValues<T extends Contact | Stay>({ fields }: RecordForm<T>, from: T): Record<string, unknown> {
  const labelValues = from.labels.map((value) => [labelName(value.tagId), value]);
  return Object.fromEntries([...keysOf(fields).map((key) => [key, from[key]]), ...labelValues]);
}

export const asLoaded = field.byName(field.unread()).optional();

interface Sent<T> {
  /** The values by field name. Unknown names are ignored. */
  values: { [K in keyof T]?: unknown };
  labels: SentLabels;
  loaded: Record<string, unknown> | null;
}

interface Edits<T> {
  /** Only what the user has edited, for `changeStay` or `changeContact`. */
  edited: Partial<T>;
  /** The titles of fields that a colleague has changed since the form was loaded, and that this save will overwrite. */
  replaced: string[];
}

/**
 * Finds the edited fields of a form, and checks the change. A field that is missing or still equal to its `loaded` value is left
 * out, so that a colleague's change to it isn't undone.
 */
export function readEdits<T extends Contact | Stay>(
  call: Call,
  form: RecordForm<T>,
  stored: T,
  { values, labels: sentLabels, loaded }: Sent<T>,
): Edits<T> {
  const { store } = call;
  const isEdited = (name: string, value: unknown) => !loaded || !isSame(value, loaded[name]);
  const isReplaced = (name: string, before: unknown, now: unknown) =>
    loaded && !isSame(before, loaded[name]) && !isSame(before, now);
  const storedLabel = (id: number) => stored.labels.find(({ tagId }) => tagId === id);

  const names = keysOf(form.fields).filter((key) => key in values && isEdited(key, values[key]));
  const editedLabels = [...labelsOf(store, form.subject, sentLabels)].filter(([id, value]) =>
    isEdited(labelName(id), value),
  );
  const edited = {
    ...Object.fromEntries(names.map((key) => [key, values[key]])),
    ...(editedLabels.length && { labels: withLabels(call, stored.labels, new Map(editedLabels)) }),
  } as Partial<T>;
  const after = { ...stored, ...edited };
  if (changesOf(store, form.fields, stored, after).length || labelChanges(store, stored.labels, after.labels).length) {
    checkUnlocked(call);
    form.check(call, after, stored);
  }
  const replaced = [
    ...names.filter((key) => isReplaced(key, stored[key], values[key])).map((key) => form.fields[key]!.parts.title!),
    ...editedLabels
      .filter(([id, value]) => isReplaced(labelName(id), storedLabel(id), value))
      .map(([id]) => labels(store).get(id)!.tagName),
  ];
  // A user whose save got no answer may save the same form again. Their own first save is no colleague's change.
  const history = transactions(store).by('subject', `${form.subject} ${stored.id}`);
  const isOwn = (title: string) =>
    history.findLast(({ details }) => details.some(({ fieldname }) => fieldname === title))?.userId === call.user.id;
  return { edited, replaced: replaced.filter((title) => !isOwn(title)) };
}

const keysOf = <T extends object>(table: T) => Object.keys(table) as (keyof T & string)[];

const labelName = (tagId: number): string => `label ${tagId}`;

/** Compares two values. An empty text equals null. */
const isSame = (a: unknown, b: unknown): boolean => isDeepStrictEqual(a || null, b || null);
