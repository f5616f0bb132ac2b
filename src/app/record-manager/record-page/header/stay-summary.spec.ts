/*
 * Checks the one-line summary of a stay, above all when its dates need a year.
 */
import type { StayRecord } from '../../../records/record.model';
import { staySummary } from './stay-summary';

// Seen from December 30, January 4 is 5 days away and needs no year, but the past January 2 is 362
// days away, so that period shows one. Room "0" counts as no room.
it.each<[string, string | null, string | null, string | null, string]>([
  ['a stay over New Year', 'B101', '2026-12-30', '2027-01-04', 'B101 · Dec 30 – Jan 4 · Reserved'],
  ['no room yet', '0', '2026-12-30', '2027-01-04', 'No unit · Dec 30 – Jan 4 · Reserved'],
  ['no dates yet', null, null, null, 'No unit · Reserved'],
  ['no departure', 'B101', '2026-12-30', null, 'B101 · Dec 30, 2026 · Reserved'],
  ['a day without a night', 'B101', '2026-12-30', '2026-12-30', 'B101 · Dec 30 · Reserved'],
  ['a stay of last winter', 'B101', '2026-01-02', '2026-01-05', 'B101 · Jan 2 – Jan 5, 2026 · Reserved'],
  ['a lease of thirteen months', 'B101', '2026-12-01', '2027-12-31', 'B101 · Dec 1, 2026 – Dec 31, 2027 · Reserved'],
])('sums up %s', (_what, locationNumber, SessionStartDate, SessionEndDate, text) => {
  const stay = { locationNumber, SessionStartDate, SessionEndDate, statusFlagDesc: 'Reserved' } as StayRecord;
  // Today is passed in, so the rows hold on any date.
  expect(staySummary(stay, '2026-12-30', 'Unit')).toBe(text);
});
