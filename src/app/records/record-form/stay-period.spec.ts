/*
 * Checks that arrival, departure and length follow each other in a real form, first from dates to
 * number, then from number to departure, then with unusable numbers. Each test runs twice, for
 * nights and for days. The tables are written in nights, and `extra` is added where a number
 * enters or leaves the form.
 */
import { DateTime } from 'luxon';

import { dayText } from '../../shared/dates/days';
import { recordForm } from './record-form';
import { countNights, keepPeriod } from './stay-period';

/**
 * A fixed zone keeps the results independent of the machine's own zone and its clock changes.
 */
const day = (text: string) => DateTime.fromISO(text, { zone: 'utc' });

describe.each([
  ['nights', 0],
  ['days', 1],
])('the form of a stay that counts %s', (_word, extra) => {
  const opened = () => {
    const form = recordForm();
    keepPeriod(form, () => extra);
    return { form, ...form.controls };
  };

  // A departure one day early gives -1 + 1 = 0 nights, and two days early gives -2 + 1 = -1. Other
  // rows cross a leap day, a month's end and a year's end.
  it.each([
    ['2026-03-05', '2026-03-08', 3],
    ['2026-03-05', '2026-03-05', 0],
    ['2026-03-05', '2026-03-04', 0],
    ['2026-03-05', '2026-03-03', -1],
    ['2028-02-28', '2028-03-01', 2],
    ['2026-03-07', '2026-03-09', 2],
    ['2026-10-24', '2026-11-02', 9],
    ['2026-12-30', '2027-01-02', 3],
  ])('counts the period from %s to %s', (from, to, nights) => {
    const { SessionStartDate, SessionEndDate, numberOfDays } = opened();
    SessionStartDate.setValue(day(from));
    SessionEndDate.setValue(day(to));
    expect(numberOfDays.value).toBe(nights + extra);
  });

  it.each([
    ['2026-03-05', 3, '2026-03-08'],
    ['2026-03-07', 1, '2026-03-08'],
    ['2026-03-05', -1, '2026-03-04'],
    ['2028-02-27', 3, '2028-03-01'],
    ['2026-10-31', 2, '2026-11-02'],
    ['2026-12-30', 365, '2027-12-30'],
  ])('computes the departure for the arrival %s and %d nights', (from, nights, to) => {
    const { SessionStartDate, SessionEndDate, numberOfDays } = opened();
    SessionStartDate.setValue(day(from));
    // When counting days, 3 nights are entered as 4, and `keepPeriod` subtracts the 1 again before
    // adding to the arrival.
    numberOfDays.setValue(nights + extra);
    expect(dayText(SessionEndDate.value!)).toBe(to);
  });

  it('keeps the departure if the number is empty or invalid', () => {
    const { form, SessionStartDate, SessionEndDate, numberOfDays } = opened();
    SessionStartDate.setValue(day('2026-03-05'));
    SessionEndDate.setValue(day('2026-03-08'));
    // Null and 2.5 fail the integer check. 1e15 passes it, but the resulting date is invalid, so
    // the departure is kept as well.
    for (const unusable of [null, 2.5, 1e15]) {
      numberOfDays.setValue(unusable);
      expect(dayText(SessionEndDate.value!)).toBe('2026-03-08');
    }
    countNights(form, extra);
    expect(numberOfDays.value).toBe(3 + extra);
  });
});
