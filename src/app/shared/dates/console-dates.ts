import { Injectable, type Provider } from '@angular/core';
import { DateAdapter, MAT_DATE_FORMATS } from '@angular/material/core';
import {
  LuxonDateAdapter,
  MAT_LUXON_DATE_ADAPTER_OPTIONS,
  MAT_LUXON_DATE_FORMATS,
} from '@angular/material-luxon-adapter';
import { DateTime } from 'luxon';

import { nights, today } from './days';

/** What is known of a day that is typed without its year. */
export interface DayHints {
  /** The day that the field held. */
  near?: DateTime | null;
  /** The day on which the period begins that ends with this one. */
  first?: DateTime | null;
  earliest?: DateTime | null;
  latest?: DateTime | null;
  /** Somebody's birthday stays in its year, and "5/1/55" is 1955. */
  isBirthday?: boolean;
}

/** A chosen day is 00:00 UTC of that day. */
@Injectable()
export class ConsoleDateAdapter extends LuxonDateAdapter {
  /** Asked before anything that is typed is read. */
  hints = (): DayHints => ({});

  override today(): DateTime {
    return today();
  }

  /** Reads "3-5-24", "3.5.24", "3 5" and "0305" like "3/5/24" and "3/5". */
  override parse(value: unknown, formats: string | string[]): DateTime | null {
    if (typeof value !== 'string') return super.parse(value, formats);
    const hints = this.hints();
    const typed = value.trim();
    const parts = /^(\d\d?)[-./ ](\d\d?)(?:[-./ ](\d+))?$/.exec(typed) ?? /^(\d\d)(\d\d)(\d\d|\d{4})?$/.exec(typed);
    if (parts) {
      const [month, day, year] = parts.slice(1) as [string, string, string | undefined];
      if (!year) return inMeantYear(Number(month), Number(day), hints);
      const read = super.parse(`${month}/${day}/${year}`, formats)!;
      return hints.isBirthday && year.length === 2 && read > today() ? read.minus({ years: 100 }) : read;
    }
    // The kit reads parts of a date and times too: "12" would be noon of today, "12+01" an hour earlier.
    return /^\d(?!\d{3}-\d\d-\d\d$)/.test(typed) ? this.invalid() : super.parse(typed, formats);
  }
}

/**
 * The day that was meant by one typed without its year: the nearest to the one that the field held, else that of this year. A few
 * days too early or too late is a mistake, or meant; most of a year is neither. What has a `first` day doesn't end months before
 * it, nor on the eve: from "9/1" to "5/31" are nine months, and to "8/31" a whole year.
 */
export function inMeantYear(
  month: number,
  date: number,
  { near, first, earliest, latest, isBirthday }: DayHints,
): DateTime {
  // Where a year has no February 29, March 1 stands for it until the year is found.
  const inYear = (year: number) => DateTime.utc(year).plus({ months: month - 1, days: date - 1 });
  const distance = (day: DateTime) => Math.abs(nights(near!, day));
  const thisYear = (near ?? today()).year;
  let day = inYear(thisYear);
  if (near && !isBirthday)
    for (const other of [inYear(thisYear - 1), inYear(thisYear + 1)]) if (distance(other) < distance(day)) day = other;

  const leeway = { months: near ? 1 : 6 };
  const isTooEarly = () =>
    first
      ? day < first.minus({ months: 1 }) || day.hasSame(first.minus({ days: 1 }), 'day')
      : earliest && day < earliest.minus(leeway);
  const before = inYear(day.year - 1);
  if (isTooEarly()) while (isTooEarly()) day = inYear(day.year + 1);
  else if (latest && day > latest.plus(leeway) && !(first && before < first)) day = before;
  return DateTime.utc(day.year, month, date);
}

/** How dates are typed and shown in every date field. */
export const provideConsoleDates = (): Provider[] => [
  { provide: MAT_LUXON_DATE_ADAPTER_OPTIONS, useValue: { useUtc: true, defaultOutputCalendar: 'gregory' } },
  { provide: DateAdapter, useClass: ConsoleDateAdapter },
  {
    provide: MAT_DATE_FORMATS,
    useValue: {
      parse: {
        ...MAT_LUXON_DATE_FORMATS.parse,
        dateInput: ['L/d', 'L/d/yy', 'L/d/yyyy', 'DDD'],
      },
      display: {
        ...MAT_LUXON_DATE_FORMATS.display,
        dateInput: 'LL/dd/yyyy',
        monthYearLabel: 'LLL yyyy',
        dateA11yLabel: 'DDD',
        monthYearA11yLabel: 'LLLL yyyy',
      },
    },
  },
];
