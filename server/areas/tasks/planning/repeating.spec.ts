/*
 * Checks on which days a repeating task exists after its stay, its schedule or its single tasks
 * have changed. The tests act as demo users on a running test server and then read its store
 * directly. Before each test, prepare takes an unused stay and gives it a daily task; stayId and
 * orderId point to the latest one. Days are numbers counted from today, and expected results are
 * short strings of them.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';

import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { taskAddresses, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { dayPlus, daysBetween, todayOf } from '../../../platform/days.ts';
import { users } from '../../../platform/accounts.ts';
import { startTestServer } from '../../../test-client.ts';
import { addToJourney, journeyEntries, resolveEntry } from '../../journey/journey.service.ts';
import { stays } from '../../records/records.service.ts';
import { type StoredTask, taskComments, tasks } from '../tasks.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [manager, hana, milo] = [as('manager@demo.test'), as('hana@demo.test'), as('milo@demo.test')];
const desk = await manager.connect();
const today = todayOf(store, 1);
const day = (days: number) => dayPlus(today, { days });

/**
 * The tests share one store, so each call of prepare takes a stay out of this list for good. A
 * test that merges stays uses up two.
 */
const single = stays(store).filter(
  ({ customerId, roomId, guestinstancetypeId: type }) => customerId === 1 && Boolean(roomId) && type === 1,
);
/**
 * This second stay is the same for the whole file. It serves as the target of a merge and as a
 * stay that is long enough.
 */
const { id: otherId } = stays(store).update(single.pop()!.id, {
  arrival: day(-1),
  departure: day(9),
  statusFlag: StayStatus.reserved,
});
let stayId: number;
let orderId: number;

/**
 * Reads both stays, so that tasks are found after a merge too. Tasks outside a repetition don't
 * count.
 */
const own = () =>
  [stayId, otherId].flatMap((id) =>
    tasks(store)
      .by('stayId', id)
      .filter(({ seriesId }) => seriesId),
  );
/**
 * Finds finished tasks as well as open ones, but none that are called off. The present stay is
 * searched first.
 */
const on = (days: number) => own().find((task) => !task.calledOff && task.due!.startsWith(day(days)))!;
/** The description and the people of a task, without "Clean" and "Hana", which are the usual ones. */
const nameOf = ({ issueDesc, people }: StoredTask) =>
  [issueDesc, ...people.map(({ userId }) => users(store).get(userId!)!.firstName)]
    .join(' ')
    .replace(/^Clean( Hana)?/, '');
/** The tasks with such a status (by default the open ones), each as the number of days from today and its differences. */
const planned = (status: (status: number) => boolean = (status) => status < TaskStatus.complete) =>
  own()
    .filter(({ maintenancestatusId }) => status(maintenancestatusId))
    .sort((a, b) => a.due!.localeCompare(b.due!))
    .map((task) => daysBetween(today, task.due!.slice(0, 10)) + nameOf(task))
    .join(' ');
const staying = (changes: object) =>
  manager.call('/guest/updateGuestDetails', { datatype: 1, guestId: stayId, ...changes });
const status = (statusFlagId: number) =>
  manager.call('/guest/updateGuestStatusFlag', { customerGuestInstanceId: stayId, statusFlagId });
const done = (days: number) => manager.call(taskAddresses.close, { maintenanceId: on(days).id });
/**
 * Writes straight to the store. A comment keeps a task on its day: when the rhythm changes to
 * every second day, the commented task on day 1 stays, while the untouched one on day 3 goes.
 */
const commented = ({ id: taskId }: { id: number }) =>
  taskComments(store).insert({ taskId, userId: 1, at: new Date().toISOString(), text: 'Twin beds', attachment: null });

/**
 * Ends with the stay, so a new departure adds or removes tasks without a change to the schedule.
 */
const daily = { repeatCount: 1, repeatType: 'day', endType: 'departure' };
/** Saves the form of a task with these changes. */
const updated = (days: number, changes: object) => {
  // The people are not sent, so the server keeps the stored ones. That is why a task renamed to
  // "Crib" still belongs to Hana.
  const { id, issueDesc, due } = on(days);
  const form = { issueDesc, dueDate: due, customerGuestInstanceId: stayId, reccurring: true, schedule: daily };
  return desk.send('updateTask', { maintenanceId: id, ...form, ...changes });
};
/**
 * Giving away three of five open tasks leaves the repetition's own plan alone, so a new day 5 goes
 * to Hana. Giving away all the open ones changes the plan, and day 5 goes to Milo.
 */
const given = (...days: number[]) =>
  manager.call('/maintenance/taskBulkUpdate', {
    context: 'standard',
    tasks: days.map((day) => on(day).id),
    standardFieldValues: { respMembers: [{ id: milo.user.id }] },
    additionalFieldValues: {},
  });

/** Creates a daily task for a guest's request on a stay. The days are counted from today. */
async function prepare(arrival = -3, departure = 4, form: object = {}) {
  // By default the stay began three days ago and ends in four. Its repetition has open tasks on
  // days 0 to 4 only, as past days get none. Without a check-out time, the task at 10:00 on the
  // last day counts too; with 09:30 it would go.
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
  // The form names the request but no stay: the server takes the stay from the request's subject.
  // The stay needs its new period before this, because the days of the repetition follow from it.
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
  // The event is sent after the commit, so the tasks are stored once it has arrived.
  expect(await desk.next('taskAdded')).toMatchObject({ scheduled: 1 });
}
// The arrow function keeps Vitest's test context from being passed as the arrival.
beforeEach(() => prepare());

/** Merges the present stay into the guest's next one, which has the same daily task. */
async function merged(form?: object) {
  // prepare replaces stayId, so the id of the present stay is kept first. Afterwards stayId is the
  // stay that remains. Day 5 lies between the two stays, which is why the plain merge expects no
  // task there.
  const running = stayId;
  await prepare(6, 8, form);
  await manager.call('/management/mergeGuestRecords/', { masterGuestId: stayId, guestList: [running] });
}

/**
 * The steps are functions so that on(3), for example, looks for its task only when its turn comes,
 * after the earlier steps have changed the days.
 */
const inTurn = async (...steps: (() => unknown)[]) => {
  for (const step of steps) await step();
};

// A row holds the end of the test's name, the actions, the open tasks and the finished ones. A
// number alone is a task with the usual description and person: "Clean Hana" on day 2 becomes "2",
// "Clean Milo" becomes "2 Milo", and "Crib Hana" on day 4 stays whole as "4Crib Hana". A cancelled
// task appears in neither string.
test.each<[string, () => unknown, string, string]>([
  ['without any change', () => {}, '0 1 2 3 4', ''],
  ['that moves with its stay', () => staying({ arrivalDate: day(2), departureDate: day(5) }), '2 3 4 5', ''],
  ['of a stay that gets shorter', () => staying({ departureDate: day(2) }), '0 1 2', ''],
  ['of a stay that gets longer', () => staying({ departureDate: day(6) }), '0 1 2 3 4 5 6', ''],
  ['of a guest who leaves early', () => status(StayStatus.checkedOut), '0', ''],
  [
    'of a guest who leaves early by mistake',
    () =>
      inTurn(
        () => status(StayStatus.checkedOut),
        () => status(StayStatus.checkedIn),
      ),
    '0 1 2 3 4',
    '',
  ],
  ['with a task done ahead of its day', () => done(3), '0 1 2 4', '3'],
  [
    'of a stay that gets shorter and longer again, with a comment and a task done ahead of its day',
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
    'of a stay that gets shorter and longer again, with a task that somebody has cancelled',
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
    'with the first task done, of a stay that then begins a day later',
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
    'with the first task done, of a stay that then begins a day earlier',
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
    'of a stay that is merged with one that has the same repetition',
    async () => {
      // Here the name is the id of the earlier stay and hides the function. Both stays have tasks
      // on days 0 to 4, and each day must remain only once.
      const merged = stayId;
      await prepare();
      await manager.call('/management/mergeGuestRecords/', { masterGuestId: stayId, guestList: [merged] });
    },
    '0 1 2 3 4',
    '',
  ],
  ['of a present stay that is merged into the next one', () => merged(), '0 1 2 3 4 6 7 8', ''],
  [
    'of a present stay that is merged into the next one, whose arrival is then corrected',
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
    'of a present stay that is merged into the next one, whose repetition begins on a fixed day',
    () => merged({ dynamicDue: false, dueDate: `${day(6)}T10:00:00` }),
    '0 1 2 3 4 5 6 7 8',
    '',
  ],
  [
    'on every second day of a present stay that is merged into the next one, which has other days',
    async () => {
      const [running, schedule] = [stayId, { ...daily, repeatCount: 2 }];
      // This has to come before the next prepare, since updated works on the present stay. The
      // first repetition then has days 0, 2 and 4. The second starts from its own day 5 and gives
      // 5 and 7, instead of going on with 6 and 8.
      await updated(0, { schedule });
      await prepare(5, 8, { dynamicDue: false, dueDate: `${day(5)}T10:00:00`, schedule });
      await manager.call('/management/mergeGuestRecords/', { masterGuestId: stayId, guestList: [running] });
    },
    '0 2 4 5 7',
    '',
  ],
  [
    'with single tasks changed, of a stay that gets longer',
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
    'with some tasks given to a colleague, of a stay that gets longer',
    () =>
      inTurn(
        () => given(0, 1, 2),
        () => staying({ departureDate: day(5) }),
      ),
    '0 Milo 1 Milo 2 Milo 3 4 5',
    '',
  ],
  [
    'with all open tasks given to a colleague, of a stay that gets longer',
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
    'whose end changes twice, with tasks given away, done ahead of their day or commented',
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
    'with a new rhythm, and with tasks commented, done ahead of their day or given away',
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
  ['that is due after the check-out time', () => staying({ checkouttime: '09:30' }), '0 1 2 3', ''],
  [
    'that is due after the check-out time, with another task on the last day',
    () =>
      inTurn(
        () => updated(4, { issueDesc: 'Crib' }),
        () => staying({ checkouttime: '09:30' }),
      ),
    '0 1 2 3 4Crib Hana',
    '',
  ],
  ['of a cancelled stay', () => status(StayStatus.cancelled), '', ''],
  [
    'of a stay that is cancelled and then booked again',
    () =>
      inTurn(
        () => status(StayStatus.cancelled),
        () => status(StayStatus.reserved),
      ),
    '0 1 2 3 4',
    '',
  ],
  [
    'of a cancelled stay that is merged into another one',
    () =>
      inTurn(
        () => status(StayStatus.cancelled),
        () => manager.call('/management/mergeGuestRecords/', { masterGuestId: otherId, guestList: [stayId] }),
      ),
    '',
    '',
  ],
  [
    "for a guest's request that is resolved",
    () => resolveEntry(server, journeyEntries(store).get(orderId)!, manager.user, true),
    '1 2 3 4',
    '0',
  ],
])('a repetition %s has tasks on the expected days', async (_name, happen, open, finished) => {
  await happen();
  // A task list is requested before the comparison, so the expected days must also hold once a
  // client has loaded its tasks.
  await manager.call('/tasks/get', {});
  expect([planned(), planned((status) => status === TaskStatus.complete)]).toEqual([open, finished]);
});

// The count includes the past days since the arrival, although they have no tasks. From day -3, 6
// tasks end on day 2, just before the edited one on day 3, and 7 end on day 3 itself. In the last
// row the task moves to day 4, beyond the end on day 3.
test.each([
  { schedule: { ...daily, endType: 'after', endCount: 6 } },
  { schedule: { ...daily, endType: 'on', endDate: day(2) } },
  { dueDate: `${day(4)}T10:00:00`, schedule: { ...daily, endType: 'on', endDate: day(3) } },
])('an end date that would remove the edited task itself is refused: %j', async (changes) => {
  expect((await updated(3, changes)).error).toContain('ends before');
  // A refused change must leave the whole repetition as it was, not only the edited task.
  expect(planned()).toBe('0 1 2 3 4');
  await updated(3, { schedule: { ...daily, endType: 'after', endCount: 7 } });
  expect(planned()).toBe('0 1 2 3');
});

test('a stay that is booked again gets back its former tasks, and open task lists show them', async () => {
  const before = own().map(({ id }) => id);
  await status(StayStatus.cancelled);
  // The colleague connects after the cancellation, so the first update to arrive belongs to the
  // new booking.
  const colleague = await as('hana@demo.test').connect();
  await status(StayStatus.reserved);
  // The same ids in the same order show that the tasks were brought back, not created again.
  expect(own().map(({ id }) => id)).toEqual(before);
  expect(await colleague.next('taskUpdated')).toMatchObject({ fulltask: { maintenanceId: before[0], archived: 0 } });
});

// Keep this test last: it leaves ten tasks on the second stay, which own would count in any test
// after it.
test('a guest who leaves before the first task is due gets no task, unless the stay gets longer', async () => {
  // The guest leaves at 09:30 today and the task would be due at 10:00, so not even the first day
  // remains.
  await staying({ departureDate: today, checkouttime: '09:30' });
  const form = { issueDesc: 'Towels', dueDate: `${today}T10:00:00`, reccurring: true, schedule: daily };
  const others = { ...form, customerGuestInstanceArray: [stayId, otherId] };
  const daysOf = (id: number) =>
    tasks(store).filter((task) => task.stayId === id && task.issueDesc === 'Towels').length;
  // With this stay alone no task is left, and the request is refused.
  expect((await desk.send('newTask', { ...form, customerGuestInstanceId: stayId })).error).toContain('ends before');
  await desk.send('newTask', others);
  // Together with a longer stay the request succeeds. The second stay lasts until day 9, which
  // makes ten tasks from day 0 on.
  expect([daysOf(stayId), daysOf(otherId)]).toEqual([0, 10]);
  await staying({ departureDate: day(1) });
  // Check-out is still at 09:30, so day 1 remains without a task and only today's is added. A
  // count of 2 would mean that the refused request had left a repetition behind.
  expect(daysOf(stayId)).toBe(1);
});
