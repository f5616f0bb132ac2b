import { afterAll, beforeEach, expect, test } from 'vitest';

import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { taskAddresses, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { dayPlus, daysBetween, todayOf } from '../../../platform/days.ts';
import { users } from '../../../platform/accounts.ts';
import { startTestServer } from '../../../test-client.ts';
import { addToJourney, journeyEntries, resolveEntry } from '../../journey/journey.service.ts';
import { stays } from '../../records/records.service.ts';
import { type StoredTask, taskComments, tasks } from '../tasks.service.ts';
import { fillInPlans } from './older-series.ts';
import { allSeries, planOf } from './series.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [manager, hana, milo] = [as('manager@demo.test'), as('hana@demo.test'), as('milo@demo.test')];
const desk = await manager.connect();
const today = todayOf(store, 1);
const day = (days: number) => dayPlus(today, { days });

const single = stays(store).filter(
  ({ customerId, roomId, guestinstancetypeId: type }) => customerId === 1 && Boolean(roomId) && type === 1,
);
const { id: otherId } = stays(store).update(single.pop()!.id, {
  arrival: day(-1),
  departure: day(9),
  statusFlag: StayStatus.reserved,
});
let stayId: number;
let orderId: number;

const own = () =>
  [stayId, otherId].flatMap((id) =>
    tasks(store)
      .by('stayId', id)
      .filter(({ seriesId }) => seriesId),
  );
const on = (days: number) => own().find((task) => !task.calledOff && task.due!.startsWith(day(days)))!;
/** What isn't Hana's cleaning is named. */
const nameOf = ({ issueDesc, people }: StoredTask) =>
  [issueDesc, ...people.map(({ userId }) => users(store).get(userId!)!.firstName)]
    .join(' ')
    .replace(/^Clean( Hana)?/, '');
/** Where the days of the tasks that are to be done lie from today, and those that are done. */
const planned = (status: (status: number) => boolean = (one) => one < TaskStatus.complete) =>
  own()
    .filter(({ maintenancestatusId }) => status(maintenancestatusId))
    .sort((one, other) => one.due!.localeCompare(other.due!))
    .map((task) => daysBetween(today, task.due!.slice(0, 10)) + nameOf(task))
    .join(' ');
const staying = (changes: object) =>
  manager.call('/guest/updateGuestDetails', { datatype: 1, guestId: stayId, ...changes });
const status = (statusFlagId: number) =>
  manager.call('/guest/updateGuestStatusFlag', { customerGuestInstanceId: stayId, statusFlagId });
const done = (days: number) => manager.call(taskAddresses.close, { maintenanceId: on(days).id });
const commented = ({ id: taskId }: { id: number }) =>
  taskComments(store).insert({ taskId, userId: 1, at: new Date().toISOString(), text: 'Twin beds', attachment: null });

const daily = { repeatCount: 1, repeatType: 'day', endType: 'departure' };
/** The form of a task, saved with these changes. */
const updated = (days: number, changes: object) => {
  const { id, issueDesc, due } = on(days);
  const form = { issueDesc, dueDate: due, customerGuestInstanceId: stayId, reccurring: true, schedule: daily };
  return desk.send('updateTask', { maintenanceId: id, ...form, ...changes });
};
const given = (...days: number[]) =>
  manager.call('/maintenance/taskBulkUpdate', {
    context: 'standard',
    tasks: days.map((one) => on(one).id),
    standardFieldValues: { respMembers: [{ id: milo.user.id }] },
    additionalFieldValues: {},
  });

/** A daily task for a guest's request, counted from an arrival three days ago, until the departure in four. */
async function prepare(arrival = -3, departure = 4, form: object = {}) {
  stayId = single.pop()!.id;
  const period = { arrival: day(arrival), departure: day(departure), checkouttime: null };
  stays(store).update(stayId, { ...period, statusFlag: StayStatus.checkedIn });
  orderId = addToJourney(
    server,
    'stay',
    stayId,
    { customerId: 1, type: 'order', status: 0, details: { message: 'Come late' } },
    manager.user,
  ).id;
  await desk.send('newTask', {
    issueDesc: 'Clean',
    linkedorders: [orderId],
    dynamicDue: true,
    duedatedynamicoffset: 0,
    dueAfterTypeId: 3,
    dueAfterDynamicId: 2,
    dueTime: '10:00',
    userRespIds: [{ id: hana.user.id, type: 'user' }],
    reccurring: true,
    schedule: daily,
    ...form,
  });
  expect(await desk.next('taskAdded')).toMatchObject({ scheduled: 1 });
}
beforeEach(() => prepare());

/** The guest's stay that is running is merged into the next one. */
async function merged(form?: object) {
  const running = stayId;
  await prepare(6, 8, form);
  await manager.call('/management/mergeGuestRecords/', { masterGuestId: stayId, guestList: [running] });
}

/** The repetition as it was stored when it had no plan, and its tasks their places in it. */
function ofEarlierVersion(more: Partial<StoredTask> = {}) {
  const { id, ...series } = allSeries(store).get(own()[0]!.seriesId!)!;
  const planned = Object.keys(planOf({ ...series })).filter((name) => name !== 'stayId');
  const older = Object.entries(series).filter(([name]) => !planned.includes(name));
  allSeries(store).remove(id);
  allSeries(store).insert({ ...(Object.fromEntries(older) as typeof series), id });
  for (const task of own()) {
    const place = { day: undefined, occurrence: daysBetween(series.start.slice(0, 10), task.day!) };
    tasks(store).update(task.id, { ...more, ...(place as object) });
  }
  fillInPlans(store);
}

const inTurn = async (...steps: (() => unknown)[]) => {
  for (const step of steps) await step();
};

test.each<[string, () => unknown, string, string]>([
  ['as it is made', () => {}, '0 1 2 3 4', ''],
  ['moved with its stay', () => staying({ arrivalDate: day(2), departureDate: day(5) }), '2 3 4 5', ''],
  ['shortened', () => staying({ departureDate: day(2) }), '0 1 2', ''],
  ['extended', () => staying({ departureDate: day(6) }), '0 1 2 3 4 5 6', ''],
  ['done ahead', () => done(3), '0 1 2 4', '3'],
  [
    'shortened and extended, with a comment and a day that is done ahead',
    () =>
      inTurn(
        () => commented(on(3)),
        () => done(4),
        () => staying({ departureDate: day(1) }),
        () => staying({ departureDate: day(5) }),
      ),
    '0 1 2 3 5',
    '4',
  ],
  [
    'shortened and extended, with a day that somebody has cancelled',
    () =>
      inTurn(
        () => manager.call(taskAddresses.cancel, { maintenanceId: on(2).id }),
        () => staying({ departureDate: day(1) }),
        () => staying({ departureDate: day(3) }),
      ),
    '0 1 3',
    '',
  ],
  [
    'shortened by an earlier version and extended',
    () =>
      inTurn(
        () => staying({ departureDate: day(1) }),
        () => ofEarlierVersion({ calledOff: undefined }),
        () => staying({ departureDate: day(3) }),
      ),
    '0 1 2 3',
    '',
  ],
  [
    'done on the first day of a stay that begins a day later',
    () =>
      inTurn(
        () => staying({ arrivalDate: today }),
        () => done(0),
        () => staying({ arrivalDate: day(1) }),
      ),
    '1 2 3 4',
    '0',
  ],
  [
    'done on the first day of a stay that begins a day earlier',
    () =>
      inTurn(
        () => staying({ arrivalDate: today }),
        () => done(0),
        () => staying({ arrivalDate: day(-1) }),
      ),
    '1 2 3 4',
    '0',
  ],
  [
    'of a stay that is merged with one that has the same',
    async () => {
      const merged = stayId;
      await prepare();
      await manager.call('/management/mergeGuestRecords/', { masterGuestId: stayId, guestList: [merged] });
    },
    '0 1 2 3 4',
    '',
  ],
  ['of a running stay that is merged into the next one', () => merged(), '0 1 2 3 4 6 7 8', ''],
  [
    'of a running stay that is merged into the next one, whose arrival is put right',
    () =>
      inTurn(
        () => done(1),
        () => merged(),
        () => staying({ arrivalDate: day(-3) }),
      ),
    '0 2 3 4 5 6 7 8',
    '1',
  ],
  [
    'of a running stay that is merged into the next one, where that begins on a fixed day',
    () => merged({ dynamicDue: false, dueDate: `${day(6)}T10:00:00` }),
    '0 1 2 3 4 5 6 7 8',
    '',
  ],
  [
    'of every second day of a running stay that is merged into the next one, which has others',
    async () => {
      const [running, schedule] = [stayId, { ...daily, repeatCount: 2 }];
      await updated(0, { schedule });
      await prepare(5, 8, { dynamicDue: false, dueDate: `${day(5)}T10:00:00`, schedule });
      await manager.call('/management/mergeGuestRecords/', { masterGuestId: stayId, guestList: [running] });
    },
    '0 2 4 5 7',
    '',
  ],
  [
    'with single days changed, extended',
    () =>
      inTurn(
        () => given(2),
        () => updated(4, { issueDesc: 'Crib' }),
        () => staying({ departureDate: day(6) }),
      ),
    '0 1 2 Milo 3 4Crib Hana 5 6',
    '',
  ],
  [
    'given to a colleague for some days, extended',
    () =>
      inTurn(
        () => given(0, 1, 2),
        () => staying({ departureDate: day(5) }),
      ),
    '0 Milo 1 Milo 2 Milo 3 4 5',
    '',
  ],
  [
    'given to a colleague with all days that wait, extended',
    () =>
      inTurn(
        () => done(0),
        () => given(1, 2, 3, 4),
        () => staying({ departureDate: day(5) }),
      ),
    '1 Milo 2 Milo 3 Milo 4 Milo 5 Milo',
    '0',
  ],
  [
    'whose end is moved twice, with days that are given away, done ahead or have a comment',
    () =>
      inTurn(
        () => given(1),
        () => done(2),
        () => commented(on(3)),
        () => updated(0, { schedule: { ...daily, endType: 'on', endDate: day(1) } }),
        () => updated(1, { schedule: { ...daily, endType: 'on', endDate: day(6) } }),
      ),
    '0 1 Milo 3 4 5 6',
    '2',
  ],
  [
    'of another rhythm, with a day that has a comment, one that is done ahead and one that is given away',
    () =>
      inTurn(
        () => commented(on(1)),
        () => done(2),
        () => given(4),
        () => updated(0, { issueDesc: 'Towels', schedule: { ...daily, repeatCount: 2 } }),
      ),
    '0Towels Hana 1 4Towels Hana',
    '2',
  ],
  ['due after the check-out', () => staying({ checkouttime: '09:30' }), '0 1 2 3', ''],
  [
    'due after the check-out, with another task on the last day',
    () =>
      inTurn(
        () => updated(4, { issueDesc: 'Crib' }),
        () => staying({ checkouttime: '09:30' }),
      ),
    '0 1 2 3 4Crib Hana',
    '',
  ],
  [
    'that an earlier version has stored, extended',
    () =>
      inTurn(
        () => updated(4, { issueDesc: 'Crib' }),
        () => ofEarlierVersion(),
        () => staying({ departureDate: day(5) }),
      ),
    '0 1 2 3 4Crib Hana 5',
    '',
  ],
  [
    'that an earlier version has stored, with another task on the only day that is left, extended',
    () =>
      inTurn(
        ...[0, 1, 2, 3].map((one) => () => done(one)),
        () => updated(4, { issueDesc: 'Crib' }),
        () => ofEarlierVersion(),
        () => staying({ departureDate: day(5) }),
      ),
    '4Crib Hana 5',
    '0 1 2 3',
  ],
  ['of a cancelled stay', () => status(StayStatus.cancelled), '', ''],
  [
    'of a stay that is booked again',
    () =>
      inTurn(
        () => status(StayStatus.cancelled),
        () => status(StayStatus.reserved),
      ),
    '0 1 2 3 4',
    '',
  ],
  [
    'of a cancelled stay that is merged into another',
    () =>
      inTurn(
        () => status(StayStatus.cancelled),
        () => manager.call('/management/mergeGuestRecords/', { masterGuestId: otherId, guestList: [stayId] }),
      ),
    '',
    '',
  ],
  [
    "begun by a guest's request that is resolved",
    () => resolveEntry(server, journeyEntries(store).get(orderId)!, manager.user, true),
    '1 2 3 4',
    '0',
  ],
])('the days of a series %s are right', async (_name, happen, open, finished) => {
  await happen();
  await manager.call('/tasks/get', {});
  expect([planned(), planned((one) => one === TaskStatus.complete)]).toEqual([open, finished]);
});

test.each([
  { schedule: { ...daily, endType: 'after', endCount: 6 } },
  { schedule: { ...daily, endType: 'on', endDate: day(2) } },
  { dueDate: `${day(4)}T10:00:00`, schedule: { ...daily, endType: 'on', endDate: day(3) } },
])('an end that leaves out the very task on whose form it is entered is refused: %j', async (changes) => {
  expect((await updated(3, changes)).error).toContain('ends before');
  expect(planned()).toBe('0 1 2 3 4');
  await updated(3, { schedule: { ...daily, endType: 'after', endCount: 7 } });
  expect(planned()).toBe('0 1 2 3');
});

test('a stay that is booked again has the tasks that it had, and open lists hear of them', async () => {
  const before = own().map(({ id }) => id);
  await status(StayStatus.cancelled);
  const colleague = await as('hana@demo.test').connect();
  await status(StayStatus.reserved);
  expect(own().map(({ id }) => id)).toEqual(before);
  expect(await colleague.next('taskUpdated')).toMatchObject({ fulltask: { maintenanceId: before[0], archived: 0 } });
});

test('of several guests, who leaves before the first task is due gets none, unless the stay gets longer', async () => {
  await staying({ departureDate: today, checkouttime: '09:30' });
  const form = { issueDesc: 'Towels', dueDate: `${today}T10:00:00`, reccurring: true, schedule: daily };
  const others = { ...form, customerGuestInstanceArray: [stayId, otherId] };
  const daysOf = (id: number) =>
    tasks(store).filter((task) => task.stayId === id && task.issueDesc === 'Towels').length;
  expect((await desk.send('newTask', { ...form, customerGuestInstanceId: stayId })).error).toContain('ends before');
  await desk.send('newTask', others);
  expect([daysOf(stayId), daysOf(otherId)]).toEqual([0, 10]);
  await staying({ departureDate: day(1) });
  expect(daysOf(stayId)).toBe(1);
});
