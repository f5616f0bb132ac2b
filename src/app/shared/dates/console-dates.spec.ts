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

  it.each([
    ['3/5', '2027-03-05'],
    [' 03/05/2024 ', '2024-03-05'],
    ['3-5-24', '2024-03-05'],
    ['12-31', '2026-12-31'],
    ['01-15', '2027-01-15'],
    ['12-31-2024', '2024-12-31'],
    ['3.5.24', '2024-03-05'],
    ['0305', '2027-03-05'],
    ['030524', '2024-03-05'],
    ['March 5, 2024', '2024-03-05'],
    ['2024-03-05', '2024-03-05'],
  ])('takes %j, typed in January 2027, for that day, 00:00 UTC', (typed, day) => {
    vi.useFakeTimers({ now: new Date('2027-01-05T12:00:00Z') });
    expect(read(typed)!.toISO()).toBe(`${day}T00:00:00.000Z`);
    vi.useRealTimers();
  });

  it.each([
    ...['12', '2024', '2024-12', '12:30', '12+01', '13/5', '13-5', '2/30', 'soon'],
    ...['01/0', '01/05/2', '01/05/202', '0105202'],
  ])('takes %j for no day', (typed) => {
    expect(dates.isValid(read(typed)!)).toBe(false);
  });

  it.each<[string, Record<string, string | true>, number]>([
    ['12/31', { today: '2027-01-05', first: '2026-12-28' }, 2026],
    ['12/28', { today: '2027-01-05' }, 2026],
    ['1/5', { today: '2027-12-28' }, 2028],
    ['12/20', { first: '2027-01-01', held: '2027-02-01' }, 2027],
    ['12/30/27', { first: '2028-01-04' }, 2027],
    ['12/31', { first: '2027-01-01' }, 2027],
    ['5/31', { first: '2027-09-01' }, 2028],
    ['5/31', { first: '2027-06-01' }, 2028],
    ['5/31', { first: '2027-06-10' }, 2028],
    ['9/27', { first: '2029-09-20' }, 2029],
    ['1/5', { today: '2027-12-30', coming: true }, 2028],
    ['12/20', { today: '2027-12-30', coming: true }, 2027],
    ['5/31', { today: '2027-09-01', coming: true }, 2028],
    ['2/29', { today: '2027-12-28', coming: true }, 2028],
    ['10/1', { today: '2027-04-10', past: true }, 2026],
    ['12/30', { today: '2027-12-27', past: true }, 2027],
    ['1/1', { today: '2027-12-28', past: true }, 2027],
    ['12/31', { today: '2027-12-28', past: true, first: '2027-12-01' }, 2027],
    ['12/30', {}, 2026],
    ['1/4', { held: '2028-01-03' }, 2028],
    ['12/30', { held: '2028-01-03' }, 2027],
    ['7/27', { held: '2026-08-27' }, 2026],
    ['2/29', { held: '2028-02-20' }, 2028],
    ['2/29', { held: '2027-02-20' }, NaN],
    ['2/29', { held: '2027-12-20' }, 2028],
    ['3/1', { held: '2028-02-29' }, 2028],
    ['1/8', { held: '2026-12-30', first: '2027-01-05' }, 2027],
    ['11/20', { today: '2027-02-10', held: '2027-03-01', coming: true }, 2027],
    ['11/20', { held: '2027-03-01' }, 2026],
    ['11/20', { today: '2027-12-28', held: '2027-12-14', coming: true }, 2027],
    ['3/1', { today: '2026-12-28', held: '2026-10-01', past: true }, 2026],
    ['1/1', { today: '2026-12-28', held: '2026-12-01', past: true }, 2026],
    ['12/30', { held: '1955-05-01', birthday: true }, 1955],
    ['5/1/55', { birthday: true }, 1955],
  ])('takes %s, typed in 2027, for the year that is meant: %j', (typed, { today = '2027-06-15', ...about }, year) => {
    vi.useFakeTimers({ now: new Date(`${today as string}T12:00:00Z`) });
    (dates as ConsoleDateAdapter).about = () =>
      Object.fromEntries(Object.entries(about).map(([name, date]) => [name, date === true || pickedDay(date)]));
    expect(read(typed)!.year).toBe(year);
    vi.useRealTimers();
  });

  it('shows a day with the month first, and takes an empty field for none', () => {
    expect(dates.format(read('3/5/2024')!, formats.display.dateInput)).toBe('03/05/2024');
    expect(read(' ')).toBeNull();
  });
});
