import { type Clock, type DateFormat, shownDate, shownPeriod } from './shown-date.model';

const afterMidnight = new Date(2026, 2, 5, 0, 6).toISOString();
const beforeMidnight = new Date(2026, 2, 5, 23, 30).toISOString();

it.each<[string, DateFormat, Clock | undefined, string]>([
  ['2026-03-05T23:59:00-10:00', 'day', undefined, '03/05/2026'],
  ['2026-03-05T00:00:00.000Z', 'namedDayAndYear', undefined, 'Thursday, March 5, 2026'],
  ['2026-03-05', 'longDay', 'local', 'Mar 5, 2026'],
  [afterMidnight, 'moment', undefined, '03/05/2026 @ 12:06am'],
  [beforeMidnight, 'longMoment', undefined, 'Mar 5, 2026 - 11:30 PM'],
  [afterMidnight, 'day', 'local', '03/05/2026'],
  [beforeMidnight, 'day', 'local', '03/05/2026'],
  ['2026-03-05 12:06:00', 'shortMoment', 'utc', '3/5/2026 @ 12:06pm'],
])('shows %s as %s', (stored, format, clock, shown) => expect(shownDate(stored, format, clock)).toBe(shown));

it('shows nothing for what is no date', () => {
  for (const none of [null, undefined, '', 'soon', '0000-00-00', '0000-00-00 00:00:00'])
    expect([shownDate(none), shownDate(none, 'moment')]).toEqual(['', '']);
});

it('names the first year of a period only where it is another', () => {
  expect(shownPeriod('2026-03-03', '2026-03-07')).toBe('Mar 3 – Mar 7, 2026');
  expect(shownPeriod('2026-12-21', '2027-01-05')).toBe('Dec 21, 2026 – Jan 5, 2027');
  expect(shownPeriod('2026-03-03', '2026-03-03')).toBe('Mar 3, 2026');
});
