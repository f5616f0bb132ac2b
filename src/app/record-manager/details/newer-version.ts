import type { LabelValue } from '../../labels/label.model';
import { heldText } from '../../labels/label-values';
import { type RecordField, type RecordValues, sameValue } from '../../records/record-form/record-form';

/** What a form has to take over from a newer version of its record: all that the user hasn't changed since `stored`. */
export function newerValues(stored: RecordValues, entered: RecordValues, newer: RecordValues): Partial<RecordValues> {
  const changed = changedFields(stored, entered);
  return Object.fromEntries(
    fieldNames(newer)
      .filter((name) => !changed.includes(name))
      .map((name) => [name, newer[name]]),
  );
}

/** The fields that the user has changed. */
export const changedFields = (stored: RecordValues, entered: RecordValues): RecordField[] =>
  fieldNames(entered).filter((name) => !sameValue(entered[name], stored[name]));

/** All values of a version as text, by the names that the server uses in `asLoaded`; the empty ones are left out. */
export function versionText(values: RecordValues, labels: LabelValue[]): Record<string, string> {
  const fields = fieldNames(values).map((name) => [name, String(values[name] ?? '')]);
  return Object.fromEntries(
    [...fields, ...labels.map((label) => [labelName(label.tagId), heldText(label)])].filter(([, text]) => text),
  );
}

export const labelName = (tagId: number): string => `label ${tagId}`;

/** The number of nights follows from the dates. */
const fieldNames = (values: RecordValues) =>
  (Object.keys(values) as RecordField[]).filter((name) => name !== 'numberOfDays');
