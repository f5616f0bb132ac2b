import type { Direction, Slice, SliceField, Zone } from '../../pivot.model';

export const zones: Zone[] = ['rows', 'columns', 'measures', 'reportFilters'];

/** Returns a list from a stored definition. It is empty if the definition contains something else there. */
export const listOf = <T>(list: T[] | undefined): T[] =>
  Array.isArray(list) ? list.filter((other) => other !== null) : [];

export const fieldsIn = (slice: Slice, zone: Zone): SliceField[] => listOf(slice[zone]);

/** The next sort direction after a click: ascending, descending, not sorted. */
export const nextDirection = (now: Direction | undefined): Direction | undefined =>
  now ? ({ asc: 'desc', desc: undefined } as const)[now] : 'asc';

/** Replaces or removes a field. */
export function replaced(slice: Slice, zone: Zone, field: SliceField, by?: SliceField): Slice {
  return { ...slice, [zone]: fieldsIn(slice, zone).flatMap((former) => (former === field ? (by ?? []) : former)) };
}

/**
 * Moves a field to a position in a zone, and removes it from the zone `from`. A field can be in only one of the zones for
 * groups and filters, and keeps its filter and order. In addition, it can be used for several measures.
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
    for (const zone of groupings) if (next[zone]) next[zone] = fieldsIn(next, zone).filter((other) => !isTwin(other));
  }
  return { ...next, [to]: fieldsIn(next, to).toSpliced(place, 0, entry) };
}
