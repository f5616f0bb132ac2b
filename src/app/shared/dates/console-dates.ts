import { Injectable, type Provider } from '@angular/core';
import { DateAdapter, MAT_DATE_FORMATS } from '@angular/material/core';
import {
  LuxonDateAdapter,
  MAT_LUXON_DATE_ADAPTER_OPTIONS,
  MAT_LUXON_DATE_FORMATS,
} from '@angular/material-luxon-adapter';
import type { DateTime } from 'luxon';

import { today } from './days';

/** A chosen day is 00:00 UTC of that day. */
@Injectable()
class ConsoleDateAdapter extends LuxonDateAdapter {
  override today(): DateTime {
    return today();
  }

  /** Reads "3-5-24", "3.5.24", "3 5" and "0305" like "3/5/24" and "3/5". */
  override parse(value: unknown, formats: string | string[]): DateTime | null {
    if (typeof value !== 'string') return super.parse(value, formats);
    const typed = value.trim();
    const parts = /^(\d\d?)[-./ ](\d\d?)(?:[-./ ](\d+))?$/.exec(typed) ?? /^(\d\d)(\d\d)(\d\d|\d{4})?$/.exec(typed);
    if (parts) return super.parse(parts.slice(1).filter(Boolean).join('/'), formats);
    // The kit reads parts of a date and times too: "12" would be noon of today, "12+01" an hour earlier.
    return /^\d(?!\d{3}-\d\d-\d\d$)/.test(typed) ? this.invalid() : super.parse(typed, formats);
  }
}

/**
 * The day that was meant by one typed without its year, where the earliest or the latest is known. A few days too early or too
 * late is a mistake, or meant; most of a year is neither. What has a `first` day doesn't end months before it, nor on the eve:
 * from "9/1" to "5/31" are nine months, and to "8/31" a whole year.
 */
export function inMeantYear(
  day: DateTime,
  typed: string,
  { first, earliest, latest }: Partial<Record<'first' | 'earliest' | 'latest', DateTime | null>>,
): DateTime {
  const hasNoYear = /^(\d\d?\D\d\d?|\d{4})$/.test(typed.trim());
  if (!hasNoYear) return day;
  const isTooEarly = first
    ? day < first.minus({ months: 1 }) || day.hasSame(first.minus({ days: 1 }), 'day')
    : earliest && day < earliest.minus({ months: 6 });
  if (isTooEarly) return day.plus({ years: 1 });
  const before = day.minus({ years: 1 });
  const isTooLate = latest && day > latest.plus({ months: 6 });
  return isTooLate && !(first && before < first) ? before : day;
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
