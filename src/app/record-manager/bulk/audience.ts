import type { StayRecord } from '../../records/record.model';

/** By the kinds of stay that are present: 1 single, 2 master, 3 child. */
const codes: Record<string, number | undefined> = { 1: 1, 2: 2, 3: 3, 123: 4, 12: 5, 13: 6, 23: 7 };

/** The audience that a stored message names when it is meant for exactly these kinds of stay; 0 for none of them. */
export function audienceOf(stays: Pick<StayRecord, 'guestinstancetypeId'>[]): number {
  const present = [1, 2, 3].filter((kind) =>
    stays.some(({ guestinstancetypeId }) => Number(guestinstancetypeId) === kind),
  );
  return codes[present.join('')] ?? 0;
}
