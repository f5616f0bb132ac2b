/*
 * Follows one visit from saving to the administrator's log, through each filter, and checks who
 * may read it. The steps build on each other: the visit saved first is the newest sign-in that
 * later filters must find.
 */
import { afterAll, expect, test } from 'vitest';

import { startTestServer } from '../../test-client.ts';

const running = await startTestServer();
afterAll(running.close);

interface SignIn {
  username: string;
  list: { url: string; id: string | null; accessedOn: string }[];
}

test("an administrator sees which pages the customer's staff have opened, with filters", async () => {
  const [admin, desk] = [running.as('admin@demo.test'), running.as('frontdesk@demo.test')];
  // The body names the administrator, yet the log must show the visit under the user who sent it.
  await desk.call('/userTracking/saveUserAction', {
    url: '/main/task/3',
    module: 'task',
    id: '3',
    userId: admin.user.id,
  });
  const logs = async (filter: object) => (await admin.call<SignIn[]>('/userTracking/getUserActionLogs', filter)).data;
  // Null lists and an empty timeframe filter nothing.
  const all = { module: null, userIds: null, timeframe: {} };

  const [newest, ...older] = await logs(all);
  expect(newest).toMatchObject({ username: 'frontdesk@demo.test', list: [{ url: '/main/task/3', id: '3' }] });
  expect(older.length).toBeGreaterThan(1);
  expect(await logs({ ...all, module: ['task'] })).toEqual([newest]);
  expect(await logs({ ...all, userIds: admin.user.id })).toEqual([]);
  // The Swedish locale writes a date as year-month-day. The day is taken in New York, where 03:04
  // UTC still belongs to the day before.
  const today = `${new Date(newest!.list[0]!.accessedOn).toLocaleDateString('sv', { timeZone: 'America/New_York' })}T00:00:00.000Z`;
  expect(await logs({ ...all, timeframe: { start: today, end: today } })).toEqual([newest]);

  const { data } = await admin.call<{ modules: string[] }>('/userTracking/userTrackingMetadata', {});
  expect(data.modules).toContain('task');
  expect((await desk.call('/userTracking/getUserActionLogs', all)).status).toBe(403);
  // Another customer's administrator is let in but finds nothing.
  expect((await running.as('admin@other.test').call('/userTracking/getUserActionLogs', all)).data).toEqual([]);
});
