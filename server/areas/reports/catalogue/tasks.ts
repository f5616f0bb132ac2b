/*
 * Computes average task times by department, the number of tasks by status, and a search in the
 * descriptions. The first two group tasks by a name, and their details use the clicked name to
 * find the same tasks again. openedAt decides when a task begins to count, which affects both the
 * tasks that recent selects and the hours that they were open. Every list of tasks is built by
 * table, whose rows carry the taskId for the link.
 */
import { DateTime } from 'luxon';

import { fold } from '../../../../src/app/core/fold.model.ts';
import { ParameterType } from '../../../../src/app/reports/report.model.ts';
import { round } from '../../../../src/app/shared/money/money.model.ts';
import { isClosed, statusNames, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { calendarOf, dayPlus, shownDay, zoneOf } from '../../../platform/days.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { ownRooms } from '../../rooms/rooms.service.ts';
import { ownDepartments } from '../../staff/staff.service.ts';
import { ownTasks, type StoredTask, workPeriods, workRights } from '../../tasks/tasks.service.ts';
import { type Chosen, type Link, type Parameter, type Report, type ReportTable, valueOf } from '../report.ts';
import { span } from './calendar.ts';

const link: Link = { column: 'Task', urlTemplate: '/main/task/{taskId}', access: 'taskManager' };
const past = span(81, 'Days', 'The number of days until today for which tasks are counted', 3660);

export const taskTimes: Report = {
  reportId: 8,
  reportname: 'Task Times by Department',
  reportdescription:
    'The average hours that a task is open, and the hours of work. A repeated task counts from its due day.',
  access: workRights,
  parameters: [past.parameter],
  chart: { reporttypename: 'Horizontal Bar Chart', axis: 'Hours a task' },
  // Departments without a task in the period have no row.
  compute(asker, chosen) {
    // There is no start value, so an empty list would throw. Each group has at least one task, so
    // this can't happen here. Hours of 1, 2 and 6 give 9 / 3 = 3.
    const mean = (hours: number[]) => round(hours.reduce((all, hour) => all + hour) / hours.length, 1);
    const byDepartment = Map.groupBy(recent(asker, chosen), (task) => departmentOf(asker.store, task));
    return {
      labels: ['Department', 'Hours Open', 'Hours Worked'],
      tabulardata: [...byDepartment].map(([Department, tasks]) => ({
        Department,
        'Hours Open': mean(tasks.map((task) => hoursBetween(openedAt(asker.store, task), task.completed?.at))),
        'Hours Worked': mean(tasks.map((task) => hoursWorked(asker.store, task))),
      })),
    };
  },
  detail: {
    reportId: 108,
    reportname: 'Tasks',
    link,
    // Applies the same selection and the same naming as the figures, so the list holds exactly the
    // tasks of the clicked department, including the group for tasks without one.
    compute: (asker, category, chosen) =>
      table(
        asker,
        recent(asker, chosen).filter((task) => departmentOf(asker.store, task) === category),
      ),
  },
};

export const taskStatuses: Report = {
  reportId: 9,
  reportname: 'Tasks by Status',
  reportdescription: 'The status of all tasks that are not archived',
  access: workRights,
  parameters: [],
  chart: { reporttypename: 'Polar Area Chart', axis: 'Tasks' },
  compute: (asker) => ({
    labels: ['Status', 'Tasks'],
    tabulardata: [...byStatus(asker)].map(([Status, tasks]) => ({ Status, Tasks: tasks.length })),
  }),
  detail: {
    reportId: 109,
    reportname: 'Tasks',
    link,
    // A status that no task has any more leads to an empty list.
    compute: (asker, category) => table(asker, byStatus(asker).get(category) ?? []),
  },
};

const keyword: Parameter = {
  reportparameterId: 101,
  parametername: 'Keyword',
  parameterdescription: 'A part of the description, such as "shower"',
  parametertypeId: ParameterType.text,
  placeholder: 'keyword',
};

export const taskSearch: Report = {
  reportId: 10,
  reportname: 'Tasks by Keyword',
  reportdescription: 'Tasks that contain a word. Use it to find things that often break.',
  access: workRights,
  parameters: [keyword],
  link,
  compute(asker, chosen) {
    // Both texts are folded so that they are compared in the same form. Without a keyword the word
    // is empty, and since every text includes an empty one, all tasks are listed, archived ones
    // too.
    const word = fold(valueOf(asker, chosen, keyword, field.text(200).or('')));
    return table(
      asker,
      ownTasks.list(asker).filter(({ issueDesc }) => fold(issueDesc).includes(word)),
    );
  },
};

/** The hours between two times, or until now if there is no end. */
export const hoursBetween = (from: string, to?: string | null): number =>
  Math.max(0, (to ? Date.parse(to) : Date.now()) - Date.parse(from)) / 3_600_000;

/**
 * A period without an end counts until now, so the hours of a task in work grow with each call. A
 * task without periods has 0 hours.
 */
export const hoursWorked = (store: Store, { id }: StoredTask): number =>
  workPeriods(store)
    .by('taskId', id)
    .reduce((hours, { startTime, endTime }) => hours + hoursBetween(startTime, endTime), 0);

export const departmentOf = (store: Store, { departmentId }: StoredTask): string =>
  ownDepartments.nameOf(store, departmentId) ?? 'No department';

const statusOf = ({ maintenancestatusId }: StoredTask): string => statusNames[maintenancestatusId] ?? '';

/**
 * Only statuses that occur among the tasks get a group, so the chart shows no zeros.
 */
const byStatus = (asker: Asker) =>
  Map.groupBy(
    ownTasks.list(asker).filter(({ archived }) => !archived),
    statusOf,
  );

/** The time from which a task can be done. Tasks of a repetition are created long before their due day. */
function openedAt(store: Store, { seriesId, due, created, customerId }: StoredTask): string {
  // Only a repeated task with a due day can open later than it was created.
  if (!seriesId || !due) return created.at;
  // The due day begins at midnight in the customer's time zone, not in that of the server.
  const dueDay = DateTime.fromISO(due.slice(0, 10), { zone: zoneOf(store, customerId) }).toMillis();
  // The later time wins. A task created on 1 May and due on 20 May opens on the 20th, but one
  // created on 21 May for the same day opens when it is created.
  return new Date(Math.max(dueDay, Date.parse(created.at))).toISOString();
}

/**
 * The tasks of the chosen days. Cancelled tasks and those archived unfinished are left out, because it took no time to complete
 * them.
 */
function recent(asker: Asker, chosen: Chosen): StoredTask[] {
  const dayOf = calendarOf(asker);
  // The day before the period, which itself doesn't count: on 10 May, a choice of 3 gives 7 May,
  // so the 8th, 9th and 10th pass.
  const [before, today] = [dayPlus(dayOf(), { days: -past.steps(asker, chosen).length }), dayOf()];
  return ownTasks.list(asker).filter((task) => {
    const day = dayOf(openedAt(asker.store, task));
    // A completed task counts even if it is archived. An unfinished one counts only while it is
    // neither closed nor archived.
    const isGivenUp = task.maintenancestatusId !== TaskStatus.complete && (task.archived || isClosed(task));
    // The upper limit keeps out repeated tasks that already exist but are due after today.
    return !isGivenUp && day > before && day <= today;
  });
}

/**
 * The time of creation must first become a day of the calendar, while the due day is formatted as
 * it is stored. The taskId has no label and so no column, but the link needs it.
 */
function table(asker: Asker, tasks: StoredTask[]): ReportTable {
  const { store } = asker;
  const dayOf = calendarOf(asker);
  return {
    labels: ['Task', 'Room', 'Department', 'Status', 'Created', 'Due', 'Hours Worked'],
    tabulardata: tasks.map((task) => ({
      Task: task.issueDesc,
      Room: ownRooms.nameOf(store, task.roomId ?? 0) ?? '',
      Department: departmentOf(store, task),
      Status: statusOf(task),
      Created: shownDay(dayOf(task.created.at)),
      Due: task.due ? shownDay(task.due) : '',
      'Hours Worked': round(hoursWorked(store, task), 1),
      taskId: task.id,
    })),
  };
}
