import { parsedList } from '../../core/stored-values.model';
import { type BuildingRoom, leaseFields } from '../../labels/label.model';

/** The start and end of a room's lease. Its label values may be in any order. */
export function leaseDates({ tagValues }: Pick<BuildingRoom, 'tagValues'>): { start?: string; end?: string } {
  const values = parsedList<{ refsystemfieldId: number; valuedate?: string }>(tagValues);
  const dayOf = (field: number) =>
    values.find((value) => Number(value.refsystemfieldId) === field)?.valuedate?.slice(0, 10);
  return { start: dayOf(leaseFields.start), end: dayOf(leaseFields.end) };
}
