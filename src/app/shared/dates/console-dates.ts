import { Injectable, type Provider } from '@angular/core';
import { DateAdapter, MAT_DATE_FORMATS } from '@angular/material/core';
import {
  LuxonDateAdapter,
  MAT_LUXON_DATE_ADAPTER_OPTIONS,
  MAT_LUXON_DATE_FORMATS,
} from '@angular/material-luxon-adapter';
import { DateTime } from 'luxon';

import { today } from './days';

/** What a field is about, where a day is typed without its year. */
export interface FieldDays {
  /** The day that the field held. */
  held?: DateTime | null;
  /** The day on which the period begins that ends with this one. */
  first?: DateTime | null;
  /** For something that is still to come. */
  coming?: boolean;
  /** For something that has happened. */
  past?: boolean;
  /** Somebody's birthday stays in its year, and "5/1/55" is 1955. */
  birthday?: boolean;
}

/** A chosen day is 00:00 UTC of that day. */
@Injectable()
export class ConsoleDateAdapter extends LuxonDateAdapter {
  /** Asked before anything that is typed is read. */
  about = (): FieldDays => ({});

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
      if (!year) return firstSince(twelveMonthsFrom(about), Number(month), Number(day));
      const read = super.parse(`${month}/${day}/${year}`, formats)!;
      // "202" is on its way to 2027.
      if (read.year < 1900) return this.invalid();
      return about.birthday && year.length === 2 && read > today() ? read.minus({ years: 100 }) : read;
    }
    // The kit reads parts of a date and times too: "12" would be noon of today, "12+01" an hour earlier.
    return /^\d(?!\d{3}-\d\d-\d\d$)/.test(typed) ? this.invalid() : super.parse(typed, formats);
  }
}

/** Any twelve months have each day once: those that a field is about tell the year of a day that is typed without it. */
function twelveMonthsFrom(about: FieldDays): DateTime {
  const { held, first, coming, past, birthday } = about;
  if (birthday) return (held ?? today()).startOf('year');
  if (coming || past) return usualMonthsFrom(about);
  // The end of a period is the first such day from its start on, or the nearest to the day that the field held.
  if (first && !held) return first;
  const nearest = (held ?? today()).minus({ months: 6 });
  return first ? DateTime.max(first, nearest) : nearest;
}

/** What is still to come lies in the next months, what has happened in the last ones. */
function usualMonthsFrom({ held, first, coming, past }: FieldDays): DateTime {
  const usual = coming ? today().minus({ months: 1 }) : today().startOf('month').minus({ months: 11 });
  // A day that the start of its period has left behind says no more than an empty field.
  if (!held || (first && held < first)) return first && first > usual ? first : usual;
  const around = held.minus({ months: 6 });
  // What began with today may stay open over midnight.
  if (coming && held >= today().minus({ days: 1 })) return DateTime.max(around, usual);
  return past && held <= today() ? DateTime.min(around, usual) : around;
}

/** The first such day from that one on; an invalid one where neither that year nor the next has it. */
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
