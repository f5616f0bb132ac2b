import { type TaskSchedule, weekdays } from '../../../src/app/tasks/task.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import { field } from '../../platform/fields.ts';
import type { OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { holdsLabelValues } from '../labels/value-holders.service.ts';
import type { Counted } from './planning/dates.ts';
import { taskFieldNames } from './task-fields.ts';
import { inPeople, type StoredTask } from './tasks.service.ts';

const planned = [...taskFieldNames, 'stayId', 'contactId', 'roomId', 'people', 'labels', 'created'] as const;

/** The fields that every new task of a repetition gets. Changes of a single task don't affect them. */
export type SeriesPlan = Pick<StoredTask, (typeof planned)[number]>;

export const planOf = (planning: SeriesPlan): SeriesPlan =>
  Object.fromEntries(planned.map((name) => [name, planning[name]])) as SeriesPlan;

/** Takes over into the plan what somebody has changed on one of the tasks. */
export const changedPlan = (plan: SeriesPlan, before: SeriesPlan, after: SeriesPlan): SeriesPlan => {
  const isSame = (name: keyof SeriesPlan) => JSON.stringify(before[name]) === JSON.stringify(after[name]);
  return Object.fromEntries(planned.map((name) => [name, (isSame(name) ? plan : after)[name]])) as SeriesPlan;
};

/** A repetition of a task. Its tasks are created from the plan that it contains. */
export interface Series extends OwnedRecord, SeriesPlan {
  schedule: TaskSchedule;
  /** The due date and reminder of the first task. Those of all others are calculated from them. */
  start: string;
  counted?: Counted;
  reminder: string | null;
  /** The number of days for which tasks were created, and the next due date. */
  made: number;
  next: string;
  /** The user's UTC offset when they picked the last day. In that time zone, no task is due after this day. */
  offset?: string;
  /** The last day when tasks were last created, for a departure with its time. Shows whether the departure has moved since. */
  lastDay: string | null;
  stopped: boolean;
}

export const allSeries = (store: Store) => store.collection<Series>('taskSeries');
foreignKey('stay', allSeries, inField('stayId'), 'set null');
foreignKey('contact', allSeries, inField('contactId'), 'set null');
foreignKey('room', allSeries, inField('roomId'), 'set null');
holdsLabelValues(allSeries);
foreignKey('label value', allSeries, inPeople(), 'set null');

/** The UTC offset of a sent date. A picked day is sent as midnight with an offset. */
export const offsetOf = (text: string): string | undefined => /[+-]\d\d:\d\d$/.exec(text)?.[0];

/** The UTC offset of the last day in a sent schedule. */
export const scheduleOffset = field
  .group({ offset: field.text(40).map(offsetOf).ifSent().sentAs('endDate') })
  .optional()
  .map((sent) => sent?.offset)
  .sentAs('schedule');

export const scheduleField = field
  .group({
    repeatCount: field.number().optional(),
    repeatType: field.oneOf(['day', 'week', 'month']).optional(),
    repeatWeekdays: field.list(field.oneOf(weekdays), 7),
    endType: field.oneOf(['on', 'after', 'departure']).optional(),
    endDate: field.day().optional(),
    endCount: field.number().optional(),
  })
  .optional();

/** Refuses a schedule without a valid interval or end. */
export function checked(schedule: TaskSchedule | null): TaskSchedule {
  const { repeatCount, repeatType, repeatWeekdays, endType, endDate, endCount } = schedule ?? {};
  const isCount = (count: number | null | undefined) => Number.isInteger(count) && count! >= 1 && count! <= 10_000;
  if (!isCount(repeatCount) || !repeatType) throw new Refusal(400, 'Say how often the task repeats');
  if (repeatType === 'week' && !repeatWeekdays?.length) throw new Refusal(400, 'Choose at least one weekday');
  if (!endType || (endType === 'on' && !endDate) || (endType === 'after' && !isCount(endCount))) {
    throw new Refusal(400, 'Say when the repetition ends');
  }
  return schedule!;
}
