/*
 * Holds the repetition part of the task and template forms: its controls, the rules that enable
 * them, and the conversion in both directions. The form keeps these fields flat beside its others,
 * while a stored task nests them in a schedule object. `scheduleValues` flattens that object for
 * the form, and `withSchedule` nests the fields again for a request. With a weekly repetition that
 * ends "after", the rules enable the weekdays and the end count but not the end date.
 */
import { Validators } from '@angular/forms';
import type { DateTime } from 'luxon';

import { localMidnight, pickedDay } from '../../shared/dates/days';
import { wholeNumber } from '../../shared/fields/whole-number';
import { required } from '../../shared/forms/controls';
import { filledIn } from '../../shared/forms/sent-values';
import type { TaskSchedule } from '../task.model';

type Choice<Name extends keyof TaskSchedule> = NonNullable<TaskSchedule[Name]>;

/** The controls for the repetition of a task or a template. `app-scheduler` shows them. */
export const scheduleControls = () => ({
  repeatCount: required<number>(Validators.min(1), wholeNumber),
  repeatType: required<Choice<'repeatType'>>(),
  repeatWeekdays: required<Choice<'repeatWeekdays'>>(),
  endType: required<Choice<'endType'>>(),
  endDate: required<DateTime>(),
  endCount: required<number>(Validators.min(1), wholeNumber),
});

export type ScheduleControls = ReturnType<typeof scheduleControls>;
/**
 * Derived from the controls, so a control added above must also get a value in `scheduleValues`,
 * or the code does not compile.
 */
type ScheduleValues = { [Name in keyof ScheduleControls]: ScheduleControls[Name]['value'] };

/** Which of these controls are enabled, for `enableWhen`. */
export const scheduleRules = (repeats: boolean, { repeatType, endType }: ScheduleValues) => ({
  repeatCount: repeats,
  repeatType: repeats,
  repeatWeekdays: repeats && repeatType === 'week',
  endType: repeats,
  endDate: repeats && endType === 'on',
  endCount: repeats && endType === 'after',
});

/**
 * Without a schedule, the plain fields become null, which leaves their controls empty. The end
 * date is converted for the date field; `withSchedule` converts it back.
 */
export const scheduleValues = (schedule: TaskSchedule | null | undefined): ScheduleValues => ({
  repeatCount: schedule?.repeatCount ?? null,
  repeatType: schedule?.repeatType ?? null,
  repeatWeekdays: schedule?.repeatWeekdays ?? null,
  endType: schedule?.endType ?? null,
  endDate: pickedDay(schedule?.endDate),
  endCount: schedule?.endCount ?? null,
});

/** Converts the form's values for a request: the fields of the repetition move into an object of their own. */
export function withSchedule<V extends ScheduleValues>(values: V, stored: TaskSchedule | null | undefined) {
  const { repeatCount, repeatType, repeatWeekdays, endType, endDate, endCount, ...others } = values;
  // The id of the stored schedule is sent along, as the form has no control for it. An empty end
  // date is passed on without conversion.
  const schedule: TaskSchedule = filledIn({
    taskScheduleId: stored?.taskScheduleId,
    repeatCount,
    repeatType,
    repeatWeekdays,
    endType,
    endCount,
    endDate: endDate && localMidnight(endDate),
  });
  return { ...others, schedule };
}
