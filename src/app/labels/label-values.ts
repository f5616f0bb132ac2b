import { isOn } from '../core/stored-values.model';
import type { EmployeeRecord } from '../core/users.service';
import { byText } from '../shared/lists/by-text';
import { maySignIn } from '../shared/pickers/active-users';
import { type Label, type LabelListValue, type LabelValue, LabelValueType, type ValuedLabel } from './label.model';

/** The types of stay for each audience code that includes several types. */
const stayKinds: Record<number, number[]> = { 4: [1, 2, 3], 5: [1, 2], 6: [1, 3], 7: [2, 3] };

/** "contact", or the type of a stay. Undefined or null means all records. */
export type GuestType = 'contact' | number | string | null | undefined;

/** Whether the label is shown for this type of record. */
export function isFor(label: Label, guestType: GuestType): boolean {
  if (!guestType) return true;
  if (guestType === 'contact') return !isOn(label.isguestinstance);
  const audience = Number(label.guestinstancetypeId ?? 0);
  return !audience || (stayKinds[audience] ?? [audience]).includes(Number(guestType));
}

/** Whether the label has a value. The number 0 is a value. An unchecked yes/no and an empty text aren't. */
export const holdsValue = (label: Label, value: Omit<LabelValue, 'tagId'> | undefined): value is LabelValue =>
  Boolean(
    value &&
    (value.valuebool ||
      value.valueint ||
      (value.valueint === 0 && label.tagValueTypeId === LabelValueType.number) ||
      value.valuestring ||
      value.valuedate ||
      value.valueuser ||
      value.valuelist ||
      value.valuecontact ||
      value.valuecompany),
  );

/** A label with its value. All value fields are present, and null if they are empty. */
export const valued = (label: Label, value: LabelValue | undefined): ValuedLabel => ({
  ...label,
  value: value?.value,
  valueint: value?.valueint ?? null,
  valuestring: value?.valuestring ?? null,
  valuebool: value?.valuebool ?? null,
  valuedate: value?.valuedate ?? null,
  valueuser: value?.valueuser ?? null,
  valuelist: value?.valuelist ?? null,
  valuecontact: value?.valuecontact ?? null,
  valuecompany: value?.valuecompany ?? null,
  functionalValue: value?.functionalValue ?? null,
  customerguestinstanceId: value?.customerguestinstanceId ?? null,
  customertabletId: value?.customertabletId ?? null,
});

/** Returns those labels that have a value, with their values. */
export const holding = (labels: readonly Label[], values: ReadonlyMap<number, LabelValue>): ValuedLabel[] =>
  labels
    .filter((label) => holdsValue(label, values.get(label.tagId)))
    .map((label) => valued(label, values.get(label.tagId)));

/**
 * A label's value as text, for comparisons. It is empty for a missing value, an empty text and an unchecked yes/no, but not for
 * the number 0.
 */
export function heldText(value: LabelValue): string {
  const { valuebool, valuestring, valueint, valuedate, valueuser, valuelist, valuecontact, valuecompany } = value;
  if (valuebool) return 'yes';
  const held =
    valuestring || valuedate?.slice(0, 10) || valueint || valueuser || valuelist || valuecontact || valuecompany;
  // Some servers fill in all fields of a value, so they send 0 for labels that aren't numbers. For these, `valuebool` is set
  // too.
  return String(held || (valueint === 0 && (valuebool ?? null) === null ? 0 : ''));
}

export interface FieldGroup {
  name: string;
  labels: Label[];
}

/**
 * Groups labels for the form. Groups with an integer as their name come first, the others in the order of their first labels.
 * (`Object.groupBy` sorts integer keys.)
 */
export function grouped(labels: Label[]): FieldGroup[] {
  const groups = Object.groupBy(labels, ({ tagGroupName }) => tagGroupName ?? '');
  return Object.entries(groups).map(([name, members]) => ({
    name,
    labels: members!.sort((a, b) => (a.order ?? NaN) - (b.order ?? NaN) || 0),
  }));
}

/** The number of fields to render in one step. It is small enough for the page to react to keys in between. */
const fieldsAtOnce = 16;

/**
 * The number of fields to render in each group after the next step. Only expanded groups get more. Undefined if all fields are
 * rendered.
 */
export function drawnNext(
  drawn: ReadonlyMap<string, number>,
  groups: FieldGroup[],
  open: ReadonlySet<string>,
): ReadonlyMap<string, number> | undefined {
  let left = fieldsAtOnce;
  const next = new Map(
    groups.map(({ name, labels }) => {
      const present = Math.min(drawn.get(name) ?? 0, labels.length);
      const more = open.has(name) ? Math.min(left, labels.length - present) : 0;
      left -= more;
      return [name, present + more];
    }),
  );
  return [...next].some(([name, count]) => count !== (drawn.get(name) ?? 0)) ? next : undefined;
}

/** The choices of a list label, sorted by name. The chosen value is included even if it is no longer active. */
export const choicesOf = (label: Label, held?: unknown): LabelListValue[] =>
  (label.values ?? [])
    .filter(({ active, valuename, tagvalueId }) => (isOn(active) || tagvalueId === held) && valuename)
    .sort(byText(({ valuename }) => valuename));

/** The users who can still sign in, and the user who is already chosen. */
export const choosableUsers = (users: EmployeeRecord[], chosen: number | null | undefined): EmployeeRecord[] =>
  users.filter((user) => user.userId === chosen || maySignIn(user));
