import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import type { ExLinkRequest } from '../../core/data-share.service';
import { dayAndTime, today, utcAt } from '../../shared/dates/days';
import { shownDate } from '../../shared/dates/shown-date.model';
import { wholeNumber } from '../../shared/fields/whole-number';
import { optional, preset, required } from '../../shared/forms/controls';
import { changes } from '../../shared/forms/sent-values';
import { asTyped } from '../../shared/html/typed-text';
import type { TaskTemplate } from '../task-template.model';
import type { Task, TaskFormModel, TaskLabelEntry, TaskMemberRef, TaskTag } from '../task.model';
import { me, memberKey, memberKeys, memberOf } from './members';
import { scheduleControls, scheduleRules, scheduleValues, withSchedule } from './schedule-form';

export const taskForm = () =>
  new FormGroup({
    tasktemplateId: optional<number>(),
    linkGuest: preset(false),
    customerGuestInstanceId: required<number>(),
    guestMasterId: optional<number>(),
    customerTabletId: required<number | number[]>(),
    issueDesc: required(),
    departmentId: required<number>(),
    tasksurveyId: optional<number>(),
    colorvalue: optional(),
    tags: preset<(TaskTag | TaskLabelEntry)[]>([]),
    userRespIds: preset<string[]>([]),
    userMemberIds: preset<string[]>([]),

    dynamicDue: preset(false),
    dueDate: required<DateTime>(),
    dueTime: required(),
    duedatedynamicoffset: required<number>(wholeNumber),
    dueAfterTypeId: required<number>(),
    dueAfterDynamicId: required<number | string>(),
    reminder: preset(false),
    dynamicReminder: preset(false),
    useDue: preset(false),
    reminderDate: required<DateTime>(),
    reminderTime: required(),
    reminderdynamicoffset: required<number>(wholeNumber),
    reminderBeforeTypeId: required<number>(),
    reminderBeforeDynamicId: required<number | string>(),
    reccurring: preset(false),
    ...scheduleControls(),

    acknowledge: preset(false),
    createinvoiceitem: preset(false),
    notification: preset(false),
    privacyflag: preset(false),
    notificationTypeId: preset(0),
  });

export type TaskValues = ReturnType<ReturnType<typeof taskForm>['getRawValue']>;

/** Which date fields are enabled, for `enableWhen`. */
export function dateRules(values: TaskValues) {
  const { dynamicDue, reminder, dynamicReminder, useDue } = values;
  const [fixed, relative] = [reminder && !dynamicReminder && !useDue, reminder && dynamicReminder];
  return {
    dueDate: !dynamicDue,
    dueTime: !dynamicDue,
    duedatedynamicoffset: dynamicDue,
    dueAfterTypeId: dynamicDue,
    dueAfterDynamicId: dynamicDue,
    reminderDate: fixed,
    reminderTime: fixed,
    reminderdynamicoffset: relative,
    reminderBeforeTypeId: relative,
    reminderBeforeDynamicId: relative,
    ...scheduleRules(values.reccurring, values),
  };
}

/** Converts a stored task into values of the form. Its dates are fixed, in the user's time zone. */
export function storedValues(task: Task) {
  const useDue = Boolean(task.reminderDate) && task.reminderDate === task.duedate;
  const [due, reminder] = [dayAndTime(task.duedate), dayAndTime(useDue ? null : task.reminderDate)];
  return {
    ...task,
    ...memberKeys(task.fullUsers),
    ...scheduleValues(task.schedule),
    linkGuest: Boolean(task.customerGuestInstanceId),
    departmentId: task.departmentId ?? 0,
    notificationTypeId: task.notificationTypeId ?? 0,
    dueDate: due.day,
    dueTime: due.time,
    reminder: Boolean(task.reminderDate),
    useDue,
    reminderDate: reminder.day,
    reminderTime: reminder.time,
    reccurring: Boolean(task.reccurring),
    acknowledge: Boolean(task.acknowledgeuserId),
    createinvoiceitem: Boolean(task.createinvoiceitem),
    notification: Boolean(task.notification),
    privacyflag: Boolean(task.privacyflag),
  };
}

export function handedOverValues(exLink: ExLinkRequest): Partial<TaskValues> {
  switch (exLink.type) {
    case 'order': {
      const { timestamp, message, requestTime } = exLink.order;
      // A request for "now" would be overdue at once. So the due date stays empty, and the user decides.
      const { day, time } = dayAndTime(requestTime && Date.parse(requestTime) > Date.now() ? requestTime : null);
      return {
        issueDesc: `${shownDate(timestamp, 'spacedMoment')} | ${asTyped(message)}`,
        dueDate: day,
        dueTime: time,
      };
    }
    case 'guest': {
      const { guestMasterId = null, customerGuestInstanceId = null } = exLink.guest;
      return { guestMasterId, customerGuestInstanceId };
    }
    case 'bulk-link-room':
      return { customerTabletId: exLink.list.map(({ customerTabletid }) => Number(customerTabletid)) };
    default:
      return {};
  }
}

/** The values that a template fills in. If the template has no relative due date or reminder, the form keeps its own. */
export function templateValues(template: TaskTemplate, userId: number): Partial<TaskValues> {
  const { dueAfter, dueAfterTypeId, dueAfterDynamicId, schedule } = template;
  const { reminderBefore, reminderBeforeTypeId, reminderBeforeDynamicId } = template;
  const keys = (refs: TaskMemberRef[] = []) => [
    ...new Set(refs.map(memberKey).map((key) => (key === `user ${userId}` ? me : key))),
  ];
  return {
    ...(dueAfter && { dynamicDue: true, duedatedynamicoffset: dueAfter, dueAfterTypeId, dueAfterDynamicId }),
    ...(reminderBefore && { reminder: true, dynamicReminder: true, reminderdynamicoffset: reminderBefore }),
    ...(reminderBefore && { reminderBeforeTypeId, reminderBeforeDynamicId }),
    ...(template.tasksurveyId && { tasksurveyId: template.tasksurveyId }),
    ...scheduleValues(schedule),
    reccurring: Boolean(schedule?.repeatCount),
    privacyflag: Boolean(template.privacyflag),
    tasktemplateId: template.tasktemplateId,
    departmentId: template.departmentId,
    colorvalue: template.colorvalue ?? null,
    issueDesc: template.taskname,
    userRespIds: keys(template.userRespIds),
    userMemberIds: keys(template.userMemberIds),
  };
}

/**
 * The link that a template needs: a stay if the repetition ends with the departure, otherwise rooms. A selected stay is kept.
 */
export function templateLink(
  { schedule }: Pick<TaskTemplate, 'schedule'>,
  { customerGuestInstanceId }: Pick<TaskValues, 'customerGuestInstanceId'>,
): Partial<TaskValues> {
  if (!schedule || customerGuestInstanceId) return {};
  return schedule.endType === 'departure' ? { linkGuest: true, customerTabletId: null } : { linkGuest: false };
}

/**
 * Converts the form for a request. The server requires both dates, so unused ones are sent as today, and flags tell which are
 * used.
 */
export function taskModel(values: TaskValues, stored: Task | undefined, userId: number): TaskFormModel {
  const { userRespIds, userMemberIds, dueDate, reminderDate, ...others } = withSchedule(values, stored?.schedule);
  const member = (key: string): TaskMemberRef => {
    const ref = memberOf(key);
    if (ref.type === 'user') return { ...ref, id: ref.id ?? userId };
    const { userId: named, userName } = stored?.fullUsers.find(({ tagId }) => tagId === ref.id) ?? {};
    return named ? { ...ref, userId: named, userName } : ref;
  };
  return {
    ...stored,
    ...changes(others, stored ?? {}),
    userRespIds: userRespIds.map(member),
    userMemberIds: userMemberIds.map(member),
    dueDate: utcAt(dueDate ?? today(), values.dueTime),
    reminderDate: utcAt(reminderDate ?? today(), values.reminderTime),
  };
}

/** Converts a stored task into the request that the form would send if nothing was changed. */
export function unchangedModel(task: Task, userId: number): TaskFormModel {
  const form = taskForm();
  form.patchValue(storedValues(task));
  return { ...taskModel(form.getRawValue(), task, userId), dueDate: task.duedate, reminderDate: task.reminderDate };
}
