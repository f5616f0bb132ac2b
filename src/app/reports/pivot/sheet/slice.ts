import type { Direction, Slice, SliceField, Zone } from '../pivot.model';

export const zones: Zone[] = ['rows', 'columns', 'measures', 'reportFilters'];

/** A stored definition may hold anything where a list should be. */
export const listOf = <T>(list: T[] | undefined): T[] =>
  Array.isArray(list) ? list.filter((one) => one !== null) : [];

export const fieldsIn = (slice: Slice, zone: Zone): SliceField[] => listOf(slice[zone]);

/** Ascending, then descending, then neither. */
export const nextDirection = (now: Direction | undefined): Direction | undefined =>
  now ? ({ asc: 'desc', desc: undefined } as const)[now] : 'asc';

/** The slice with another field in place of this one, or without it. */
export function replaced(slice: Slice, zone: Zone, field: SliceField, by?: SliceField): Slice {
  return { ...slice, [zone]: fieldsIn(slice, zone).flatMap((one) => (one === field ? (by ?? []) : one)) };
}

/**
 * Puts a field at a place of a zone, and takes it from the one that it comes `from`. It groups or filters in one place only,
 * where its filter and order follow it; a measure it may be beside that, and several times.
 */
export function moved(
  slice: Slice,
  field: SliceField,
  from: Zone | undefined,
  to: Zone,
  place: number,
  aggregation: string,
): Slice {
  const groupings = zones.filter((zone) => zone !== 'measures');
  const isTwin = ({ uniqueName }: SliceField) => uniqueName === field.uniqueName;
  const next = from ? replaced(slice, from, field) : { ...slice };
  let entry = field;
  if (to === 'measures') {
    if (from !== to) entry = { uniqueName: field.uniqueName, aggregation };
  } else {
    entry = groupings.flatMap((zone) => fieldsIn(slice, zone)).find(isTwin) ?? { uniqueName: field.uniqueName };
    for (const zone of groupings) if (next[zone]) next[zone] = fieldsIn(next, zone).filter((one) => !isTwin(one));
  }
  return { ...next, [to]: fieldsIn(next, to).toSpliced(place, 0, entry) };
}
