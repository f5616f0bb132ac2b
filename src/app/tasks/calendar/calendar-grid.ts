import type { DateTime } from 'luxon';

import { dayText, localMidnight, pickedDay } from '../../shared/dates/days';
import { isClosed, type Task } from '../task.model';
import type { OverdueLimit, TaskCalendarRow } from './task-calendar.model';

/** The period that the calendar shows. Dates are `DateTime` values, as date fields need them. */
export interface Period {
  startDate: DateTime;
  periodLength: number;
  taskOverdueLimit: OverdueLimit;
}

export interface PlacedRow extends TaskCalendarRow {
  /** The tasks of each day of the period. */
  weekDays: Task[][];
  overDueTasks: Task[];
}

const overdueSpans = { lweek: { weeks: 1 }, lmonth: { months: 1 }, l6month: { months: 6 }, lyear: { years: 1 } };

export const periodLengthOptions = [
  { label: 'Week', value: 7 },
  { label: '2 Weeks', value: 14 },
];
export const overduePeriodLengthOptions = [
  { label: 'Last Week', value: 'lweek' },
  { label: 'Last Month', value: 'lmonth' },
  { label: 'Last 6 Months', value: 'l6month' },
  { label: 'Last Year', value: 'lyear' },
];

/** The earliest due date that the overdue column shows. */
const parseOverDueLimitToDate = ({ startDate, taskOverdueLimit }: Period): DateTime =>
  startDate.minus(overdueSpans[taskOverdueLimit] ?? overdueSpans.lweek);

export const daysOf = ({ startDate, periodLength }: Period): DateTime[] =>
  Array.from({ length: periodLength }, (_, days) => startDate.plus({ days }));

/**
 * The first and the last day as the server expects them: the UTC date at the moment when the day begins in the local time zone.
 */
export function boundsOf(period: Period) {
  const inUtc = (day: DateTime) => pickedDay(new Date(localMidnight(day)).toISOString())!;
  const first = inUtc(period.startDate);
  const beforeDate = dayText(first.plus({ days: period.periodLength }));
  return {
    days: { beforeDate, overdueDate: dayText(inUtc(parseOverDueLimitToDate(period))) },
    timeframe: { taskStartDate: `${dayText(first)}T00:00:00Z`, endStartDate: `${beforeDate}T00:00:00Z` },
  };
}

/**
 * Sorts the tasks into the days of the period. The date in the text of `duedate` counts, so that a task is on the same day in
 * every time zone.
 */
export function parseTasksAsPerWeekDay(rows: readonly TaskCalendarRow[], period: Period): PlacedRow[] {
  const [days, limit] = [daysOf(period).map(dayText), dayText(parseOverDueLimitToDate(period))];
  return rows.map((row) => {
    const placed: PlacedRow = { ...row, weekDays: days.map(() => []), overDueTasks: [] };
    for (const task of row.mappedTasks) {
      const day = task.duedate?.slice(0, 10) ?? '';
      if (day >= days[0]!) placed.weekDays[days.indexOf(day)]?.push(task);
      else if (day >= limit && !isClosed(task)) placed.overDueTasks.push(task);
    }
    return placed;
  });
}

export const belongsTo = ({ fullUsers }: Task, userId: number): boolean =>
  userId ? fullUsers.some((user) => Number(user.userId) === userId) : !fullUsers.some((user) => user.userId);

/** Applies a changed task to the rows of its users, and removes it from all others. */
export function withTask(rows: readonly TaskCalendarRow[], task: Task): TaskCalendarRow[] {
  return rows.map((row) => {
    const place = row.mappedTasks.findIndex(({ maintenanceId }) => maintenanceId === task.maintenanceId);
    const own = belongsTo(task, row.userId) ? [task] : [];
    if (place < 0) return own.length ? { ...row, mappedTasks: [...row.mappedTasks, task] } : row;
    return { ...row, mappedTasks: row.mappedTasks.toSpliced(place, 1, ...own) };
  });
}
