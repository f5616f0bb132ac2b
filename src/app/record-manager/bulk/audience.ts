import type { StayRecord } from '../../records/record.model';

/** The audience codes by the types of stay that they include. 1: single stays, 2: master stays, 3: child stays. */
const codes: Record<string, number | undefined> = { 1: 1, 2: 2, 3: 3, 123: 4, 12: 5, 13: 6, 23: 7 };

/** The code by which a stored message names its audience, for these types of stay. 0 if the stays have no known type. */
export function audienceOf(stays: Pick<StayRecord, 'guestinstancetypeId'>[]): number {
  const present = [1, 2, 3].filter((kind) =>
    stays.some(({ guestinstancetypeId }) => Number(guestinstancetypeId) === kind),
  );
  return codes[present.join('')] ?? 0;
}
