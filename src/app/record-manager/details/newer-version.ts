import type { LabelValue } from '../../labels/label.model';
import { type RecordField, type RecordValues, sameValue } from '../../records/record-form/record-form';

export interface NewerValues {
  /** What the form has to show from now on. */
  taken: Partial<RecordValues>;
  /** What both the user, here and unsaved, and somebody else have changed: the form keeps what was entered. */
  clashes: RecordField[];
}

/** Brings a newer version of the record into the form: `stored` is the version that the form was filled from. */
export function newerValues(stored: RecordValues, entered: RecordValues, newer: RecordValues): NewerValues {
  const changed = changedFields(stored, entered);
  const unchanged = fieldNames(newer).filter((name) => !changed.includes(name));
  const clashes = changed.filter((name) => !sameValue(newer[name], stored[name]) && !sameValue(newer[name], entered[name]));
  return { taken: Object.fromEntries(unchanged.map((name) => [name, newer[name]])), clashes };
}

/** The fields that the user has changed. */
export const changedFields = (stored: RecordValues, entered: RecordValues): RecordField[] =>
  fieldNames(entered).filter((name) => !sameValue(entered[name], stored[name]));

/** The number of nights follows from the dates. */
const fieldNames = (values: RecordValues) => (Object.keys(values) as RecordField[]).filter((name) => name !== 'numberOfDays');

const valueFields = [
  'valuebool',
  'valuestring',
  'valueint',
  'valuelist',
  'valuedate',
  'valueuser',
  'valuecontact',
  'valuecompany',
] as const;

/** A label's value as text; emptied and switched off mean the same as none. */
const held = (value: LabelValue | undefined): string =>
  valueFields.map((field) => (field === 'valuedate' ? value?.[field]?.slice(0, 10) : value?.[field]) || '').join('|');

const valueOf = (list: LabelValue[], id: number) => list.find(({ tagId }) => tagId === id);

/** The same for the label values: those that the user has changed stay as entered. */
export function newerLabels(stored: LabelValue[], entered: LabelValue[], newer: LabelValue[], offered: number[]): LabelValue[] {
  const changed = changedLabels(stored, entered, offered);
  const ids = new Set([...newer, ...entered, ...stored].map(({ tagId }) => tagId));
  return [...ids].flatMap((id) => valueOf(changed.includes(id) ? entered : newer, id) ?? []);
}

/** The labels whose values the user has changed: only offered ones can be. */
export const changedLabels = (stored: LabelValue[], entered: LabelValue[], offered: number[]): number[] =>
  offered.filter((id) => held(valueOf(entered, id)) !== held(valueOf(stored, id)));
