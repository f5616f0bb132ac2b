/*
 * Tests how the calendar places tasks and what dropping a card changes. parseTasksAsPerWeekDay
 * puts a task into a day column or among the overdue ones, isTarget decides whether a cell accepts
 * the card, and operationOf turns an accepted drop into actions and new dates. The drop tests
 * share one task, which is due on 8 March and belongs to users 1 and 3.
 */
import { DateTime } from 'luxon';

import { localMidnight } from '../../shared/dates/days';
import { type Task, TaskStatus } from '../task.model';
import { type Drop, isTarget, operationOf } from './calendar-drop';
import { parseTasksAsPerWeekDay } from './calendar-grid';

const march = (day: number) => DateTime.utc(2024, 3, day);
const local = (day: number) => DateTime.local(2024, 3, day, 9);
const utc = (day: number) => local(day).toUTC().toISO({ suppressMilliseconds: true });
/**
 * A cell without a day stands for the overdue column.
 */
const cell = (userId: number, day?: number) => ({ row: { userId, mappedTasks: [] }, day: day ? march(day) : null });
const task = {
  duedate: local(8).toISO(),
  reminderDate: local(6).toISO(),
  fullUsers: [{ userId: 1 }, { userId: 3 }],
} as Task;

// The day counts as it is written, with its own offset: 23:30 on 4 March at -11:00 is already 5
// March in UTC, yet it belongs in column 0. The limit "lweek" reaches back from 4 March to 26
// February, so 25 February is left out.
test.each<[string | null, number, number | 'overdue' | 'nowhere']>([
  ['2024-03-04T23:30:00-11:00', TaskStatus.complete, 0],
  ['2024-03-10T00:30:00+13:00', TaskStatus.assigned, 6],
  ['2024-03-11T00:00:00Z', TaskStatus.assigned, 'nowhere'],
  ['2024-02-26', TaskStatus.inProgress, 'overdue'],
  ['2024-02-25', TaskStatus.inProgress, 'nowhere'],
  ['2024-03-03', TaskStatus.canceled, 'nowhere'],
  [null, TaskStatus.assigned, 'nowhere'],
])(
  'in the week from 4 March, a task that is due on %s with the status %i has this column: %s',
  (duedate, maintenancestatusId, place) => {
    const rows = [{ userId: 1, mappedTasks: [{ ...task, duedate, maintenancestatusId }] }];
    const [row] = parseTasksAsPerWeekDay(rows, { startDate: march(4), periodLength: 7, taskOverdueLimit: 'lweek' });
    const column = row!.weekDays.findIndex(({ length }) => length);
    expect(row!.overDueTasks.length ? 'overdue' : column < 0 ? 'nowhere' : column).toBe(place);
  },
);

test('a card can\'t be dropped on its own cell, in the overdue column, or on "Unassigned Tasks"', () => {
  const targets = [cell(1, 8), cell(2), cell(0, 9), cell(2, 8)];
  expect(targets.map((to) => isTarget({ task, from: cell(1, 8), to }))).toEqual([false, false, false, true]);
});

// The reminder moves by as many days as the due date: from 8 to 12 March is four days, so the
// reminder goes from 6 to 10 March.
test.each<[string, Omit<Drop, 'task'>, string[], unknown[]]>([
  ['another user and day', { from: cell(1, 8), to: cell(2, 12) }, ['respChange', 'dateChange'], [utc(12), utc(10)]],
  ['another user', { from: cell(1, 8), to: cell(2, 8) }, ['respChange'], ['', '']],
  ['another user of the same task', { from: cell(1, 8), to: cell(3, 8) }, [], ['', '']],
  [
    'a day, from the overdue column',
    { from: cell(1), to: cell(1, 20) },
    ['dateChange'],
    [march(20), march(18)].map(localMidnight),
  ],
])('dropping a card on %s changes the right fields', (_name, drop, actions, [newDueDate, newReminderDate]) => {
  expect(operationOf({ task, ...drop })).toMatchObject({
    actions,
    taskCalendarActionOp: { dateChange: { newDueDate, newReminderDate } },
  });
});
