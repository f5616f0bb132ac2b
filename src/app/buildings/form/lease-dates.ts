import { parsedList } from '../../core/stored-values.model';
import type { BuildingRoom } from '../../labels/label.model';

const [leaseStart, leaseEnd] = [516, 515];

/** The days of a room's lease, wherever they stand among its values. */
export function leaseDates({ tagValues }: Pick<BuildingRoom, 'tagValues'>): { start?: string; end?: string } {
  const values = parsedList<{ refsystemfieldId: number; valuedate?: string }>(tagValues);
  const dayOf = (field: number) =>
    values.find((one) => Number(one.refsystemfieldId) === field)?.valuedate?.slice(0, 10);
  return { start: dayOf(leaseStart), end: dayOf(leaseEnd) };
}
