import { TestBed } from '@angular/core/testing';
import { DateAdapter, MAT_DATE_FORMATS, type MatDateFormats } from '@angular/material/core';
import type { DateTime } from 'luxon';

import { type ConsoleDateAdapter, provideConsoleDates } from './console-dates';
import { pickedDay } from './days';

describe('a date field', () => {
  let dates: DateAdapter<DateTime>;
  let formats: MatDateFormats;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideConsoleDates()] });
    dates = TestBed.inject<DateAdapter<DateTime>>(DateAdapter);
    formats = TestBed.inject<MatDateFormats>(MAT_DATE_FORMATS);
  });

  const read = (typed: string) => dates.parse(typed, formats.parse.dateInput);
  const thisYear = new Date().getUTCFullYear();

  it.each([
    ['3/5', `${thisYear}-03-05`],
    [' 03/05/2024 ', '2024-03-05'],
    ['3-5-24', '2024-03-05'],
    ['12-31', `${thisYear}-12-31`],
    ['01-15', `${thisYear}-01-15`],
    ['12-31-2024', '2024-12-31'],
    ['3.5.24', '2024-03-05'],
    ['0305', `${thisYear}-03-05`],
    ['030524', '2024-03-05'],
    ['March 5, 2024', '2024-03-05'],
    ['2024-03-05', '2024-03-05'],
  ])('takes %j for that day, 00:00 UTC', (typed, day) => {
    expect(read(typed)!.toISO()).toBe(`${day}T00:00:00.000Z`);
  });

  it.each(['12', '2024', '2024-12', '12:30', '12+01', '13/5', '13-5', '2/30', 'soon'])(
    'takes %j for no day',
    (typed) => {
      expect(dates.isValid(read(typed)!)).toBe(false);
    },
  );

  const known = (hints: object) =>
    Object.fromEntries(
      Object.entries(hints).map(([name, one]) => [name, typeof one === 'string' ? pickedDay(one) : (one as boolean)]),
    );

  it.each([
    ['12/30', { latest: '2027-01-04' }, 2026],
    ['1/20', { latest: '2027-01-04' }, 2027],
    ['12/30/27', { latest: '2027-01-04' }, 2027],
    ['1/5', { earliest: '2027-12-30' }, 2028],
    ['12/20', { earliest: '2027-12-30' }, 2027],
    ['12/31', { first: '2027-01-01', latest: '2027-01-04' }, 2027],
    ['12/31', { first: '2026-12-01', latest: '2027-01-04' }, 2026],
    ['5/31', { first: '2027-09-01' }, 2028],
    ['5/31', { first: '2027-06-01' }, 2028],
    ['5/31', { first: '2027-06-10' }, 2027],
    ['5/31', { earliest: '2027-09-01' }, 2027],
    ['12/30', {}, 2027],
    ['9/27', { first: '2029-09-20' }, 2029],
    ['2/29', { earliest: '2027-12-28' }, 2028],
    ['1/4', { near: '2028-01-03' }, 2028],
    ['12/30', { near: '2028-01-03' }, 2027],
    ['7/27', { near: '2026-08-27' }, 2026],
    ['2/29', { near: '2028-02-20' }, 2028],
    ['2/29', { near: '2027-02-20' }, NaN],
    ['2/29', { near: '2027-12-20' }, 2028],
    ['3/1', { near: '2028-02-29' }, 2028],
    ['11/20', { near: '2027-03-01', earliest: '2027-02-10' }, 2027],
    ['11/20', { near: '2027-03-01' }, 2026],
    ['3/1', { near: '2026-10-01', latest: '2026-12-28' }, 2026],
    ['12/30', { near: '1955-05-01', isBirthday: true }, 1955],
    ['5/1/55', { isBirthday: true }, 1955],
  ])('takes %s, typed in 2027, for the year that is meant: %j', (typed, hints, year) => {
    vi.useFakeTimers({ now: new Date('2027-06-15T12:00:00Z') });
    (dates as ConsoleDateAdapter).hints = () => known(hints);
    expect(read(typed)!.year).toBe(year);
    vi.useRealTimers();
  });

  it('shows a day with the month first, and takes an empty field for none', () => {
    expect(dates.format(read('3/5/2024')!, formats.display.dateInput)).toBe('03/05/2024');
    expect(read(' ')).toBeNull();
  });
});
