/*
 * Checks the calculation of schedules with fixed days in place of the real clock: the moments that
 * became due in a period, monthly repeats, the period around a record's dates, the coming runs and
 * the conversion to a time zone. Small builders create triggers that hold just the fields a case
 * needs.
 */
import { expect, test } from 'vitest';

import type { StoredTimeTrigger } from '../workflow-rule.service.ts';
import { clockIn, comingDays, dueDays, isDueOn, staticWindow, windowFrom } from './schedule.ts';

/**
 * The ids of the interval units, as `intervaltimetypeId` stores them.
 */
const [minutes, hours, days, weeks, months] = [1, 2, 3, 4, 5];
const every = (intervaltime: number, intervaltimetypeId: number, more: Partial<StoredTimeTrigger> = {}) =>
  ({ intervaldays: [] as string[], intervaltime, intervaltimetypeId, ...more }) as StoredTimeTrigger;
/**
 * A schedule by weekday has no interval and no dates here, just the names of its days and a time.
 */
const on = (...names: string[]) => every(0, 0, { intervaldays: names, starttimestatic: '07:00:00' });
/**
 * Equal start and end times leave one moment per day, whatever the interval is.
 */
const nine = { starttimestatic: '09:00:00', endtimestatic: '09:00:00' };
const from = (first: string, last?: string) => ({
  startdatestatic: `${first}T09:00:00`,
  enddatestatic: last && `${last}T09:00:00`,
});

// `since` is excluded and `now` is included, so a moment is not reported twice when one period
// follows another. A day contributes its latest moment only: between 08:00 and 13:30, a two-hour
// schedule passes 10:00 and 12:00, and 12:00 is expected. The columns leave out the year and
// month; 1 March 2027 is a Monday.
test.each<[name: string, trigger: StoredTimeTrigger, since: string, now: string, due: string[]]>([
  ['every day at nine, once', every(1, days, { ...nine, ...from('2027-03-01') }), '02T09:00', '03T09:00', ['03T09:00']],
  ['not a minute earlier', every(1, days, { ...nine, ...from('2027-03-01') }), '02T09:00', '03T08:59', []],
  [
    'each day that was missed, the latest first',
    every(1, days, { ...nine, ...from('2027-03-01') }),
    '02T09:00',
    '04T12:00',
    ['04T09:00', '03T09:00'],
  ],
  [
    'not after the last day',
    every(1, days, { ...nine, ...from('2027-03-01', '2027-03-02') }),
    '02T09:00',
    '04T12:00',
    [],
  ],
  [
    'every third day',
    every(3, days, { ...nine, ...from('2027-03-01') }),
    '01T09:00',
    '07T12:00',
    ['07T09:00', '04T09:00'],
  ],
  ['every week', every(1, weeks, { ...nine, ...from('2027-03-01') }), '01T09:00', '09T12:00', ['08T09:00']],
  ['on weekdays, without dates', on('Monday', 'Friday'), '01T07:00', '08T07:00', ['08T07:00', '05T07:00']],
  [
    'every two hours between two times, the last of them',
    every(2, hours, { ...from('2027-03-01'), starttimestatic: '08:00:00', endtimestatic: '18:00:00' }),
    '02T08:00',
    '02T13:30',
    ['02T12:00'],
  ],
  [
    'once a day where both times are the same',
    every(30, minutes, { ...nine, ...from('2027-03-01') }),
    '02T09:00',
    '02T20:00',
    [],
  ],
])('the days on which a schedule is due: %s', (_name, trigger, since, now, due) => {
  const moments = dueDays(trigger, `2027-03-${since}`, `2027-03-${now}`).map(({ at }) => at);
  // The order matters to `toEqual`, so this also checks that the latest day comes first.
  expect(moments).toEqual(due.map((moment) => `2027-03-${moment}`));
});

test('a monthly schedule keeps the day of its start, or takes the last day of a shorter month', () => {
  const trigger = every(1, months, from('2027-01-31'));
  const isDue = (day: string) => isDueOn(trigger, day, staticWindow(trigger));
  // The schedule starts on the 31st. 28 February is due as the last day of its month, but 28 March
  // is not, because March has a 31st. April ends on the 30th, so that day is due.
  expect(['2027-02-28', '2027-03-28', '2027-03-31', '2027-04-30'].map(isDue)).toEqual([true, false, true, true]);
});

// `end` is the record's own end day, and `last` is the expected last day of the period, where null
// means that it stays open.
test.each<[name: string, trigger: StoredTimeTrigger, end: string | null, last: string | null]>([
  ['a schedule without an end is due on one day only', every(1, days), null, '2027-03-13'],
  ['also where the record has no day for its end', every(1, days, { enddatefieldId: 203 }), null, '2027-03-13'],
  ['with an end, it is repeated until then', every(1, days), '2027-03-24', '2027-03-24'],
  ['weekdays go on', on('Monday'), null, null],
])('the period of a record: %s', (_name, trigger, end, last) => {
  // The start moves back by one week, from 20 to 13 March. The end has no offset, so 24 March
  // stays as it is.
  const weekBefore = { startdateoffset: -1, startDateOffsetTypeId: weeks, enddateoffset: null };
  expect(windowFrom({ ...trigger, ...weekBefore }, '2027-03-20', end)).toEqual({ first: '2027-03-13', last });
});

test('the next runs of a schedule start with the next time that is due today', () => {
  const shift = every(2, hours, {
    ...from('2027-03-01', '2027-03-03'),
    starttimestatic: '08:00',
    endtimestatic: '18:00',
  });
  // At 13:30 the next two-hour step from 08:00 is 14:00. The following day starts again at 08:00,
  // and the end date stops the list there.
  expect(comingDays(shift, '2027-03-02T13:30').map(({ at }) => at)).toEqual(['2027-03-02T14:00', '2027-03-03T08:00']);
  // A moment equal to the present one is not a coming run, in contrast to `dueDays`, which
  // includes it. 18:00 is the last step of the last day, so nothing is left.
  expect(comingDays(shift, '2027-03-03T18:00')).toEqual([]);
});

test("times are converted to the property's time zone", () => {
  // New York is five hours behind UTC in January, so 04:59 falls on the previous day, and here
  // also in the previous year.
  expect(clockIn('America/New_York', Date.parse('2027-01-01T04:59:00Z'))).toBe('2026-12-31T23:59');
});
