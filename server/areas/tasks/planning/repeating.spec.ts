import { afterAll, beforeEach, expect, test } from 'vitest';

import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { taskAddresses, TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { dayPlus, daysBetween, todayOf } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { addToJourney, journeyEntries, resolveEntry } from '../../journey/journey.service.ts';
import { stays } from '../../records/records.service.ts';
import { taskComments, tasks } from '../tasks.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const manager = as('manager@demo.test');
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
let seriesIds: (number | null)[];

const own = () => seriesIds.flatMap((id) => tasks(store).by('seriesId', id));
const on = (days: number) => own().find((task) => !task.calledOff && task.due!.startsWith(day(days)))!;
/** Where the days of the tasks that are to be done lie from today, and those that are done. */
const planned = (status: (status: number) => boolean = (one) => one < TaskStatus.complete) =>
  own()
    .filter(({ maintenancestatusId }) => status(maintenancestatusId))
    .map(({ due }) => daysBetween(today, due!.slice(0, 10)))
    .sort((one, other) => one - other)
    .join(' ');
const staying = (changes: object) =>
  manager.call('/guest/updateGuestDetails', { datatype: 1, guestId: stayId, ...changes });
const status = (statusFlagId: number) =>
  manager.call('/guest/updateGuestStatusFlag', { customerGuestInstanceId: stayId, statusFlagId });
const done = (days: number) => manager.call(taskAddresses.close, { maintenanceId: on(days).id });
const commented = ({ id: taskId }: { id: number }) =>
  taskComments(store).insert({ taskId, userId: 1, at: new Date().toISOString(), text: 'Twin beds', attachment: null });

/** A daily task for a guest's request, counted from an arrival three days ago, until the departure in four. */
async function prepare() {
  stayId = single.pop()!.id;
  stays(store).update(stayId, { arrival: day(-3), departure: day(4), statusFlag: StayStatus.checkedIn });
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
    dueTime: '15:00',
    reccurring: true,
    schedule: { repeatCount: 1, repeatType: 'day', endType: 'departure' },
  });
  expect(await desk.next('taskAdded')).toMatchObject({ scheduled: 1 });
  seriesIds.push(tasks(store).by('orderId', orderId)[0]!.seriesId);
}
beforeEach(async () => {
  seriesIds = [];
  await prepare();
});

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
        () => own().forEach(({ id }) => tasks(store).update(id, { calledOff: undefined })),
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

test('a stay that is booked again has the tasks that it had, and open lists hear of them', async () => {
  const before = own().map(({ id }) => id);
  await status(StayStatus.cancelled);
  const colleague = await as('hana@demo.test').connect();
  await status(StayStatus.reserved);
  expect(own().map(({ id }) => id)).toEqual(before);
  expect(await colleague.next('taskUpdated')).toMatchObject({ fulltask: { maintenanceId: before[0], archived: 0 } });
});
