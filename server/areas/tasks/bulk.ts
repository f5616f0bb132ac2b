import type { DateTime } from 'luxon';

import { isClosed, statusNames, TaskStatus } from '../../../src/app/tasks/task.model.ts';
import { ownUsers } from '../../platform/accounts.ts';
import type { Call } from '../../platform/endpoint.ts';
import { Field, field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { acceptedLabels } from '../records/label-values.service.ts';
import { ownSurveys } from '../surveys/surveys.service.ts';
import { inZone, movedWith, storedMoment } from './planning/dates.ts';
import { wholeSeries } from './planning/repeating.ts';
import { allSeries, planOf, type Series } from './series.ts';
import { taskLabel, taskLabelValue } from './task-labels.ts';
import { deedOf, ownTasks, type Person, type StoredTask, tasks, workPeriods } from './tasks.service.ts';
import { announceTask, notifyMembers, refreshRecords, writeTaskHistory } from './telling.ts';
import { unstarted } from './unstarted.ts';
import { endPeriods, openPeriods, withPeople } from './work/work.service.ts';

const { inProgress, hold, complete, canceled } = TaskStatus;

const labelEntries = field.list({ tag: field.group({ taskLabel }), value: field.unread() }, 1000).like([]);

const bulkUpdate = {
  context: field.oneOf(['status', 'standard', 'additional', 'archive']),
  chosen: field
    .list(field.record(ownTasks), 5000)
    .must('at least one task', (chosen) => chosen.length)
    .sentAs('tasks'),
  /** The time zone in which the user sees the tasks, if it isn't the property's. */
  timeZone: field.timeZone().optional(),
  sendBulkNotifications: field.flag(),
  bulkStatus: field.oneOf([inProgress, hold, complete, canceled]).optional(),
  archiveStatus: field.flag(),
  standardFieldValues: field
    .group({
      issueDesc: field.text(10_000).optional().titled('Issue'),
      tasksurveyId: field.idOf(ownSurveys).optional().titled('Checklist'),
      respMembers: field.list({ id: field.idOf(ownUsers).titled('Responsible Members') }, 500),
      sendNotificationToNewRespUsers: field.flag(),
      dueDate: field.day().optional().titled('Due Date'),
      reminder: field.flag(),
      useDue: field.flag(),
      reminderDate: field.day().optional().titled('Reminder Date'),
      additionalFields: labelEntries,
    })
    .optional(),
  /** The console sends an empty object if there are no labels. */
  additionalFieldValues: new Field({
    ...labelEntries.parts,
    read: (sent, ...asked) => labelEntries.parts.read(JSON.stringify(sent) === '{}' ? [] : sent, ...asked),
  }),
};

type BulkCall = Call<typeof bulkUpdate>;
type Changes = Partial<Omit<StoredTask, 'id'>>;

/** The bulk update of selected tasks. Either all of them are changed or none. */
export function addBulkUpdate(server: Server): void {
  server.post('/maintenance/taskBulkUpdate', 'taskManager', bulkUpdate, (call) => {
    const { store, user, sent } = call;
    const chosen = [...new Set(sent.chosen)];
    for (const series of wholeSeries(store, chosen)) changePlan(call, series);
    const changed = chosen.map((before) => {
      const changes = changesBy[sent.context](call, before);
      const after = tasks(store).update(before.id, { ...changes, modified: deedOf(call) });
      writeTaskHistory(call, before, after);
      announceTask(server, after, after.archived > before.archived ? 'taskArchived' : 'taskUpdated', user);
      return { before, after };
    });
    notify(server, call, changed);
    refreshRecords(
      server,
      call,
      changed.map(({ after }) => after),
    );
    return { updated: changed.length };
  });
}

/** If all waiting tasks of a repetition are changed, its future tasks get the same change. */
function changePlan(call: BulkCall, series: Series): void {
  const { context, standardFieldValues: values } = call.sent;
  if (context !== 'standard' && context !== 'additional') return;
  const { store } = call;
  const day = tasks(store).by('seriesId', series.id)[0]!;
  const planned = { ...day, ...unstarted(series), ...planOf(series), due: series.start, reminder: series.reminder };
  const after = { ...planned, ...changesBy[context](call, planned) };
  const reminder = values?.reminder && values.useDue ? series.start : series.reminder;
  allSeries(store).update(series.id, { ...planOf(after), reminder });
}

const changesBy: Record<BulkCall['sent']['context'], (call: BulkCall, task: StoredTask) => Changes> = {
  status(call, task) {
    const { store, user, sent } = call;
    const status = sent.bulkStatus;
    if (!status) throw new Refusal(400, 'Choose a status');
    const deed = deedOf(call);
    // A task "in progress" needs a work period. Without one, nobody could pause or complete it.
    if (status !== inProgress) endPeriods(store, task);
    else if (!openPeriods(store, task).length) {
      workPeriods(store).insert({ taskId: task.id, userId: user.id, startTime: deed.at, endTime: null, comment: null });
    }
    return {
      maintenancestatusId: status,
      completed: status === complete ? (task.completed ?? deed) : null,
      archived: isClosed({ maintenancestatusId: status }) ? sent.archiveStatus || task.archived : 0,
    };
  },

  standard(call, task) {
    const values = call.sent.standardFieldValues;
    if (!values) throw new Refusal(400, 'Enter what is to change');
    const { issueDesc, tasksurveyId, respMembers, additionalFields } = values;
    const inCharge = [...new Set(respMembers.map(({ id }) => id))];
    const members = task.people.filter(({ userId, responsible }) => !responsible && !inCharge.includes(userId ?? 0));
    const people = [...inCharge.map((userId): Person => ({ userId, responsible: 1 })), ...members];
    return {
      ...(issueDesc && { issueDesc }),
      ...(tasksurveyId && tasksurveyId !== task.tasksurveyId && { tasksurveyId, answered: 0 }),
      ...(inCharge.length && withPeople(call.store, task, people)),
      ...datesOf(values, task, call.customer.timeZone, call.sent.timeZone ?? undefined),
      ...withLabels(call, task, additionalFields),
    };
  },

  additional: (call, task) => withLabels(call, task, call.sent.additionalFieldValues),

  archive({ store }, task) {
    endPeriods(store, task);
    return { archived: 1, ...(task.maintenancestatusId === inProgress && { maintenancestatusId: hold }) };
  },
};

function withLabels(call: BulkCall, task: StoredTask, entries: BulkCall['sent']['additionalFieldValues']): Changes {
  const entered = entries.map(({ tag, value }) => taskLabelValue(call, tag.taskLabel, value));
  const wanted = new Map([...task.labels, ...entered].map((value) => [value.tagId, value]));
  return { labels: acceptedLabels(call, task.labels, [...wanted.values()]) };
}

/**
 * Moves the due date and the reminder to the chosen days. The time of day stays. A reminder without a new date keeps its
 * distance to the due date.
 */
function datesOf(
  values: NonNullable<BulkCall['sent']['standardFieldValues']>,
  task: StoredTask,
  zone: string,
  shownIn = zone,
): Changes {
  const [oldDue, oldReminder] = [task.due, task.reminder].map((moment) => (moment ? inZone(moment, zone) : null));
  const on = (day: string, time?: DateTime | null) => {
    const atProperty = inZone(`${day}T${time?.toFormat('HH:mm') ?? '12:00'}`, zone);
    const isShownThere = (moment: DateTime) => moment.setZone(shownIn).toISODate() === day;
    return [0, -1, 1].map((days) => atProperty.plus({ days })).find(isShownThere) ?? atProperty;
  };
  const due = values.dueDate ? on(values.dueDate, oldDue) : oldDue;
  const reminderOf = () => {
    if (!values.reminder) return oldReminder && oldDue && due ? movedWith(oldReminder, oldDue, due) : oldReminder;
    const asked = values.useDue ? due : values.reminderDate && on(values.reminderDate, oldReminder ?? due);
    if (!asked) throw new Refusal(400, `There is no date for the reminder of "${task.issueDesc}"`);
    return asked;
  };
  const reminder = reminderOf();
  return { due: due ? storedMoment(due) : null, reminder: reminder ? storedMoment(reminder) : null };
}

/** Notifies members as chosen in the dialog. The notification settings of the tasks don't matter here. */
function notify(server: Server, { user, sent }: BulkCall, changed: { before: StoredTask; after: StoredTask }[]): void {
  const tell = (subject: string, peopleOf: (change: (typeof changed)[0]) => Person[]) => {
    const told = changed.map((change) => ({ ...change.after, people: peopleOf(change), notification: 1 as const }));
    notifyMembers(server, user, told, subject);
  };
  if (sent.sendBulkNotifications) {
    const status = sent.bulkStatus ? `Task status "${statusNames[sent.bulkStatus]}"` : 'Task updated';
    tell(sent.context === 'archive' ? 'Task archived' : status, ({ after }) => after.people);
  } else if (sent.standardFieldValues?.sendNotificationToNewRespUsers) {
    tell('New task', ({ before, after }) => {
      const wasInCharge = ({ userId }: Person) =>
        before.people.some((person) => person.responsible && person.userId === userId);
      return after.people.filter((person) => person.responsible && !wasInCharge(person));
    });
  }
}
