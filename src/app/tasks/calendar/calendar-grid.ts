import type { DateTime } from 'luxon';

import { dayText, localMidnight, pickedDay } from '../../shared/dates/days';
import { isClosed, type Task } from '../task.model';
import type { OverdueLimit, TaskCalendarRow } from './task-calendar.model';

/** The days are held as date fields hold them. */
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

/** The earliest due day that still counts as overdue. */
const parseOverDueLimitToDate = ({ startDate, taskOverdueLimit }: Period): DateTime =>
  startDate.minus(overdueSpans[taskOverdueLimit] ?? overdueSpans.lweek);

export const daysOf = ({ startDate, periodLength }: Period): DateTime[] =>
  Array.from({ length: periodLength }, (_, days) => startDate.plus({ days }));

/** The bounds as the server wants them: the day that it is in Greenwich when the day begins here. */
export function boundsOf(period: Period) {
  const inUtc = (day: DateTime) => pickedDay(new Date(localMidnight(day)).toISOString())!;
  const first = inUtc(period.startDate);
  const beforeDate = dayText(first.plus({ days: period.periodLength }));
  return {
    days: { beforeDate, overdueDate: dayText(inUtc(parseOverDueLimitToDate(period))) },
    timeframe: { taskStartDate: `${dayText(first)}T00:00:00Z`, endStartDate: `${beforeDate}T00:00:00Z` },
  };
}

/** A task stands under the day that its due is written with, in every time zone. */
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

/** The rows with a task as it is now: in those of its users, and in no other. */
export function withTask(rows: readonly TaskCalendarRow[], task: Task): TaskCalendarRow[] {
  return rows.map((row) => {
    const place = row.mappedTasks.findIndex(({ maintenanceId }) => maintenanceId === task.maintenanceId);
    const own = belongsTo(task, row.userId) ? [task] : [];
    if (place < 0) return own.length ? { ...row, mappedTasks: [...row.mappedTasks, task] } : row;
    return { ...row, mappedTasks: row.mappedTasks.toSpliced(place, 1, ...own) };
  });
}
