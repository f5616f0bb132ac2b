import { afterAll, describe, expect, test } from 'vitest';

import type { TaskCalendarReply } from '../../../src/app/tasks/calendar/task-calendar.model.ts';
import { TaskStatus } from '../../../src/app/tasks/task.model.ts';
import { startTestServer } from '../../test-client.ts';
import { labels } from '../labels/labels.service.ts';
import { type StoredTask, tasks, workPeriods } from './tasks.service.ts';
import { barePlan, unstarted } from './unstarted.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const manager = as('manager@demo.test');
const [hana, milo] = [as('hana@demo.test').user.id, as('milo@demo.test').user.id];
const due = '2030-03-04T21:00:00-05:00';

function add(task: Partial<StoredTask> = {}): number {
  const people = task.people ?? [{ userId: hana, responsible: 1 as const }];
  const created = { userId: manager.user.id, at: new Date().toISOString() };
  return tasks(store).insert({
    ...barePlan('Task'),
    ...unstarted({ people }),
    customerId: 1,
    created,
    people,
    due,
    ...task,
  }).id;
}
const stored = (id: number) => tasks(store).get(id)!;

describe('the calendar', () => {
  const drop = (maintenanceId: number, { from = 0, to = 0, newDueDate = '', duedate = due }) =>
    manager.call('/maintenance/taskCalendarOp', {
      actions: [...(to ? ['respChange'] : []), ...(newDueDate ? ['dateChange'] : [])],
      taskCalendarActionOp: {
        respChange: { addUser: { userData: { userId: to } }, removeUser: { userData: { userId: from } } },
        dateChange: { newDueDate, newReminderDate: '' },
        taskDetails: { maintenanceId, duedate },
      },
    });

  test('the member options choose the rows, and unassigned tasks are listed separately', async () => {
    const at = { due: '2031-01-08T23:00:00-05:00' };
    const [own, nobodys] = [add(at), add({ ...at, people: [] })];
    add({ due: '2030-12-30T09:00:00-05:00', people: [{ userId: milo, responsible: 1 }] });
    const load = async (filter: object) => {
      const bounds = { overdueDate: '2030-12-25', beforeDate: '2031-01-08' };
      return (await manager.call<TaskCalendarReply>('/maintenance/getReqsGroupedByUser', { ...bounds, ...filter }))
        .data;
    };
    // The bounds that a console east of UTC sends for the week from 2 January.
    const east = {
      startDate: '2031-01-02',
      taskStartDate: '2031-01-01T00:00:00Z',
      endStartDate: '2031-01-08T00:00:00Z',
    };
    expect((await load({ memberOptions: 0, ...east })).filteredTasks).toMatchObject([
      { userId: hana, mappedTasks: [{ maintenanceId: own }] },
    ]);
    expect(await load({ memberOptions: 3, taskUsers: [milo] })).toMatchObject({
      filteredTasks: [{ userId: milo }],
      unassignedTasks: [{ maintenanceId: nobodys }],
    });
    const [all, active] = [await load({ memberOptions: 1 }), await load({ memberOptions: 2 })];
    expect(all.filteredTasks.length).toBeGreaterThan(active.filteredTasks.length);
  });

  test('a drop replaces one user and changes the due day, which midnight in any time zone stands for', async () => {
    const member = { userId: manager.user.id, responsible: 0 } as const;
    const id = add({ people: [{ userId: hana, responsible: 1 }, member] });
    await drop(id, { from: hana, to: milo, newDueDate: '2030-03-08T00:00:00+13:00' });
    expect(stored(id)).toMatchObject({
      due: '2030-03-08T00:00:00-05:00',
      people: [member, { userId: milo, responsible: 1 }],
    });

    const nobodys = add({ people: [] });
    await drop(nobodys, { to: milo, newDueDate: '2030-03-06T02:00:00Z' });
    expect(stored(nobodys)).toMatchObject({
      due: '2030-03-05T21:00:00-05:00',
      maintenancestatusId: TaskStatus.assigned,
    });
  });

  test.each([
    ['a closed task', { maintenancestatusId: TaskStatus.complete }, { from: hana, to: milo }],
    ['a task that a colleague has moved', { due: '2030-03-05T21:00:00-05:00' }, { newDueDate: '2030-03-08T02:00:00Z' }],
    ['a task that a colleague has handed on', {}, { from: manager.user.id, to: milo }],
    ['a task that somebody has been assigned to meanwhile', {}, { to: milo }],
  ])("a drop on the calendar doesn't change %s", async (_name, task, move) => {
    const before = stored(add(task));
    expect((await drop(before.id, move)).status).toBe(409);
    expect(stored(before.id)).toEqual(before);
  });
});

describe('a bulk update', () => {
  const update = (context: string, ids: number[], fields: object = {}) =>
    manager.call('/maintenance/taskBulkUpdate', {
      context,
      tasks: ids,
      bulkStatus: 0,
      standardFieldValues: {},
      additionalFieldValues: {},
      ...fields,
    });

  test('a new status starts or ends the work period, and only closed tasks are archived with it', async () => {
    const id = add();
    await update('status', [id], { bulkStatus: TaskStatus.inProgress, archiveStatus: true });
    expect(stored(id).archived).toBe(0);
    expect(workPeriods(store).by('taskId', id)).toMatchObject([{ userId: manager.user.id, endTime: null }]);
    await update('status', [id], { bulkStatus: TaskStatus.complete, archiveStatus: true });
    expect(stored(id)).toMatchObject({ archived: 1, completed: { userId: manager.user.id } });
    expect(workPeriods(store).by('taskId', id)).toMatchObject([{ endTime: expect.any(String) }]);
  });

  // The user in Auckland chooses the 20th. There, 21:00 in New York on the 19th is already the 20th.
  test('a new due date keeps the time of day and moves the reminder, and fields left empty are not changed', async () => {
    const id = add({ reminder: '2030-03-02T08:00:00-05:00' });
    const standardFieldValues = { dueDate: '2030-03-20T00:00:00.000Z', respMembers: [{ id: milo, type: 'user' }] };
    await update('standard', [id], { standardFieldValues, timeZone: 'Pacific/Auckland' });
    expect(stored(id)).toMatchObject({
      issueDesc: 'Task',
      due: '2030-03-19T21:00:00-04:00',
      reminder: '2030-03-17T08:00:00-04:00',
      people: [{ userId: milo, responsible: 1 }],
    });
  });

  test('a completed task stays completed when other people become responsible', async () => {
    const id = add({ maintenancestatusId: TaskStatus.complete });
    await update('standard', [id], { standardFieldValues: { respMembers: [{ id: milo }] } });
    expect(stored(id)).toMatchObject({ maintenancestatusId: TaskStatus.complete, people: [{ userId: milo }] });
  });

  test('only newly responsible users are notified', async () => {
    const before = server.outbox.newestFirst().length;
    const respMembers = [{ id: hana }, { id: milo }];
    const ids = [add({ notificationTypeId: 3 })];
    await update('standard', ids, { standardFieldValues: { respMembers, sendNotificationToNewRespUsers: true } });
    expect(server.outbox.newestFirst().slice(0, -before)).toMatchObject([{ to: 'milo@demo.test' }]);
  });

  test('a new label is added to the labels of a task', async () => {
    const [urgent, parts] = ['Urgent', 'Needs Parts'].map((name) => labels(store).by('tagName', name)[0]!.id);
    const id = add({ labels: [{ tagId: urgent!, valuebool: 1 }] });
    await update('additional', [id], { additionalFieldValues: [{ tag: { tagId: parts }, value: true }] });
    expect(stored(id).labels).toMatchObject([{ tagId: urgent }, { tagId: parts }]);
  });

  test("if one task can't be changed, none of the tasks is changed", async () => {
    const id = add();
    const remind = { standardFieldValues: { reminder: true, useDue: true } };
    expect((await update('standard', [id, add({ due: null })], remind)).status).toBe(400);
    expect((await update('archive', [id, add({ customerId: 2 })])).status).toBe(404);
    expect(stored(id)).toMatchObject({ reminder: null, archived: 0 });
  });
});
