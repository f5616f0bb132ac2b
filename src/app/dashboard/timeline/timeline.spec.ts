/*
 * Checks the calculations behind the timeline without rendering it: positions on the time axis,
 * sections and lines of stays, free nights, calendar columns, colors, the length of a requested
 * period and the parsing of saved views. Most cases share a week that starts on 4 March 2024 and
 * build their stays and units with small helpers.
 */
import { DateTime } from 'luxon';

import { barColors, luminance, solidColors } from '../../shared/page/colors';
import type { DashboardItem, DashboardRow } from '../dashboard.model';
import { periodOf } from '../period';
import { readView } from '../views/saved-views';
import { createCalendar } from './calendar';
import { axisOf, minuteOf, percentOf, placeOf, sectionsOf, spanOf } from './geometry';
import { freeUnits, layOut } from './row-layout';

const from = (day: string, periodLength = 7) => ({ start: DateTime.fromISO(day, { zone: 'utc' }), periodLength });
const axis = axisOf(from('2024-03-04'));
/**
 * Start and end are given as day and time in March 2024, such as 04T15:00. Further fields override
 * the defaults, including the dates.
 */
const stay = (start: string, end: string, more: Partial<DashboardItem> = {}): DashboardItem => ({
  type: 'guest-stay',
  display: 'range',
  start: `2024-03-${start}:00`,
  end: `2024-03-${end}:00`,
  ...more,
});
const unit = (...items: DashboardItem[]): DashboardRow => ({ customerTabletid: 1, label: '1', items });

test("the position of a bar isn't limited to the period", () => {
  // The stay begins 3 days before the axis and lasts 5 days. On 7 days, that is -3/7 = -42.86 %
  // and 5/7 = 71.43 %.
  expect(placeOf(spanOf(sectionsOf(stay('01T00:00', '06T00:00')))!, axis)).toEqual({ x: -42.86, width: 71.43 });
});

// In these weeks, daylight saving time begins or ends in America, Europe and New Zealand.
test.each(['2024-03-08', '2024-03-29', '2024-04-05'])(
  'in the week from %s, noon of the fourth day is exactly in the middle',
  (day) => {
    // Noon of the fourth day is 3.5 of 7 days, even if one of the days before has 23 or 25 hours.
    // The same moment is written once in UTC and once as local time without an offset, and both
    // have to give 50.
    const noon = DateTime.fromISO(day).plus({ days: 3 }).set({ hour: 12 });
    for (const written of [noon.toUTC().toISO()!, noon.toISO({ includeOffset: false })!])
      expect(percentOf(minuteOf(written), axisOf(from(day)))).toBe(50);
  },
);

// The stay lasts from the 5th to the 8th. A billing date on the 7th lies within it and adds no
// section, one on the 10th adds a section after the end. An unreadable end leaves no sections at
// all.
test.each<[Partial<DashboardItem>, string]>([
  [{ billTo: '2024-03-07' }, 'start'],
  [{ billTo: '2024-03-10' }, 'start billTo'],
  [
    { blockedFrom: '2024-03-04', blockedUntil: '2024-03-09', billTo: '2024-03-09' },
    'blockedFrom start billTo blockedUntil',
  ],
  [{ end: 'soon' }, ''],
])('an item with the dates %j has sections without gaps', (dates, expected) => {
  const sections = sectionsOf(stay('05T15:00', '08T11:00', dates));
  expect(sections.map(({ prop }) => prop).join(' ')).toBe(expected);
  // Each section has to begin exactly where the one before it ends.
  expect(sections.slice(1).map((section) => section.from)).toEqual(sections.slice(0, -1).map((section) => section.to));
});

test("consecutive stays share a line, overlapping stays don't", () => {
  // The second stay begins four hours after the first has ended, so both fit on one line. The
  // third begins on the 8th, while the second lasts until the 9th, so it needs a lower line.
  const row = unit(stay('04T15:00', '06T11:00'), stay('06T15:00', '09T11:00'), stay('08T15:00', '10T11:00'));
  const [first, second, third] = layOut(row, { axis, shown: {}, condensed: false, narrow: false }).items;
  expect(second!.top).toBe(first!.top);
  expect(third!.top).toBeGreaterThan(first!.top);
});

test('counts the free units of each night without those in options, and only if the server sends free nights', () => {
  // The free nights are indexes from the start of the period, beginning with 0.
  const free = (customerTabletid: number, ...freeNights: number[]) => ({ ...unit(), customerTabletid, freeNights });
  const rows = [free(1, 0, 3, 4, 5, 6), free(3, 5, 6), free(2, 0, 1, 2)];
  const waiting = { ...unit(), customerTabletid: 0, withoutRoom: true };
  // Unit 2 is left out because it is in the set of options. Unit 1 is free in nights 0 and 3 to 6,
  // unit 3 in nights 5 and 6, which adds up to 1, 0, 0, 1, 1, 2, 2.
  expect(freeUnits([...rows, waiting], 7, new Set([2]))).toEqual([1, 0, 0, 1, 1, 2, 2]);
  const unknown = { ...unit(), customerTabletid: 4 };
  // A unit without free nights adds nothing to the counts. Only if no unit has them is the result
  // undefined instead of zeros.
  expect(freeUnits([free(1, 0, 2), unknown], 3, new Set())).toEqual([1, 0, 1]);
  expect(freeUnits([unknown, waiting], 3, new Set())).toBeUndefined();
});

test('the calendar shows weeks instead of days if the period is longer than 45 days', () => {
  expect(createCalendar(from('2024-01-16', 45)).columns).toHaveLength(45);
  // Weeks are counted from the first day of the period, not from Monday. The last one starts on 27
  // February and is cut off on 1 March, where the 46 days end: 16 in January, 29 in February and 1
  // in March.
  const { columns, months } = createCalendar(from('2024-01-16', 46));
  expect(columns.map(({ number }) => number).slice(-2)).toEqual(['20–26', '27–1']);
  expect(months.map(({ days }) => days)).toEqual([16, 29, 1]);
});

test('text has enough contrast on every background color', () => {
  const levels = ['00', '33', '55', '77', '99', 'cc', 'ff'];
  // This is the contrast ratio of WCAG, which asks for at least 4.5 for normal text. It is checked
  // for 7 × 7 × 7 = 343 colors.
  const contrast = (a: number, b: number) => (Math.max(a, b) + 0.05) / (Math.min(a, b) + 0.05);
  for (const color of levels.flatMap((r) => levels.flatMap((g) => levels.map((b) => `#${r}${g}${b}`)))) {
    expect(contrast(luminance(barColors(color).ink), luminance(color, 0xa0 / 255)), color).toBeGreaterThanOrEqual(4.5);
    expect(contrast(luminance(solidColors(color).ink), luminance(color)), color).toBeGreaterThanOrEqual(4.5);
  }
});

// Lengths of 0 and 9999 days are ignored in favor of the former 14 days. With a custom date, 365
// days are cut to 364 and reported as reduced.
test.each<[Parameters<typeof periodOf>[0], number, boolean]>([
  [{}, 14, false],
  [{ periodLength: 0 }, 14, false],
  [{ periodLength: 9999 }, 14, false],
  [{ periodLength: 364, selectedPeriod: 'customDate' }, 364, false],
  [{ periodLength: 365, selectedPeriod: 'customDate' }, 364, true],
])('after a period of 14 days, the request %j results in %i days', (request, periodLength, isReduced) => {
  expect(periodOf({ ...request, startDate: '2025-01-01' }, { periodLength: 14 })).toMatchObject({
    periodLength,
    isReduced,
  });
});

// The texts fail in different ways: broken JSON, values without a list as configuration, an entry
// that is null, and a filter that is a number.
test.each(['', '{', 'null', '7', '{}', '[null]', '{"config":[],"filter":3}'])(
  "the text %j isn't accepted as a view",
  (text) => {
    expect(readView(text)).toBeUndefined();
  },
);
