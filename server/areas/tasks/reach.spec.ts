/*
 * Checks against a running test server that a manager's rights alone don't open a task outside the
 * user's reach. Three users in turn load the calendar, move one sample task and archive it. They
 * share one store, so what one row changes is there for the next.
 */
import { afterAll, expect, test } from 'vitest';

import type { TaskCalendarReply } from '../../../src/app/tasks/calendar/task-calendar.model.ts';
import { users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';
import { tasks } from './tasks.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const userOf = (username: string) => users(store).by('username', username)[0]!;
// With the manager's own security, this user can't be refused for want of rights, so the 404 has
// to come from reach.
users(store).update(userOf('travel@northwind.test').id, { security: userOf('manager@demo.test').security });

const [task] = tasks(store).by('issueDesc', 'Door lock reports a low battery');
const nobody = { userData: {} };
const move = {
  actions: ['dateChange'],
  taskCalendarActionOp: {
    respChange: { addUser: nobody, removeUser: nobody },
    dateChange: { newDueDate: '2030-01-15T12:00:00Z', newReminderDate: '' },
    taskDetails: { maintenanceId: task!.id },
  },
};

// The manager stays last: that row really moves and archives the task, which could hide it from
// any row after it.
test.each([
  ['travel@northwind.test', false],
  ['admin@other.test', false],
  ['manager@demo.test', true],
])('%s can see, move and archive a task of the property: %s', async (username, reaches) => {
  const who = as(username);
  const { data } = await who.call<TaskCalendarReply>('/maintenance/getReqsGroupedByUser', {
    overdueDate: '2000-01-01',
    beforeDate: '2100-01-01',
  });
  const moved = await who.call('/maintenance/taskCalendarOp', move);
  const archived = await who.call('/maintenance/taskBulkUpdate', { context: 'archive', tasks: [task!.id] });
  expect(JSON.stringify(data).includes(task!.issueDesc)).toBe(reaches);
  expect([moved.status, archived.status]).toEqual(reaches ? [200, 200] : [404, 404]);
});
