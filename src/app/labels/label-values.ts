import { isOn } from '../core/stored-values.model';
import type { EmployeeRecord } from '../core/users.service';
import { byText } from '../shared/lists/by-text';
import { maySignIn } from '../shared/pickers/active-users';
import { type Label, type LabelListValue, type LabelValue, LabelValueType, type ValuedLabel } from './label.model';

/** The stays that a label names by one code, where it names several kinds. */
const stayKinds: Record<number, number[]> = { 4: [1, 2, 3], 5: [1, 2], 6: [1, 3], 7: [2, 3] };

/** "contact", the kind of a stay, or nothing: everybody. */
export type GuestType = 'contact' | number | string | null | undefined;

/** Whether the label belongs on the form of this kind of record. */
export function isFor(label: Label, guestType: GuestType): boolean {
  if (!guestType) return true;
  if (guestType === 'contact') return !isOn(label.isguestinstance);
  const audience = Number(label.guestinstancetypeId ?? 0);
  return !audience || (stayKinds[audience] ?? [audience]).includes(Number(guestType));
}

/** A number 0 is a value; a switched-off yes/no and an emptied text are none. */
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

/** The label as a host gets it: with every value field, empty where there is none. */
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

/** Those of the labels that hold a value. */
export const holding = (labels: readonly Label[], values: ReadonlyMap<number, LabelValue>): ValuedLabel[] =>
  labels
    .filter((label) => holdsValue(label, values.get(label.tagId)))
    .map((label) => valued(label, values.get(label.tagId)));

/** What a label holds, as text; emptied and switched off mean the same as none, a number 0 does not. */
export function heldText(value: LabelValue): string {
  const { valuebool, valuestring, valueint, valuedate, valueuser, valuelist, valuecontact, valuecompany } = value;
  if (valuebool) return 'yes';
  const held =
    valuestring || valuedate?.slice(0, 10) || valueint || valueuser || valuelist || valuecontact || valuecompany;
  // A server that fills in every field sends 0 for what is no number, and the switch with it.
  return String(held || (valueint === 0 && (valuebool ?? null) === null ? 0 : ''));
}

export interface FieldGroup {
  name: string;
  labels: Label[];
}

/** Groups whose name is a whole number come first, the others as their first label does. */
export function grouped(labels: Label[]): FieldGroup[] {
  const groups = Object.groupBy(labels, ({ tagGroupName }) => tagGroupName ?? '');
  return Object.entries(groups).map(([name, members]) => ({
    name,
    labels: members!.sort((one, other) => (one.order ?? NaN) - (other.order ?? NaN) || 0),
  }));
}

/** So few that a key pressed meanwhile is heard at once. */
const fieldsAtOnce = 16;

/** How many fields of each group to draw after those that are there: the open groups' next ones; nothing when all are. */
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

/** What a list label offers, by name, and the value that the field already holds. */
export const choicesOf = (label: Label, held?: unknown): LabelListValue[] =>
  (label.values ?? [])
    .filter(({ active, valuename, tagvalueId }) => (isOn(active) || tagvalueId === held) && valuename)
    .sort(byText(({ valuename }) => valuename));

/** Staff who can still sign in, and whoever the field already names. */
export const choosableUsers = (users: EmployeeRecord[], chosen: number | null | undefined): EmployeeRecord[] =>
  users.filter((user) => user.userId === chosen || maySignIn(user));
