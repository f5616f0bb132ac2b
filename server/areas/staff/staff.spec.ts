/*
 * Tests the staff routes over real HTTP against a server with the sample data. Each test starts
 * its own server and closes it afterwards, so changes to users or tasks don't carry over. Most
 * tests change a user through the change helper, then check the answer, the stored user or a new
 * sign-in. The names, ids and rights come from the sample users, so a change to the sample can
 * break tests here.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { ListedEmployee } from '../../../src/app/administration/users/employee.model.ts';
import { users } from '../../platform/accounts.ts';
import { passwordDigest } from '../../platform/credentials.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';
import { tasks } from '../tasks/tasks.service.ts';

let running: TestServer;
beforeEach(async () => (running = await startTestServer()));
afterEach(() => running.close());

/**
 * Reads the store directly, past the routes, and therefore also shows fields that no answer
 * contains. After a rename, look the user up by the new name.
 */
const stored = (username: string) => users(running.server.store).by('username', username)[0]!;
const right = (securityOptionName: string, allowed: boolean) => ({ securityOptionName, allowed });
/**
 * Finds the id by the current name. As the fields in more come last, they can replace userName,
 * and the request still goes to the same user. The caller is the administrator of the first
 * customer unless another is given.
 */
const change = (userName: string, more: object, by = 'admin@demo.test') =>
  running.as(by).call('/employee/update/', { userId: stored(userName).id, userName, ...more });
/**
 * Sends the digest of the password, as the routes expect, and returns only the status.
 */
const signIn = async (name: string, password: string) => {
  const authorization = `Basic ${btoa(`${name}:${passwordDigest(password)}`)}`;
  return (await fetch(`${running.address}/employee/login`, { headers: { authorization } })).status;
};

// The last three fields of the request try to choose the id, the customer and super-admin status.
// The checks below show that customer and status don't come from the request.
test('a new user gets exactly the chosen password, rights and views', async () => {
  const { data } = await running.as('admin@demo.test').call<{ response: ListedEmployee[] }>('/employee/newEmployee/', {
    userName: 'Ines@Demo.test',
    password: passwordDigest('Harbour1!'),
    security: [right('recordManager', true), right('admin', false)],
    lnkcustomerrecordviewId: [2, 1],
    lnkdefaultcustomerrecordviewId: 2,
    userId: 1,
    customerId: 2,
    superAdmin: true,
  });
  // The views were sent as 2, 1 and come back as 1, 2, because the list follows the order of the
  // views.
  expect(data.response).toMatchObject([{ lnkcustomerrecordviewId: '["1,2"]', defaultcustomerrecordviewId: 2 }]);
  expect(stored('ines@demo.test')).toMatchObject({ customerId: 1, superAdmin: false, tfaActive: 0 });
  // A refused right is stored as 0 and a right that was not sent is absent, hence the exact
  // comparison.
  expect(stored('ines@demo.test').security).toEqual({ recordManager: 1, admin: 0 });
  // Even the digest must appear neither in the stored user nor in the answer, since it is what a
  // client sends to sign in.
  expect(JSON.stringify([stored('ines@demo.test'), data])).not.toContain(passwordDigest('Harbour1!'));
  expect(await signIn('ines@demo.test', 'Harbour1!')).toBe(200);
});

// Covers the password null in both cases: for a new user it means that no sign-in works, for an
// existing one that the old password stays.
test("a user without a password can't sign in, and a save without one changes only the sent fields", async () => {
  await running.as('admin@demo.test').call('/employee/newEmployee/', { userName: 'ines@demo.test', password: null });
  expect(await signIn('ines@demo.test', '')).toBe(401);

  const before = stored('hana@demo.test');
  await change('hana@demo.test', { password: null, security: [], firstName: 'Hanna' });
  // Compares the whole user, so an empty list of rights must not have cleared the existing ones
  // either.
  expect(stored('hana@demo.test')).toEqual({ ...before, firstName: 'Hanna' });
});

test('a removed right takes effect at once, also for an open event connection', async () => {
  const desk = running.as('frontdesk@demo.test');
  const { send } = await desk.connect();
  // Picks the endpoint by the right it needs, not by its name, so the test survives renamed
  // events.
  const [event] = [...running.server.events.endpoints].find(([, { access }]) => access === 'chat')!;
  await change('frontdesk@demo.test', { security: [right('chat', false), right('recordManager', false)] });
  // The connection was opened while the right still existed, so the right has to be checked for
  // each event.
  expect(await send(event, {})).toEqual({ error: 'You do not have the right to do this' });
  expect((await desk.call('/guest/getGuests', {})).status).toBe(403);
});

test('deactivating a user tells how many open tasks nobody is responsible for any more', async () => {
  const { store } = running.server;
  const hana = { userId: stored('hana@demo.test').id, responsible: 1 } as const;
  const milo = { ...hana, userId: stored('milo@demo.test').id };
  // Clears the people of all tasks of the customer first, so that only the two assignments below
  // count.
  for (const { id } of tasks(store).by('customerId', 1)) tasks(store).update(id, { people: [] });
  // Open means not archived and with a status below 3. The test needs at least two such tasks in
  // the sample.
  const open = tasks(store).filter(
    ({ customerId, archived, maintenancestatusId: status }) => customerId === 1 && !archived && status < 3,
  );
  tasks(store).update(open[0]!.id, { people: [hana] });
  // The first task has only Hana, the second also Milo. Without Hana just the first has nobody
  // responsible, so the expected count is 1.
  tasks(store).update(open[1]!.id, { people: [hana, milo] });
  // A change that leaves the user active must not report a count at all.
  expect((await change('hana@demo.test', { firstName: 'Hanna' })).data).not.toHaveProperty('openTasks');
  expect((await change('hana@demo.test', { activeFlag: 0 })).data).toMatchObject({ openTasks: 1 });
});

// The second case sends two dates, one past and one far ahead. The user can only count as expired
// if expires decides and expiration is ignored.
test.each([
  ['switched off', { activeFlag: 0 }],
  ['expired', { expires: '2020-01-01', expiration: '2099-01-01' }],
  ['given a new password', { password: passwordDigest('Other1!') }],
])('a user who is %s is signed out everywhere', async (_what, changes) => {
  // Connects before the change, because the point is that an existing connection gets rejected.
  const { next } = await running.as('frontdesk@demo.test').connect();
  await change('frontdesk@demo.test', changes);
  await next('rejected');
  // The original sample password fails in all three cases, though with different statuses, so only
  // the range is checked.
  expect(await signIn('frontdesk@demo.test', 'Sample2024!')).toBeGreaterThan(400);
});

// Each row gives the case, the user to change, the sent fields, the caller and the expected
// status. An undefined caller selects the default administrator of change.
test.each([
  ["another customer's user", 'hana@demo.test', {}, 'admin@other.test', 404],
  ["another customer's department", 'admin@other.test', { departmentIds: [1] }, 'admin@other.test', 400],
  ["another customer's view", 'admin@other.test', { lnkcustomerrecordviewId: [1] }, 'admin@other.test', 400],
  ['a name that nobody can sign in with', 'hana@demo.test', { userName: 'hana' }, undefined, 400],
  ['a name that is taken', 'hana@demo.test', { userName: 'ADMIN@other.test' }, undefined, 409],
  [
    'a default view that is not chosen',
    'hana@demo.test',
    { lnkcustomerrecordviewId: [1], lnkdefaultcustomerrecordviewId: 2 },
    undefined,
    400,
  ],
  [
    'limiting the last administrator to a company',
    'admin@demo.test',
    { companyId: 1, lnkcustomerrecordviewId: [] },
    undefined,
    400,
  ],
  ['locking the last administrator out', 'admin@demo.test', { activeFlag: 0 }, undefined, 400],
])('a change of a user is refused: %s', async (_what, username, changes, by, status) => {
  const before = stored(username);
  expect((await change(username, changes, by)).status).toBe(status);
  // A refusal must leave nothing half done, so the whole user is compared with its state before
  // the request.
  expect(stored(username)).toEqual(before);
});

test("an administrator can't change a super-admin", async () => {
  // Grants the admin right first; otherwise the refusal could come from the missing right instead
  // of from the super-admin.
  await change('manager@demo.test', { security: [right('admin', true)] });
  const { status } = await change('admin@demo.test', { password: passwordDigest('Mine1!') }, 'manager@demo.test');
  expect(status).toBe(403);
});

test("an administrator who is limited to a company can't remove the limit or see the actions of staff", async () => {
  // The company limit stays in place while the admin right is added, so the four refusals below
  // stem from the limit.
  await change('travel@northwind.test', { security: [right('admin', true)] });
  const { call } = running.as('travel@northwind.test');
  const view = {
    recordViewName: 'All',
    status: 1,
    onlycompanyrecords: 0,
    userIds: [stored('travel@northwind.test').id],
  };
  const answers = [
    await call('/configuration/saveRecordView', view),
    await call('/configuration/updateRecordView', { ...view, customerrecordviewId: 1 }),
    await change('travel@northwind.test', { companyId: null }, 'travel@northwind.test'),
    await call('/userTracking/getUserActionLogs', {}),
  ];
  expect(answers.map(({ status }) => status)).toEqual([403, 403, 403, 403]);
});

// The sample customer is in New York, four hours behind UTC in May. At 23:30 there it is already
// 03:30 on May 13 in UTC, so a check by UTC date would refuse the first sign-in.
test("a user's last day ends at midnight in the customer's time zone", async () => {
  await change('hana@demo.test', { expires: '2099-05-12' });
  // Only Date is replaced. Real timers keep running, so the requests to the server still complete.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2099-05-12T23:30-04:00') });
  onTestFinished(() => void vi.useRealTimers());
  expect(await signIn('hana@demo.test', 'Sample2024!')).toBe(200);
  vi.setSystemTime('2099-05-13T00:30-04:00');
  expect(await signIn('hana@demo.test', 'Sample2024!')).toBe(403);
});

test("a temporary password stops working when the user's name changes", async () => {
  const { id } = stored('hana@demo.test');
  // Valid for another minute, so it can't have lapsed by time when the test looks at it.
  users(running.server.store).update(id, { temporaryPassword: { password: 'mailed', until: Date.now() + 60_000 } });
  await change('hana@demo.test', { userName: 'hanna@demo.test' });
  expect(stored('hanna@demo.test').temporaryPassword).toBeNull();
});

// The manager has every right except admin, so a missing security field can only be due to that
// one.
test('only administrators see the rights of colleagues', async () => {
  const { data } = await running.as('manager@demo.test').call<{ employeeDetails: object[] }>('/employee/getList');
  expect(data.employeeDetails[0]).not.toHaveProperty('security');
});

test('wrong passwords are limited when a user changes the password', async () => {
  const { call } = running.as('hana@demo.test');
  const attempt = (typed: string) =>
    call('/employee/changePassword', { currentPassword: passwordDigest(typed), newPassword: passwordDigest('New1!') });
  // Ten wrong guesses are sent at once, so the limit must also count parallel requests. After them
  // even the correct password is answered with 429.
  await Promise.all(Array.from({ length: 10 }, () => attempt('guess')));
  expect((await attempt('Sample2024!')).status).toBe(429);
});
