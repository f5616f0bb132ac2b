/*
 * Checks that `withinDays` compares days as texts, but moments by the midnights of the zone.
 */
import { expect, test } from 'vitest';

import { withinDays } from './days.ts';

// Auckland is 13 hours ahead of UTC here, so its March 31st begins at 11:00 UTC on the 30th.
test.each([
  ['America/New_York', ['2027-03-31T04:00:00.000Z', '2027-04-01T03:59:59.999Z']],
  ['Pacific/Auckland', ['2027-03-30T11:00:00.000Z', '2027-03-31T10:59:59.999Z']],
])('in %s, a single day contains itself and the moments from midnight to midnight', (zone, [first, last]) => {
  const stored = ['2027-03-30', '2027-03-31', '2027-04-01', first!, last!];
  expect(stored.filter(withinDays(zone, '2027-03-31', '2027-03-31'))).toEqual(['2027-03-31', first, last]);
  expect(stored.filter(withinDays(zone, '2027-04-01'))).toEqual(['2027-04-01']);
  expect(stored.filter(withinDays(zone, null, '2027-03-30'))).toEqual(['2027-03-30']);
});
