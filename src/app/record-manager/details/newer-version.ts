import type { LabelValue } from '../../labels/label.model';
import { type RecordField, type RecordValues, sameValue } from '../../records/record-form/record-form';

/** What a form has to take over from a newer version of its record: all that the user hasn't changed since `stored`. */
export function newerValues(stored: RecordValues, entered: RecordValues, newer: RecordValues): Partial<RecordValues> {
  const changed = changedFields(stored, entered);
  return Object.fromEntries(fieldNames(newer).filter((name) => !changed.includes(name)).map((name) => [name, newer[name]]));
}

/** The label values of the form from then on. */
export function newerLabels(stored: LabelValue[], entered: LabelValue[], newer: LabelValue[], offered: number[]): LabelValue[] {
  const changed = changedLabels(stored, entered, offered);
  const ids = new Set([...newer, ...entered, ...stored].map(({ tagId }) => tagId));
  return [...ids].flatMap((id) => valueOf(changed.includes(id) ? entered : newer, id) ?? []);
}

/** The fields that the user has changed. */
export const changedFields = (stored: RecordValues, entered: RecordValues): RecordField[] =>
  fieldNames(entered).filter((name) => !sameValue(entered[name], stored[name]));

/** The labels whose values the user has changed: only offered ones can be. */
export const changedLabels = (stored: LabelValue[], entered: LabelValue[], offered: number[]): number[] =>
  offered.filter((id) => held(valueOf(entered, id)) !== held(valueOf(stored, id)));

/** All values of a version as text, by the names that the server uses in `asLoaded`; the empty ones are left out. */
export function versionText(values: RecordValues, labels: LabelValue[]): Record<string, string> {
  const fields = fieldNames(values).map((name) => [name, String(values[name] ?? '')]);
  return Object.fromEntries([...fields, ...labels.map((label) => [labelName(label.tagId), held(label)])].filter(([, text]) => text));
}

export const labelName = (tagId: number): string => `label ${tagId}`;

/** The number of nights follows from the dates. */
const fieldNames = (values: RecordValues) => (Object.keys(values) as RecordField[]).filter((name) => name !== 'numberOfDays');

const valueOf = (list: LabelValue[], id: number) => list.find(({ tagId }) => tagId === id);

/** A label's value as text; emptied and switched off mean the same as none, the number 0 doesn't. */
function held(value: LabelValue | undefined): string {
  const { valuebool, valuestring, valueint, valuelist, valuedate, valueuser, valuecontact, valuecompany } = value ?? {};
  const others = [valuebool, valuestring, valuelist, valuedate?.slice(0, 10), valueuser, valuecontact, valuecompany];
  return [valueint ?? '', ...others.map((each) => each || '')].join('');
}
