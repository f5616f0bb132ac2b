import { type TaskSchedule, weekdays } from '../../../../src/app/tasks/task.model.ts';
import { hangsOn, inField } from '../../../platform/dependents.ts';
import { field } from '../../../platform/fields.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { holdsLabelValues } from '../../labels/value-holders.service.ts';
import { inPeople, type StoredTask } from '../tasks.service.ts';
import type { Counted } from './dates.ts';

const planned = [
  'issueDesc',
  'departmentId',
  'colorvalue',
  'privacyflag',
  'tasktemplateId',
  'tasksurveyId',
  'createinvoiceitem',
  'notification',
  'notificationTypeId',
  'stayId',
  'contactId',
  'roomId',
  'people',
  'labels',
  'created',
] as const;

/** What each day of a repetition gets, whatever becomes of a single one. */
export type SeriesPlan = Pick<StoredTask, (typeof planned)[number]>;

export const planOf = (planning: SeriesPlan): SeriesPlan =>
  Object.fromEntries(planned.map((name) => [name, planning[name]])) as SeriesPlan;

/** The plan, with what somebody has changed on one of its days. */
export const changedPlan = (plan: SeriesPlan, before: SeriesPlan, after: SeriesPlan): SeriesPlan => {
  const isSame = (name: keyof SeriesPlan) => JSON.stringify(before[name]) === JSON.stringify(after[name]);
  return Object.fromEntries(planned.map((name) => [name, (isSame(name) ? plan : after)[name]])) as SeriesPlan;
};

/** A repetition. It keeps its own plan, from which all its tasks are made. */
export interface Series extends OwnedRecord, SeriesPlan {
  schedule: TaskSchedule;
  /** What the due and the reminder of each task are counted from. */
  start: string;
  counted?: Counted;
  reminder: string | null;
  /** How many tasks it has made, and when the next one is due. */
  made: number;
  next: string;
  /** The clock on which its last day was picked, where that is known: there, no task is due after it. */
  offset?: string;
  /** The last day, with a departure's time, as it was when tasks were last made: a departure may move. */
  lastDay: string | null;
  stopped: boolean;
}

export const allSeries = (store: Store) => store.collection<Series>('taskSeries');
hangsOn('stay', allSeries, inField('stayId'), 'let go');
hangsOn('contact', allSeries, inField('contactId'), 'let go');
hangsOn('room', allSeries, inField('roomId'), 'let go');
holdsLabelValues(allSeries);
hangsOn('label value', allSeries, inPeople(), 'let go');

/** The offset from UTC of a picked day, as it is sent with its midnight. */
export const offsetOf = (text: string): string | undefined => /[+-]\d\d:\d\d$/.exec(text)?.[0];

/** The offset of a schedule's last day. */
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

/** Refuses a schedule that doesn't say how often and how long. */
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
