/*
 * Checks that repeated due dates and moved reminders keep their local hour in New York when the
 * clocks change, and that a skipped hour or a short month doesn't shift later dates. Results are
 * compared as stored text, so the offset from UTC is checked too.
 */
import { expect, test } from 'vitest';

import type { TaskSchedule } from '../../../../src/app/tasks/task.model.ts';
import { inZone, movedWith, occurrenceAt, storedMoment } from './dates.ts';

const newYork = (moment: string) => inZone(moment, 'America/New_York');

test.each<[string, TaskSchedule, string, string[]]>([
  [
    'the hour holds when the clocks go forward',
    { repeatCount: 1, repeatType: 'day' },
    '2030-03-09T09:00',
    ['2030-03-09T09:00:00-05:00', '2030-03-10T09:00:00-04:00'],
  ],
  [
    'an hour that is skipped moves only its own day',
    { repeatCount: 1, repeatType: 'day' },
    '2030-03-09T02:30',
    ['2030-03-09T02:30:00-05:00', '2030-03-10T03:30:00-04:00', '2030-03-11T02:30:00-04:00'],
  ],
  [
    'a short month moves only its own day',
    { repeatCount: 1, repeatType: 'month' },
    '2030-01-31T10:00',
    ['2030-01-31T10:00:00-05:00', '2030-02-28T10:00:00-05:00', '2030-03-31T10:00:00-04:00'],
  ],
  [
    'weekdays are those at the property, also late in the evening',
    { repeatCount: 2, repeatType: 'week', repeatWeekdays: ['thu', 'mon'] },
    '2030-10-30T22:00',
    ['2030-10-31T22:00:00-04:00', '2030-11-11T22:00:00-05:00', '2030-11-14T22:00:00-05:00'],
  ],
  [
    'weekdays that have passed begin in the next week',
    { repeatCount: 3, repeatType: 'week', repeatWeekdays: ['mon'] },
    '2030-01-04T08:00',
    ['2030-01-07T08:00:00-05:00', '2030-01-28T08:00:00-05:00'],
  ],
])('%s', (_name, schedule, start, expected) => {
  // The position in `expected` serves as the index of the occurrence. In the Thursday and Monday
  // case, the start is a Wednesday, so index 0 falls one day later, and index 1 on the Monday two
  // weeks on, 12 days after the start.
  expect(expected.map((_due, index) => storedMoment(occurrenceAt(schedule, newYork(start), index)))).toEqual(expected);
});

test('a reminder on the evening before keeps its hour when the clocks change', () => {
  // The due date moves by 7 calendar days but only 167 hours, so adding elapsed time would give
  // 17:00.
  const moved = movedWith(newYork('2030-03-02T18:00'), newYork('2030-03-03T09:00'), newYork('2030-03-10T09:00'));
  expect(storedMoment(moved)).toBe('2030-03-09T18:00:00-05:00');
});
