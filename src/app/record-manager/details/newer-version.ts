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
  // The number of nights follows from the dates.
  const names = (Object.keys(newer) as RecordField[]).filter((name) => name !== 'numberOfDays');
  const unchanged = names.filter((name) => sameValue(entered[name], stored[name]));
  const clashes = names.filter(
    (name) => !unchanged.includes(name) && !sameValue(newer[name], stored[name]) && !sameValue(newer[name], entered[name]),
  );
  return { taken: Object.fromEntries(unchanged.map((name) => [name, newer[name]])), clashes };
}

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

/** The same for the label values: those that the user has changed stay as entered. Only offered ones can have been changed. */
export function newerLabels(stored: LabelValue[], entered: LabelValue[], newer: LabelValue[], offered: number[]): LabelValue[] {
  const of = (list: LabelValue[], id: number) => list.find(({ tagId }) => tagId === id);
  const ids = new Set([...newer, ...entered, ...stored].map(({ tagId }) => tagId));
  return [...ids].flatMap((id) => {
    const isChanged = offered.includes(id) && held(of(entered, id)) !== held(of(stored, id));
    return of(isChanged ? entered : newer, id) ?? [];
  });
}
