/*
 * Narrows and regroups lists of placeholders, by hidden titles, by search conditions or for use in
 * an option block. Each function returns a new outer array and puts shortened lists into copies of
 * the groups, while the entries taken over stay the same objects as in the input. Limits by
 * message type share one check of an entry's `module` list.
 */
import type { PlaceholderGroup } from './placeholder.model';

/** The conditions that limit the offered entries. */
export interface Narrowing {
  search: string;
  module?: number | null;
  valueType?: number | null;
}

const includeOptions: PlaceholderGroup = { title: 'Include Options', value: 'includeOptions' };

/**
 * Removes hidden groups and entries from copies of the groups. The entries themselves aren't copied, because reports store the
 * entered values in them.
 */
export function hostGroups(groups: PlaceholderGroup[], partlyHidden: string[], hidden: string[]): PlaceholderGroup[] {
  return groups
    .filter(({ title }) => !hidden.includes(title))
    .map((group) =>
      group.title === 'Option Fields' && partlyHidden.includes(group.title)
        ? { ...group, values: [includeOptions] }
        : copyOf(group),
    );
}

/**
 * An empty search, and a null or 0 for the other two conditions, limit nothing. Titles of groups
 * with `values` aren't searched, so "room" doesn't find the contents of a group called Room.
 */
export function filterList(groups: PlaceholderGroup[], { search, module, valueType }: Narrowing): PlaceholderGroup[] {
  const part = search.toLowerCase();
  const fits = (entry: PlaceholderGroup) =>
    entry.title.toLowerCase().includes(part) &&
    isOfferedFor(entry, module) &&
    (!valueType || entry.tagValueTypeId === valueType);
  return groups.flatMap((group) => {
    if (!group.values) return fits(group) ? [group] : [];
    const values = group.values.filter(fits);
    // A group is dropped when no entry is left, or when its own `module` excludes the type,
    // whatever its entries say.
    return values.length && isOfferedFor(group, module) ? [{ ...group, values }] : [];
  });
}

const blockTitles = ['option fields', 'room', 'building info', 'option info'];
const messageType = { guest: 1, room: 5 };

/** Returns copies of the groups whose entries can be part of an option block. */
export function blockGroups(groups: PlaceholderGroup[]): PlaceholderGroup[] {
  const labels = groups.find(({ title }) => title === 'Labels')?.values ?? [];
  return groups
    .filter(({ title }) => blockTitles.includes(title.toLowerCase()))
    .map(({ values = [], ...group }) => {
      const isNew = (label: PlaceholderGroup) => !values.some(({ value }) => value === label.value);
      // A label without a `module` list isn't added, and neither is one whose `value` the Room
      // group already has.
      const more =
        group.title === 'Room' ? labels.filter((label) => names(label, messageType.room) && isNew(label)) : [];
      const own = group.title === 'Building Info' ? values.filter((value) => names(value, messageType.guest)) : values;
      return { ...group, values: [...own, ...more] };
    });
}

/**
 * Gives undefined, not false, without a `module` list. `isOfferedFor` turns that into true, while
 * the filters in `blockGroups` treat it as no match.
 */
const names = ({ module }: PlaceholderGroup, type: number) =>
  module?.some((moduleType) => Number(moduleType) === Number(type));
const isOfferedFor = (entry: PlaceholderGroup, type: number | null | undefined) =>
  !type || (names(entry, type) ?? true);
const copyOf = (group: PlaceholderGroup) => (group.values ? { ...group, values: [...group.values] } : group);
