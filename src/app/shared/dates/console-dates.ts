import { Injectable, type Provider } from '@angular/core';
import { DateAdapter, MAT_DATE_FORMATS } from '@angular/material/core';
import {
  LuxonDateAdapter,
  MAT_LUXON_DATE_ADAPTER_OPTIONS,
  MAT_LUXON_DATE_FORMATS,
} from '@angular/material-luxon-adapter';
import { DateTime } from 'luxon';

import { today } from './days';

/** What is known about the day in a date field. This gives the year of a day that is typed without one. */
export interface FieldDays {
  /** The day that was in the field before. */
  held?: DateTime | null;
  /** For the last day of a period: the first day of that period. */
  first?: DateTime | null;
  /** The day is usually in the future. */
  coming?: boolean;
  /** The day is usually in the past. */
  past?: boolean;
  /** A birthday: a typed day without a year keeps the year of the field, and "5/1/55" is in 1955. */
  birthday?: boolean;
}

/** Reads the days that users type. A day is a `DateTime` of 00:00 UTC. */
@Injectable()
export class ConsoleDateAdapter extends LuxonDateAdapter {
  /** The field sets this function. It is called for each typed text. */
  about = (): FieldDays => ({});
  /** The last day that was typed without its year. */
  guessed: DateTime | null = null;

  override today(): DateTime {
    return today();
  }

  /** Reads "3-5-24", "3.5.24", "3 5" and "0305" like "3/5/24" and "3/5". */
  override parse(value: unknown, formats: string | string[]): DateTime | null {
    if (typeof value !== 'string') return super.parse(value, formats);
    const about = this.about();
    const typed = value.trim();
    const parts = /^(\d\d?)[-./ ](\d\d?)(?:[-./ ](\d+))?$/.exec(typed) ?? /^(\d\d)(\d\d)(\d\d|\d{4})?$/.exec(typed);
    if (parts) {
      const [month, day, year] = parts.slice(1) as [string, string, string | undefined];
      if (!year) return (this.guessed = firstSince(twelveMonthsFrom(about), Number(month), Number(day)));
      const read = super.parse(`${month}/${day}/${year}`, formats)!;
      // The user is still typing the year: "202" becomes 2027.
      if (read.year < 1900) return this.invalid();
      return about.birthday && year.length === 2 && read > today() ? read.minus({ years: 100 }) : read;
    }
    // Luxon would also read a time or a part of a date: "12" as noon of today, "12+01" as an hour earlier.
    return /^\d(?!\d{3}-\d\d-\d\d$)/.test(typed) ? this.invalid() : super.parse(typed, formats);
  }
}

/**
 * The start of the twelve months to which a typed day without a year belongs. Each day occurs only once in twelve months, so
 * this gives the year.
 */
function twelveMonthsFrom(about: FieldDays): DateTime {
  const { held, first, coming, past, birthday } = about;
  if (birthday) return (held ?? today()).startOf('year');
  if (coming || past) return usualMonthsFrom(about);
  // The last day of a period is the first such day after its start, or the one nearest to the day that was in the field.
  if (first && !held) return first;
  const nearest = (held ?? today()).minus({ months: 6 });
  return first ? DateTime.max(first, nearest) : nearest;
}

/** The same for days that are usually in the future (the next months) or in the past (the last months). */
function usualMonthsFrom({ held, first, coming, past }: FieldDays): DateTime {
  const usual = coming ? today().minus({ months: 1 }) : today().startOf('month').minus({ months: 11 });
  // A last day before the first day is wrong, so it counts like an empty field.
  if (!held || (first && held < first)) return first && first > usual ? first : usual;
  const around = held.minus({ months: 6 });
  // Yesterday counts as the future too, because the page may have stayed open over midnight.
  if (coming && held >= today().minus({ days: 1 })) return DateTime.max(around, usual);
  return past && held <= today() ? DateTime.min(around, usual) : around;
}

/**
 * The first day with this month and date since `from`. It is invalid if there is none in this year or the next, such as 2/30.
 */
function firstSince(from: DateTime, month: number, date: number): DateTime {
  const day = DateTime.utc(from.year, month, date);
  return day >= from ? day : DateTime.utc(from.year + 1, month, date);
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
