import { DateTime } from 'luxon';
import { afterAll, expect, test } from 'vitest';

import {
  Dates,
  type SavedTaskFilter,
  ShowMe,
  Sort,
  taskFilterAddresses,
} from '../../../../src/app/tasks/filter/task-filter.model.ts';
import { type TaskGroup, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { users } from '../../../platform/accounts.ts';
import { zoneOf } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { invoices } from '../../invoices/invoices.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { contactOf, stays } from '../../records/records.service.ts';
import { buildingOf, rooms } from '../../rooms/rooms.service.ts';
import { storedMoment } from '../planning/dates.ts';
import { type StoredTask, tasks } from '../tasks.service.ts';
import { barePlan, unstarted } from '../unstarted.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [manager, hana] = [as('manager@demo.test'), as('hana@demo.test')];

const now = DateTime.local({ zone: zoneOf(store, 1) });
const inDays = (days: number) => storedMoment(now.plus({ days }).endOf('day'));
const stay = stays(store)
  .by('customerId', 1)
  .find(({ roomId }) => roomId && buildingOf(store, rooms(store).get(roomId)!))!;
const [room, guest] = [rooms(store).get(stay.roomId!)!, contactOf(store, stay)];
const building = buildingOf(store, room)!;
const urgent = labels(store).by('tagName', 'Urgent')[0]!;
const [departmentId] = hana.user.departmentIds;

for (const { id } of tasks(store).filter(() => true)) tasks(store).remove(id);
const add = (name: string, task: Partial<StoredTask>) =>
  tasks(store).insert({
    ...barePlan(name),
    ...unstarted({ people: task.people ?? [] }),
    customerId: 1,
    created: { userId: manager.user.id, at: new Date(tasks(store).size).toISOString() },
    ...task,
  });
add('late', { due: inDays(-2), stayId: stay.id, roomId: room.id });
add('today', { due: inDays(0), people: [{ userId: hana.user.id, responsible: 1 }] });
const { id: former } = users(store).update(as('milo@demo.test').user.id, { active: false });
add('tomorrow', {
  due: inDays(1),
  departmentId,
  labels: [{ tagId: urgent.id, valuebool: 1 }],
  people: [{ userId: former, responsible: 1 }],
  maintenancestatusId: TaskStatus.unassigned,
});
add('whenever', { created: { userId: hana.user.id, at: new Date().toISOString() } });
add('done', { maintenancestatusId: TaskStatus.complete });
add('shelved', { maintenancestatusId: TaskStatus.complete, archived: 1 });

const day = (days: number) => `${inDays(days).slice(0, 10)}T00:00:00.000Z`;

test.each<[object, string]>([
  [{}, 'tomorrow late today whenever'],
  [{ generalFilter: [ShowMe.mine] }, 'today'],
  [{ generalFilter: [ShowMe.myDepartments, ShowMe.madeByMe] }, 'tomorrow whenever'],
  [{ generalFilter: [ShowMe.nobodys] }, 'tomorrow late whenever'],
  [{ generalFilter: [ShowMe.attention] }, 'late'],
  [{ taskStatusFilter: ['2', '3'] }, 'today done'],
  [{ showArchived: true }, 'tomorrow late today whenever shelved'],
  [{ dateFilter: Dates.today }, 'late today'],
  [{ dateFilter: Dates.tomorrow }, 'tomorrow'],
  [{ dateFilter: Dates.today, timeZone: 'Pacific/Auckland' }, 'late'],
  [{ dateFilter: Dates.tomorrow, timeZone: 'Pacific/Auckland' }, 'today'],
  [{ dateFilter: Dates.coming }, 'tomorrow today'],
  [{ dateFilter: Dates.past }, 'late'],
  [{ dateFilter: Dates.overdue }, 'late'],
  [{ dateFilter: Dates.none }, 'whenever'],
  [{ dateFilter: Dates.custom, customStartDate: day(-1), customEndDate: day(0) }, 'today'],
  [{ confirmationNum: stay.confirmationNumber }, 'late'],
  [{ nameSearch: `${guest.lastName} ${guest.firstName}` }, 'late'],
  [{ nameSearch: 'WHENEVER' }, 'whenever'],
  [{ taskUsers: [hana.user.id] }, 'today'],
  [{ taskDepartments: [0] }, 'late today whenever'],
  [{ roomTypeId: room.roomTypeId }, 'late'],
  [{ building: [building] }, 'late'],
  [{ rooms: [room.id + 1] }, ''],
  [{ labels: [{ tagId: urgent.id, tagValueTypeId: urgent.tagValueTypeId }] }, 'tomorrow'],
  [{ taskDepartments: [0], taskSort: Sort.dueLast }, 'today late whenever'],
  [{ taskDepartments: [0], taskSort: Sort.newest }, 'whenever today late'],
  [{ taskDepartments: [0], taskSort: Sort.status }, 'late whenever today'],
])('the board filtered by %j shows "%s"', async (filter, expected) => {
  const { data } = await hana.call<TaskGroup[]>('/tasks/get', filter);
  expect(data.flatMap((group) => group.tasks.map(({ issueDesc }) => issueDesc)).join(' ')).toBe(expected);
});

test('the task filter offers only rooms of the selected buildings', async () => {
  const { data } = await hana.call<{ tagvalueId: number }[]>('/roomType/getRooms', { buildingFilter: [building] });
  expect(new Set(data.map(({ tagvalueId }) => tagvalueId))).toEqual(new Set([building]));
});

test('a saved task filter is visible only to its user, and its name must be unique', async () => {
  const save = (who: typeof hana, nameSearch: string, lnksavedguestfilterId?: number) =>
    who.call(taskFilterAddresses.save, {
      savedguestfiltername: 'Mine',
      savedguestfilterobject: { nameSearch },
      lnksavedguestfilterId,
    });
  const saved = async (who: typeof hana) => (await who.call<SavedTaskFilter[]>(taskFilterAddresses.saved, {})).data;
  await save(hana, 'first');
  const id = (await saved(hana))[0]!.lnksavedguestfilterId;
  expect((await save(hana, 'second')).status).toBe(400);
  expect((await save(manager, 'foreign', id)).status).toBe(404);
  await save(hana, 'third', id);
  expect(await saved(hana)).toMatchObject([{ savedguestfilterobject: { nameSearch: 'third' } }]);
  expect(await saved(manager)).toEqual([]);
});

test("a label used in a saved task filter can't be deleted while the filter's user is active", async () => {
  const { id: tagId } = labels(store).insert({ ...urgent, id: undefined, tagName: 'VIP', placeholderident: 'vip' });
  const filter = { labels: [{ tagId, connectorId: 1, searchOptionId: 1, value: true }] };
  await hana.call(taskFilterAddresses.save, { savedguestfiltername: 'VIPs', savedguestfilterobject: filter });
  const deleteLabel = () => as('admin@demo.test').call('/tagging/deleteLabel', { tagId });
  expect((await deleteLabel()).error).toContain(
    `The saved task filter "VIPs" of ${hana.user.firstName} ${hana.user.lastName} uses this label`,
  );
  users(store).update(hana.user.id, { active: false });
  expect((await deleteLabel()).status).toBe(200);
  users(store).update(hana.user.id, { active: true });
});

test('contacts are found by their tasks and invoices, but only by users who may see these', async () => {
  const ask = (filter: object, who = manager) => who.call<{ guestMasterId: number }[]>('/contacts/getContacts', filter);
  const found = async (filter: object) => (await ask(filter)).data.map(({ guestMasterId }) => guestMasterId);
  const [invoice] = invoices(store).by('customerId', 1);
  const [byTask, byInvoice] = [
    { task: { dateFilter: Dates.overdue } },
    { invoice: { invoiceId: String(invoice!.id) } },
  ];
  expect(await found(byTask)).toEqual([guest.id]);
  expect(await found(byInvoice)).toEqual([invoice!.payeeId]);
  expect(await found({ task: { memberOptions: 1 }, invoice: {} })).toEqual(await found({}));
  expect(await found({ invoice: { searchByAmt: 'LessThan', invoiceAmount2: '5' } })).toEqual(await found({}));
  for (const filter of [byTask, byInvoice]) expect((await ask(filter, as('contacts@demo.test'))).status).toBe(400);
});
