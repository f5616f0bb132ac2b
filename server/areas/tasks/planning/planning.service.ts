/*
 * Stores new tasks and announces them. A reminder for a message and a task from a template are
 * first worked out as plans, without writing anything; addTasks then inserts them, turns them into
 * repetitions if there is a schedule, writes their history and tells the sessions once at the end.
 */
import { DateTime } from 'luxon';

import type { TaskSchedule } from '../../../../src/app/tasks/task.model.ts';
import { todayOf, zoneOf } from '../../../platform/days.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Server } from '../../../platform/server.ts';
import { stays } from '../../records/records.service.ts';
import { deedOf, type StoredTask, type TaskLink, type TaskPlan, tasks } from '../tasks.service.ts';
import { notifyMembers, refreshRecords, tellOfNew, writeTaskHistory } from '../telling.ts';
import { defaultTaskTemplate, ownTaskTemplates, type StoredTaskTemplate } from '../templates.service.ts';
import { barePlan, unstarted } from '../unstarted.ts';
import { Anchor, relativeMoment, storedMoment } from './dates.ts';
import { peopleOn, withoutLeavers } from './people.ts';
import { startSeries, tooShort } from './repeating.ts';

interface Making {
  schedule?: TaskSchedule | null;
  scheduleOffset?: string;
  acknowledge?: boolean;
  /** The session that gets no event, because its own request returns the result. */
  sessionId?: number;
}

/** Creates a task for each plan (with a schedule, a repetition) and sends one event for all of them. */
export function addTasks(server: Server, asker: Asker, plans: TaskPlan[], making: Making = {}): StoredTask[] {
  const { store, user } = asker;
  const created = deedOf(asker);
  const added = plans.flatMap((made) => {
    // Templates can name people who have left since. They go before the insert, so that unstarted
    // works from the people who remain.
    const plan = { ...made, people: withoutLeavers(store, made.people) };
    const acknowledged = making.acknowledge ? created : null;
    const single = tasks(store).insert({
      ...plan,
      ...unstarted(plan),
      customerId: user.customerId,
      created,
      acknowledged,
    });
    const task = making.schedule
      ? startSeries(store, single, making.schedule, making.scheduleOffset, todayOf(store, user.customerId))
      : single;
    // A repetition whose end lies before its first task gives nothing back. That plan is skipped
    // while the others go on.
    if (!task) return [];
    writeTaskHistory(asker, undefined, task);
    return task;
  });
  // The request fails only if no plan led to a task. With one stay too short and one long enough,
  // the second still gets its tasks.
  if (!added.length) throw tooShort();
  notifyMembers(server, user, added, 'New task');
  refreshRecords(server, asker, added);
  tellOfNew(server, added, (listener) =>
    making.sessionId ? listener.sessionId === making.sessionId : listener.user.id === user.id,
  );
  return added;
}

interface Reminder extends Partial<TaskLink> {
  /** By default, the customer's default template. */
  templateId?: number | null;
  /** Replaces the value of the template. */
  dueAfterDays?: number | null;
  /** The description if there is no template. */
  text?: string;
  messageGroupId: number;
  messageSentOn: string;
}

/** Adds a reminder task for a sent message. */
export function addReminderTask(server: Server, asker: Asker, reminder: Reminder): StoredTask {
  const { store, user } = asker;
  const { stayId = null, contactId = null, messageGroupId, messageSentOn } = reminder;
  const template = ownTaskTemplates.find(asker, reminder.templateId) ?? defaultTaskTemplate(store, user.customerId);
  // A room from the caller wins over the room of the stay.
  const link = { stayId, contactId, roomId: reminder.roomId ?? stays(store).get(stayId ?? 0)?.roomId ?? null };
  const zone = zoneOf(store, user.customerId);
  // Only null and undefined fall through, so 0 days is kept and means now. Luxon adds calendar
  // days, which keeps the local time when the clocks change.
  const due = DateTime.local({ zone }).plus({ days: reminder.dueAfterDays ?? template?.dueAfter ?? 1 });
  const plan = template
    ? planFromTemplate(asker, template, link, due)
    : {
        ...barePlan(reminder.text ?? 'Follow up on the message'),
        ...link,
        due: storedMoment(due),
        people: peopleOn(store, link, [{ userId: user.id, responsible: 1 }], user.id),
      };
  return addTasks(server, asker, [{ ...plan, messageGroupId, messageSentOn }])[0]!;
}

/** The plan for a task from a template, with this due date. */
export function planFromTemplate(
  { store, user }: Asker,
  template: StoredTaskTemplate,
  link: TaskLink,
  due: DateTime,
): TaskPlan {
  const { id, taskname, people, departmentId, colorvalue, privacyflag, tasksurveyId } = template;
  const plan: TaskPlan = {
    ...barePlan(taskname),
    tasktemplateId: id,
    departmentId,
    colorvalue,
    privacyflag,
    tasksurveyId,
    ...link,
    due: storedMoment(due),
    people: peopleOn(store, link, people, user.id),
  };
  const { reminderBefore: offset, reminderBeforeTypeId: timeframe, reminderBeforeDynamicId: anchor } = template;
  const { stayId } = link;
  // An offset of 0 means no reminder. An anchor other than the task's own date needs a stay to
  // count from.
  if (offset && timeframe && (anchor === Anchor.own || (anchor && stayId))) {
    const before = { offset, timeframe, anchor };
    const zone = zoneOf(store, user.customerId);
    // The -1 counts back from the anchor. For a reminder, own is the due moment; for a due date it
    // is the time of creation.
    plan.reminder = storedMoment(relativeMoment(before, -1, { store, zone, stayId, own: due }));
    // Only the reminder's rule is recorded here, because due arrives as a finished moment. A
    // caller that calculated it adds that rule itself.
    plan.counted = { reminder: { ...before, gave: plan.reminder } };
  }
  return plan;
}
