import type { Period } from '../period';

const mostDayColumns = 45;

export interface DashboardCalendarMonth {
  /** For example "Mar 2026". */
  name: string;
  days: number;
}

/** A column of the calendar: a day, or a week. Weeks start on the same weekday as the period. */
export interface CalendarColumn {
  /** The first day of the column, as a number of days since the start of the period. */
  offset: number;
  days: number;
  /** For example "4", or "4–10" for a week. */
  number: string;
  /** The day of the week. Empty for a week. */
  weekDayName: string;
  isWeekend: boolean;
}

export interface Calendar {
  byDays: boolean;
  months: DashboardCalendarMonth[];
  columns: CalendarColumn[];
}

const weekDayNames = ['Su', 'Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa'];
const monthNames = new Intl.DateTimeFormat('en', { month: 'short', year: 'numeric', timeZone: 'UTC' });

export function createCalendar({ start, periodLength }: Pick<Period, 'start' | 'periodLength'>): Calendar {
  const dayAt = (offset: number) => new Date(start.toMillis() + offset * 86_400_000);
  const byDays = periodLength <= mostDayColumns;

  const months: DashboardCalendarMonth[] = [];
  for (let offset = 0; offset < periodLength; offset++) {
    if (!offset || dayAt(offset).getUTCDate() === 1) months.push({ name: monthNames.format(dayAt(offset)), days: 0 });
    months.at(-1)!.days++;
  }

  const columns: CalendarColumn[] = [];
  for (let offset = 0; offset < periodLength; offset += byDays ? 1 : 7) {
    const days = byDays ? 1 : Math.min(7, periodLength - offset);
    const [first, last] = [dayAt(offset), dayAt(offset + days - 1)];
    columns.push({
      offset,
      days,
      number: days > 1 ? `${first.getUTCDate()}–${last.getUTCDate()}` : String(first.getUTCDate()),
      weekDayName: byDays ? weekDayNames[first.getUTCDay()]! : '',
      isWeekend: byDays && first.getUTCDay() % 6 === 0,
    });
  }
  return { byDays, months, columns };
}
