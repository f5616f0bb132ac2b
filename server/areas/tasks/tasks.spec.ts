/*
 * Checks the task area of the server from the outside: requests and events go in through test
 * clients, and results are read from the store, the board, the history and the outbox. One server
 * with one store serves the whole run, so changes to users, stays, labels and questions carry over
 * from test to test, and tests set the values they rely on before using them. Most tests begin
 * with `plan`, which sends the task form over the shared connection `desk` and finds the new tasks
 * by a unique text. Messages are checked by remembering what the outbox held before an action and
 * looking only at what is newer. The tests must run in order and one at a time, because they share
 * that connection, the outbox and, for reminders, the clock.
 */
import { afterAll, afterEach, describe, expect, test, vi } from 'vitest';

import { RecordDataType, type RecordDetails } from '../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import type { QuestionData } from '../../../src/app/tasks/checklist/checklist.model.ts';
import type { TaskTemplate } from '../../../src/app/tasks/task-template.model.ts';
import { type Task, taskAddresses, type TaskGroup, TaskStatus } from '../../../src/app/tasks/task.model.ts';
import { users } from '../../platform/accounts.ts';
import { dayPlus, todayOf } from '../../platform/days.ts';
import { field } from '../../platform/fields.ts';
import type { Stored } from '../../platform/store.ts';
import { startTestServer } from '../../test-client.ts';
import { storedMessages } from '../guest-messages/stored-messages.service.ts';
import { historyOf } from '../history/history.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { labels } from '../labels/labels.service.ts';
import { stays } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { departments } from '../staff/staff.service.ts';
import { questions, surveys } from '../surveys/surveys.service.ts';
import { type TaskFields, taskFields } from './task-fields.ts';
import { taskComments, tasks, workPeriods } from './tasks.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [manager, hana, milo] = [as('manager@demo.test'), as('hana@demo.test'), as('milo@demo.test')];
/**
 * This connection belongs to the manager, so tasks made by `plan` have the manager as their
 * creator. That is why the manager can be on a task and still get no message about planning it.
 */
const desk = await manager.connect();

const labelId = (name: string) => labels(store).by('tagName', name)[0]!.id;
/**
 * Only the ids of these two stays are used later. Tests change their dates, rooms and labels, so
 * current values have to be read from the store again.
 */
const [stay, otherStay] = stays(store)
  .by('customerId', 1)
  .filter(({ roomId }) => roomId);
/**
 * This is 09:00 in New York, which is still five hours behind UTC on that day. The clocks there go
 * forward on 10 March 2030, so many expected times below lie on both sides of the change.
 */
const dueDate = '2030-03-08T14:00:00Z';
let made = 0;

/** Creates tasks with the task form and returns them. */
async function plan(form: object = {}) {
  // The running number makes the text unique, so the lookup at the end finds exactly the tasks of
  // this call. A form must not bring its own `issueDesc`: it would replace this one and the lookup
  // would return an empty list.
  const issueDesc = `Task ${++made}`;
  expect(await desk.send('newTask', { issueDesc, dueDate, ...form })).toEqual({});
  // Waiting for the event also takes it off the connection, so the next call waits for its own.
  // `created` is 1 even if the form makes several tasks, so it can't be used as their number.
  expect(await desk.next('taskAdded')).toMatchObject({ created: 1 });
  return tasks(store).by('issueDesc', issueDesc);
}

/**
 * The ids come from the cards that this user is shown, so the result depends on the user's access
 * and on what the board leaves out. A card's `maintenanceId` equals the `id` of the task in the
 * store.
 */
const onBoard = async (who: typeof manager) =>
  (await who.call<TaskGroup[]>('/tasks/get', {})).data.flatMap((group) =>
    group.tasks.map((task) => task.maintenanceId),
  );

describe('planning', () => {
  test('each selected stay gets its own task, with dates and a responsible user from the labels of the stay', async () => {
    const [tagId, deposit] = [labelId('Account Manager'), labelId('Deposit Due')];
    // Each stay gets its own user and its own deposit date. With equal values the test couldn't
    // tell whether labels were read per stay or once for the whole form.
    const values = (valueuser: number, valuedate: string) => [
      { tagId, valueuser },
      { tagId: deposit, valuedate },
    ];
    stays(store).update(stay!.id, { labels: values(hana.user.id, '2030-03-09') });
    stays(store).update(otherStay!.id, { labels: values(milo.user.id, '2030-06-01') });
    // The responsible user is given as a label (type `tag`). The manager's id that comes with it
    // must not win over the user whom the label of each stay names. The due date refers to the
    // other label by `tagId-` and its id.
    const added = await plan({
      customerGuestInstanceArray: [stay!.id, otherStay!.id],
      userRespIds: [{ id: tagId, type: 'tag', userId: manager.user.id }],
      dynamicDue: true,
      duedatedynamicoffset: 1,
      dueAfterTypeId: 3,
      dueAfterDynamicId: `tagId-${deposit}`,
      reminder: true,
      dynamicReminder: true,
      reminderdynamicoffset: 1,
      reminderBeforeTypeId: 3,
      reminderBeforeDynamicId: 1,
    });
    // For the first stay, 9 March plus one day is 10 March at 12:00, and the reminder is one day
    // earlier, again at 12:00. The offsets differ (-04:00 and -05:00) because the clocks change in
    // between: days are counted on the calendar, not as 24 hours.
    expect(added.map(({ people, due, reminder }) => [people[0]!.userId, due, reminder])).toEqual([
      [hana.user.id, '2030-03-10T12:00:00-04:00', '2030-03-09T12:00:00-05:00'],
      [milo.user.id, '2030-06-02T12:00:00-04:00', '2030-06-01T12:00:00-04:00'],
    ]);
  });

  test('a task for several rooms notifies each other member once, but nobody who has left', async () => {
    const numbers = ['L101', 'L102', 'L103'];
    const roomIds = numbers.map((number) => rooms(store).by('LocationNumber', number)[0]!.id);
    // The outbox lists the newest message first, so `slice(0, -before)` below cuts off the old
    // ones at the end. It needs at least one earlier message, because `slice(0, -0)` is empty.
    const before = server.outbox.newestFirst().length;
    const former = users(store).by('username', 'contacts@demo.test')[0]!;
    // An expiration in the past turns this account into somebody who has left. The account is
    // still named in the form, but must be missing both from the people on the tasks and from the
    // recipients.
    users(store).update(former.id, { expiration: '2020-01-01' });
    const members = [manager.user, hana.user, milo.user, former].map(({ id }) => ({ id, type: 'user' }));
    const form = { customerTabletId: roomIds, userRespIds: members, notification: true, notificationTypeId: 3 };
    const added = await plan(form);
    expect(added.map(({ people }) => people.map(({ userId }) => userId))).toEqual(
      numbers.map(() => [manager.user.id, hana.user.id, milo.user.id]),
    );
    // The same form without notification must add no message. It runs before the outbox is read,
    // so the check below covers both calls: three tasks give Hana and Milo one message each, and
    // the manager, who plans them, none.
    await plan({ ...form, notification: false });
    const letters = server.outbox.newestFirst().slice(0, -before);
    expect(letters.map(({ to }) => to).sort()).toEqual(['hana@demo.test', 'milo@demo.test']);
    expect(letters[0]!.text).toContain('(L101, L102, L103)');
  });

  // The second choice is used only if the first can't reach the member: an empty mobile number
  // turns the text message into an e-mail. The last row has to run before the next test, which
  // registers a device for Hana and so makes push messages possible.
  test.each([
    ['Text, then Email', 8, { mobile: '+1 646 555 0100' }, 'SMS'],
    ['Text, then Email', 8, { mobile: '' }, 'E-mail'],
    ['Push, then Email', 11, {}, 'E-mail'],
  ])('with "%s" (%i), a member with %o is notified by %s', async (_name, notificationTypeId, member, channel) => {
    users(store).update(hana.user.id, member);
    // Ids of messages grow, so everything with a higher id than the newest one was sent by the
    // work that follows.
    const last = server.outbox.newestFirst()[0]!.id;
    await plan({ userRespIds: [{ id: hana.user.id, type: 'user' }], notification: true, notificationTypeId });
    const letters = server.outbox.newestFirst().filter(({ id }) => id > last);
    expect(letters.map((letter) => letter.channel)).toEqual([channel]);
  });

  test('notifications respect snoozing and being switched off, and saving a task form notifies a new member only once', async () => {
    // Returns the channels of the messages that `work` caused, newest first. The order in the
    // expectations is therefore the reverse of the order of sending.
    const channels = async (work: () => Promise<unknown>) => {
      const last = server.outbox.newestFirst()[0]!.id;
      await work();
      return server.outbox.newestFirst().flatMap(({ id, channel }) => (id > last ? channel : []));
    };
    const userRespIds = [{ id: hana.user.id, type: 'user' }];
    const toAll = { notification: true, notificationTypeId: 1 };
    const told = () => channels(() => plan({ ...toAll, userRespIds }));
    // A negative number of minutes puts the end of snoozing into the past, which ends it at once.
    // Passing null for `fbcmId` stands for a device without a push address.
    const snooze = (minutes: number, fbcmId: string | null = 'phone') => {
      const snoozeUntil = new Date(Date.now() + minutes * 60_000).toISOString();
      return hana.call('/concierge/setUserDevice/', { uuid: fbcmId, fbcmId, snoozeUntil });
    };
    users(store).update(hana.user.id, { mobile: '+1 646 555 0100' });
    await snooze(60);
    expect(await told()).toEqual(['E-mail', 'SMS']);
    await snooze(-10);
    expect(await told()).toEqual(['Push', 'E-mail', 'SMS']);
    // Snoozed on a browser that can't receive push messages itself.
    await snooze(60, null);
    // The snoozing came from a browser without a push address, yet the phone stays quiet too:
    // snoozing counts for the user, not for one device. It holds back push messages only, while
    // e-mail and text message still arrive.
    expect(await told()).toEqual(['E-mail', 'SMS']);
    await snooze(-10, null);
    expect(await told()).toEqual(['Push', 'E-mail', 'SMS']);
    // Unlike snoozing, this switch silences every channel. It has to be turned on again
    // afterwards, because the rest of the test expects e-mails to Hana.
    await hana.call('/userSettings/', { notificationFlag: false });
    expect(await told()).toEqual([]);
    await hana.call('/userSettings/', { notificationFlag: true });

    // The task starts without people, so the first update both adds Hana and changes the text, and
    // must still send her one e-mail instead of two. In the second update she is no longer new and
    // gets one e-mail for the change.
    const [task] = await plan();
    const update = {
      ...toAll,
      notificationTypeId: 3,
      maintenanceId: task!.id,
      issueDesc: 'Given',
      dueDate,
      userRespIds,
    };
    expect(await channels(() => desk.send('updateTask', update))).toEqual(['E-mail']);
    expect(await channels(() => desk.send('updateTask', { ...update, issueDesc: 'Changed' }))).toEqual(['E-mail']);
  });

  // Tasks start on 8 March and come every two days. An end date includes its whole day: midnight
  // at -05:00 falls on 12 March in New York, so the task at 09:00 on that day is kept. Midnight at
  // +13:00 is 07:00 on 11 March in New York, so the last task is the one on the 10th. With the
  // departure on the 15th the last one is on the 14th.
  test.each([
    [{ endType: 'after', endCount: 2 }, ['08', '10']],
    [{ endType: 'on', endDate: '2030-03-12T00:00:00-05:00' }, ['08', '10', '12']],
    // 09:00 in New York is already the next day in Auckland.
    [{ endType: 'on', endDate: '2030-03-12T00:00:00+13:00' }, ['08', '10']],
    [{ endType: 'departure' }, ['08', '10', '12', '14']],
  ])('a repetition with the end %o has tasks on the expected days', async (end, days) => {
    stays(store).update(stay!.id, { departure: '2030-03-15' });
    const schedule = { repeatCount: 2, repeatType: 'day', ...end };
    const added = await plan({ customerGuestInstanceId: stay!.id, reccurring: true, schedule });
    // The slice keeps day, hour and minute, such as `08T09:00`. The time has to stay 09:00 after
    // the clocks change on the 10th.
    expect(added.map(({ due }) => due!.slice(8, 16))).toEqual(days.map((day) => `${day}T09:00`));
  });

  test('all tasks of a repetition, the board and the history have every plain field of the form', async () => {
    // The example form is built from the field definitions themselves, so a field added to
    // `taskFields` is checked here without a change to this test.
    const example = field.group(taskFields).parts.example({ store, user: manager.user });
    // The text is taken out because `plan` sets its own and searches by it.
    const { issueDesc: _text, ...plain } = example as TaskFields;
    const schedule = { repeatCount: 1, repeatType: 'day', endType: 'after', endCount: 2 };
    const added = await plan({ ...plain, reccurring: true, schedule });
    expect(added).toMatchObject([plain, plain]);
    const shown = (await manager.call<TaskGroup[]>('/tasks/get', {})).data.flatMap((group) => group.tasks);
    expect(shown.filter(({ issueDesc }) => issueDesc === added[0]!.issueDesc)).toMatchObject([plain, plain]);
    // Fields without a title add nothing to this list. The history entry may name more than these
    // titles, but none of them may be missing.
    const titles = Object.values(taskFields).flatMap(({ parts }) => parts.title ?? []);
    const [entry] = historyOf(store, ['task', added[0]!.id]);
    expect(entry!.details.map(({ fieldname }) => fieldname)).toEqual(expect.arrayContaining(titles));
  });

  test('a repetition gets longer or shorter with the stay', async () => {
    stays(store).update(otherStay!.id, { departure: '2030-03-10' });
    const schedule = { repeatCount: 1, repeatType: 'day', endType: 'departure' };
    const [first] = await plan({ customerGuestInstanceId: otherStay!.id, reccurring: true, schedule });
    const daysUntil = async (departure: string) => {
      // The departure is changed directly in the store, without a request. The repetition has to
      // follow such a change as well, not just one made through the guest form.
      stays(store).update(otherStay!.id, { departure });
      const open = (await onBoard(manager)).map((id) => tasks(store).get(id)!);
      return open.filter(({ seriesId }) => seriesId === first!.seriesId).map(({ due }) => due!.slice(8, 10));
    };
    // With the departure on the 8th, the later tasks disappear from the board. Moving it to the
    // 11th brings back the 9th and 10th and adds the 11th, which the series didn't have at first.
    expect(await daysUntil('2030-03-08')).toEqual(['08']);
    expect(await daysUntil('2030-03-11')).toEqual(['08', '09', '10', '11']);
  });

  test("a repetition that depends on the arrival moves with it and continues in the stay's new room", async () => {
    const saved = (changes: object) =>
      manager.call('/guest/updateGuestDetails', { datatype: 1, guestId: otherStay!.id, ...changes });
    await saved({ arrivalDate: '2030-03-03', departureDate: '2030-03-07' });
    // The first task is due one day after the arrival, and the next ones follow every two days
    // until the departure. Arrival on the 3rd and departure on the 7th give the 4th and the 6th,
    // both at 10:00.
    const [first] = await plan({
      customerGuestInstanceId: otherStay!.id,
      dynamicDue: true,
      duedatedynamicoffset: 1,
      dueAfterTypeId: 3,
      dueAfterDynamicId: 2,
      dueTime: '10:00',
      reccurring: true,
      schedule: { repeatCount: 2, repeatType: 'day', endType: 'departure' },
    });
    // The room is read before the stay moves. `open` compares each task with this old room, so "
    // moved" marks the tasks that are in another one.
    const { roomId } = stays(store).get(otherStay!.id)!;
    const open = async () => {
      const shown = (await onBoard(manager)).map((id) => tasks(store).get(id)!);
      const found = shown.filter(({ seriesId }) => seriesId === first!.seriesId);
      return found.map((task) => `${task.due!.slice(8, 13)}${task.roomId === roomId ? '' : ' moved'}`);
    };
    expect(await open()).toEqual(['04T10', '06T10']);
    // The arrival on the 5th moves the start of the series to the 6th. The following task would be
    // due on the 8th, after the departure on the 7th, so only one is left.
    await saved({ arrivalDate: '2030-03-05' });
    expect(await open()).toEqual(['06T10']);

    // Starting the first task ties it to its room and date. After the move and the longer stay it
    // remains on the 6th in the old room, while the tasks of the 8th and 10th are made for the new
    // room.
    await milo.call(taskAddresses.start, { maintenanceId: first!.id });
    const free = rooms(store).find(
      (room) => room.customerId === 1 && room.id !== roomId && room.LocationNumber !== '0',
    );
    await saved({ customerTabletId: free!.id, departureDate: '2030-03-10' });
    expect(await open()).toEqual(['06T10', '08T10 moved', '10T10 moved']);
  });

  test('open tasks follow the room and dates of their stay, except started tasks, repairs and dates set by hand', async () => {
    const { id, roomId } = stays(store).update(stay!.id, { arrival: '2030-03-01', departure: '2030-03-05' });
    const free = rooms(store).find(
      (room) => room.customerId === 1 && room.id !== roomId && room.LocationNumber !== '0',
    )!;
    const repairs = departments(store).by('departmentName', 'Maintenance')[0]!.id;
    // Due two hours after the departure: type 2 counts hours and type 3 days, and the dynamic id 3
    // refers to the departure as 2 does to the arrival. With a check-out at 11:00 on 5 March this
    // gives 13:00.
    const afterDeparture = { dynamicDue: true, duedatedynamicoffset: 2, dueAfterTypeId: 2, dueAfterDynamicId: 3 };
    // `useDue` ties the reminder to the due date, so both must show the same time after every
    // move.
    const ofStay = async (form: object) =>
      (await plan({ customerGuestInstanceId: id, dueTime: '11:00', reminder: true, useDue: true, ...form }))[0]!.id;
    // The order of these six tasks is the order of the rows expected at the end. They are created
    // one after the other because each `plan` waits for its event on the same connection.
    const [counted, fixed, begun, dated, repair, ofRoom] = [
      await ofStay(afterDeparture),
      await ofStay({}),
      await ofStay(afterDeparture),
      await ofStay(afterDeparture),
      await ofStay({ ...afterDeparture, departmentId: repairs }),
      (await plan({ customerTabletId: [roomId] }))[0]!.id,
    ];
    await milo.call(taskAddresses.start, { maintenanceId: begun });
    const update = { issueDesc: 'Dated', customerGuestInstanceId: id, reminder: true, useDue: true };
    // This update sends a date that differs from the calculated one, so the date now counts as set
    // by hand and no longer follows the stay.
    await desk.send('updateTask', { ...update, maintenanceId: dated, dueDate });
    // 18:00 UTC is 13:00 in New York, exactly the time already calculated for this task. Saving
    // the form with an unchanged date must not turn it into one set by hand, so this task still
    // follows the departure.
    await desk.send('updateTask', { ...update, maintenanceId: counted, dueDate: '2030-03-05T18:00:00Z' });

    // The connection is opened only now, so the first `taskUpdated` it receives belongs to the
    // save below and not to the updates above.
    const colleague = await hana.connect();
    const saving = { datatype: 1, guestId: id, customerTabletId: free.id, departureDate: '2030-03-09' };
    expect((await manager.call('/guest/updateGuestDetails', saving)).status).toBe(200);
    const [before, after, byHand] = ['2030-03-05T13:00', '2030-03-09T13:00', '2030-03-08T09:00'];
    const now = [counted, fixed, begun, dated, repair, ofRoom].map((id) => {
      const { roomId, due, reminder } = tasks(store).get(id)!;
      return [roomId === free.id, due!.slice(0, 16), reminder?.slice(0, 16)];
    });
    // Each row holds whether the task is in the new room, its due date and its reminder. A task
    // with a fixed date follows the room only, a repair follows the date only, and a started task
    // follows neither. The last task was planned for the room without a stay, so the move of the
    // guest doesn't concern it.
    expect(now).toEqual([
      [true, after, after],
      [true, byHand, byHand],
      [false, before, before],
      [true, byHand, byHand],
      [false, after, after],
      [false, byHand, undefined],
    ]);
    // The task is now in the new room, and the event also names the number of the room it was
    // planned for, so that staff can see the move.
    const madeForRoom = rooms(store).get(roomId!)!.LocationNumber;
    expect(await colleague.next('taskUpdated')).toMatchObject({
      fulltask: { customerTabletId: free.id, madeForRoom },
    });
    expect(historyOf(store, ['task', counted])[0]!.details.map(({ fieldname }) => fieldname)).toContain('Room');
  });

  test("a task that was planned before the stay had a room doesn't name a former room", async () => {
    // A room with the number `0` stands for having no room yet. `roomOf(false)` finds it, and
    // `roomOf(true)` finds a real one.
    const roomOf = (isReal: boolean) =>
      rooms(store)
        .by('customerId', 1)
        .find(({ LocationNumber }) => (LocationNumber !== '0') === isReal)!.id;
    const { id } = stays(store).update(stay!.id, { roomId: roomOf(false) });
    const [task] = await plan({ customerGuestInstanceId: id });
    await manager.call('/guest/updateGuestDetails', { datatype: 1, guestId: id, customerTabletId: roomOf(true) });
    // The task moves to the real room like any other, but `madeForRoomId` stays null: the
    // placeholder would be useless as the name of a former room.
    expect(tasks(store).get(task!.id)).toMatchObject({ roomId: roomOf(true), madeForRoomId: null });
  });

  // Hours count from the check-out: 17:30 plus 2 is 19:30, and without a time of its own the stay
  // uses 11:00, which gives 13:00. Days use the time set in the task, here 09:00. On the day of
  // departure that would be before the guest leaves at 17:30, so the later time is taken; on the
  // next day 09:00 is kept.
  test.each([
    ['2 hours after a late check-out', { checkouttime: '17:30' }, 2, 2, '2030-03-05T19:30'],
    ['2 hours after the usual check-out time', { checkouttime: null }, 2, 2, '2030-03-05T13:00'],
    ['on the day of the departure, but not before the check-out', { checkouttime: '17:30' }, 0, 3, '2030-03-05T17:30'],
    ['on the next day, at the time set in the task', { checkouttime: '17:30' }, 1, 3, '2030-03-06T09:00'],
  ])('the cleaning after a departure is due %s', async (_when, leaving, duedatedynamicoffset, dueAfterTypeId, due) => {
    // The stay begins with a check-out at 11:00 so that saving the guest form really changes the
    // time, and the due date has to be calculated again for an existing task.
    const { id } = stays(store).update(stay!.id, { departure: '2030-03-05', checkouttime: '11:00' });
    const [task] = await plan({
      customerGuestInstanceId: id,
      dynamicDue: true,
      duedatedynamicoffset,
      dueAfterTypeId,
      dueAfterDynamicId: 3,
      dueTime: '09:00',
    });
    await manager.call('/guest/updateGuestDetails', { datatype: 1, guestId: id, ...leaving });
    expect(tasks(store).get(task!.id)!.due).toContain(due);
  });

  test('after a late check-out, deadlines still count from the last day of the stay, and the cleaning from the check-out', async () => {
    const today = todayOf(store, 1);
    const departure = dayPlus(today, { days: -2 });
    // The guest should have left two days ago but is still checked in, so the planned departure
    // and the actual check-out fall on different days.
    const { id } = stays(store).update(stay!.id, { departure, checkouttime: null, statusFlag: StayStatus.checkedIn });
    const dueAfter = async (duedatedynamicoffset: number, dueAfterTypeId: number) => {
      const counted = { dynamicDue: true, duedatedynamicoffset, dueAfterTypeId, dueAfterDynamicId: 3 };
      return (await plan({ customerGuestInstanceId: id, ...counted }))[0]!.id;
    };
    const [deadline, cleaning] = [await dueAfter(14, 3), await dueAfter(2, 2)];
    const days = () => [deadline, cleaning].map((taskId) => tasks(store).get(taskId)!.due!.slice(0, 10));
    const deadlineDay = dayPlus(departure, { days: 14 });
    expect(days()).toEqual([deadlineDay, departure]);
    const checkOut = { customerGuestInstanceId: id, statusFlagId: StayStatus.checkedOut };
    await manager.call('/guest/updateGuestStatusFlag', checkOut);
    // Counting in days stays with the planned departure, so the deadline of 14 days doesn't move.
    // Counting in hours follows the actual check-out, so the cleaning moves from two days ago to
    // today.
    expect(days()).toEqual([deadlineDay, today]);
  });

  test('cancelling a stay cancels the unstarted tasks that depend on its dates, and booking it again restores them', async () => {
    const { id } = stays(store).update(stay!.id, { statusFlag: StayStatus.reserved });
    const ofStay = async (form: object) => (await plan({ customerGuestInstanceId: id, ...form }))[0]!.id;
    const hanging = { dynamicDue: true, duedatedynamicoffset: 1, dueAfterTypeId: 2, dueAfterDynamicId: 2 };
    // The three tasks are an unstarted one that depends on the arrival, the same one started by
    // Milo, and one with a fixed date. Cancelling the stay may take only the first off the board.
    const ids = [await ofStay(hanging), await ofStay(hanging), await ofStay({})] as const;
    await milo.call(taskAddresses.start, { maintenanceId: ids[1] });
    const open = async (statusFlagId: number) => {
      await manager.call('/guest/updateGuestStatusFlag', { customerGuestInstanceId: id, statusFlagId });
      const shown = await onBoard(manager);
      return ids.map((taskId) => shown.includes(taskId));
    };
    expect(await open(StayStatus.cancelled)).toEqual([false, true, true]);
    expect(await open(StayStatus.reserved)).toEqual([true, true, true]);

    const told = { notification: true, notificationTypeId: 3, userRespIds: [{ id: hana.user.id, type: 'user' }] };
    for (const form of [hanging, hanging]) await ofStay({ ...form, ...told });
    // Taken after planning, so the messages about the two new tasks aren't counted.
    const last = server.outbox.newestFirst()[0]!.id;
    await open(StayStatus.cancelled);
    const letters = server.outbox.newestFirst().filter((letter) => letter.id > last);
    const line = expect.stringContaining('Task status "Cancel"') as string;
    // Cancelling the stay cancels both tasks of Hana at once. She gets a single message with one
    // line for each task, not two messages.
    expect(letters.map(({ text }) => text.split('\n'))).toEqual([[line, line]]);
  });

  // Each row breaks one rule: a text of spaces, a weekly repetition without weekdays, an end at
  // the departure without a stay, and an end on 1 January before the first due date on 8 March.
  // The user in the last row belongs to another customer and is reported as if there were no such
  // account.
  test.each([
    [{ issueDesc: ' ' }, '"Issue" is missing'],
    [{ reccurring: true, schedule: { repeatCount: 1, repeatType: 'week', endType: 'after', endCount: 2 } }, 'weekday'],
    [{ reccurring: true, schedule: { repeatCount: 1, repeatType: 'day', endType: 'departure' } }, 'needs a stay'],
    [
      { reccurring: true, schedule: { repeatCount: 1, repeatType: 'day', endType: 'on', endDate: '2030-01-01' } },
      'ends before',
    ],
    [{ userRespIds: [{ id: as('admin@other.test').user.id, type: 'user' }] }, 'does not exist'],
  ])('%o is refused with an error message, and no task is created', async (form, words) => {
    const before = tasks(store).size;
    // Sent without `plan`, which expects success. The fixed text and date are valid, so only the
    // field from the row can cause the error.
    await desk.send('newTask', { issueDesc: 'Refused', dueDate, ...form });
    expect(await desk.next('taskError')).toContain(words);
    expect(tasks(store).size).toBe(before);
  });

  test('an update of a task keeps the work of others and all labels that are not in the form', async () => {
    const [urgent, cost] = [labelId('Urgent'), labelId('Cost Estimate')];
    const [task] = await plan({
      tags: [{ tag: { tagId: urgent } }],
      additionalFields: [{ tag: { tagId: cost }, value: 40 }],
    });
    const maintenanceId = task!.id;
    await milo.call(taskAddresses.start, { maintenanceId });
    // The form still carries an old status and an empty work log, as if it had been opened before
    // Milo started. Neither may undo his start. `tags` is sent empty, which removes the label
    // Urgent, but `additionalFields` isn't sent at all, so the cost estimate of 40 has to survive.
    await desk.send('updateTask', {
      maintenanceId,
      issueDesc: 'Changed',
      maintenancestatusId: 1,
      worklog: [],
      tags: [],
    });
    expect(tasks(store).get(maintenanceId)).toMatchObject({
      issueDesc: 'Changed',
      maintenancestatusId: TaskStatus.inProgress,
      labels: [{ tagId: cost, valueint: 40 }],
    });
  });
});

test('the page of a stay shows open tasks first, by due date, and then the completed ones, newest first', async () => {
  const { id: stayId } = stays(store).by('customerId', 1).at(-1)!;
  const [pattern] = await plan();
  // The tasks are inserted neither in order of date nor in the expected order, so a page that
  // simply kept the order of the store would fail. Open tasks go up by due date (3, 4) and
  // completed ones down by completion (2, 1).
  for (const [issueDesc, day, isDone] of [
    ['first', 1, true],
    ['second', 2, true],
    ['tomorrow', 4, false],
    ['today', 3, false],
  ] as const) {
    const due = `2030-03-0${day}T12:00:00-05:00`;
    const done = { maintenancestatusId: TaskStatus.complete, completed: { userId: 1, at: due } };
    // The copy gets an undefined id so that the store gives it a new one. For open tasks `isDone
    // && done` is false, and spreading false adds nothing.
    tasks(store).insert({ ...pattern!, id: undefined, stayId, issueDesc, due, ...(isDone && done) });
  }
  const { send, next } = await manager.connect();
  await send('getGuestDetails', { guestId: stayId, datatype: RecordDataType.tasks });
  const { tasktab } = await next<RecordDetails>('sendGuestDetails');
  const shown = tasktab!.tasks.map(({ issueDesc }) => issueDesc);
  expect(shown).toEqual(['today', 'tomorrow', 'second', 'first']);
});

test('a task card shows the date of a label in the usual format', async () => {
  const urgent = labels(store).get(labelId('Urgent'))!;
  // The new label is a copy of an existing one, so that it has all needed fields and differs only
  // in its name and the type of its value.
  const { id: tagId } = labels(store).insert({
    ...urgent,
    id: undefined,
    tagName: 'Under Warranty Until',
    tagValueTypeId: 8,
  });
  const [task] = await plan({ tags: [{ tag: { tagId }, value: '2030-03-04' }] });
  const cards = (await hana.call<TaskGroup[]>('/tasks/get', {})).data.flatMap((group) => group.tasks);
  expect(cards.find(({ maintenanceId }) => maintenanceId === task!.id)!.tags).toMatchObject([{ value: '03/04/2030' }]);
});

describe('working', () => {
  test('when two users start and complete a task together, there is one work period with both comments', async () => {
    const maintenanceId = (await plan())[0]!.id;
    // Both requests are sent before either is answered. One start wins and the other gets 409.
    // Which one wins is not fixed, so the statuses are sorted before they are compared.
    const starts = await Promise.all([hana, milo].map(({ call }) => call(taskAddresses.start, { maintenanceId })));
    expect(starts.map(({ status }) => status).sort()).toEqual([200, 409]);
    const [period] = workPeriods(store).by('taskId', maintenanceId);
    // Both users complete the same work period, whose id they send along. The second request isn't
    // refused, because that would lose its comment.
    const complete = ({ call, user }: typeof hana) =>
      call<{ fulltask: Task }>(taskAddresses.complete, {
        maintenanceId,
        maintenanceWorklogId: period!.id,
        worklogComment: user.firstName,
      });
    const [first, second] = await Promise.all([hana, milo].map(complete));
    expect(first!.data.fulltask.completedBy).toBe(second!.data.fulltask.completedBy);
    const log = workPeriods(store).by('taskId', maintenanceId);
    // The period still belongs to the user who started it, whoever completes first. Since
    // `toMatchObject` compares the length of arrays, this also proves that there is no second
    // period.
    expect(log).toMatchObject([{ userId: period!.userId, endTime: expect.any(String) }]);
    // The comments are joined by a line break in the order of arrival, so they are sorted here
    // too.
    expect(log[0]!.comment!.split('\n').sort()).toEqual(['Hana', 'Milo']);
  });

  // One signature for the three ways to hand on a task. Each way takes what its request needs: the
  // calendar sends the whole task and names the user to remove, the bulk update needs just the id,
  // and the form sends the complete new list of people.
  type HandOn = (task: { maintenanceId: number; issueDesc: string; duedate: string }, to: object) => Promise<unknown>;
  test.each<[string, HandOn]>([
    [
      'in the calendar',
      (taskDetails, { id }: { id?: number }) =>
        manager.call('/maintenance/taskCalendarOp', {
          actions: ['respChange'],
          taskCalendarActionOp: {
            respChange: { addUser: { userData: { userId: id } }, removeUser: { userData: { userId: hana.user.id } } },
            dateChange: { newDueDate: '', newReminderDate: '' },
            taskDetails,
          },
        }),
    ],
    [
      'by a bulk update',
      ({ maintenanceId }, to) =>
        manager.call('/maintenance/taskBulkUpdate', {
          context: 'standard',
          tasks: [maintenanceId],
          standardFieldValues: { respMembers: [to] },
        }),
    ],
    ['in its form', (task, to) => desk.send('updateTask', { ...task, dueDate, userRespIds: [to] })],
  ])(
    "a running task that is given to somebody else %s is put on hold and keeps the first user's work period",
    async (_by, to) => {
      const [task] = await plan({ userRespIds: [{ id: hana.user.id, type: 'user' }] });
      const { id: maintenanceId, issueDesc, due } = task!;
      await hana.call(taskAddresses.start, { maintenanceId });
      await to({ maintenanceId, issueDesc, duedate: due! }, { id: milo.user.id, type: 'user' });
      // Handing the task on ends Hana's period but not the task. From `hold`, Milo can start it
      // again, which opens a second period instead of continuing or replacing hers.
      expect(tasks(store).get(maintenanceId)!.maintenancestatusId).toBe(TaskStatus.hold);
      expect((await milo.call(taskAddresses.start, { maintenanceId })).status).toBe(200);
      expect(workPeriods(store).by('taskId', maintenanceId)).toMatchObject([
        { userId: hana.user.id, endTime: expect.any(String) },
        { userId: milo.user.id, endTime: null },
      ]);
    },
  );

  test('starting an archived task brings it back to the board', async () => {
    const maintenanceId = (await plan())[0]!.id;
    await manager.call(taskAddresses.archive, { maintenanceId });
    await milo.call(taskAddresses.start, { maintenanceId });
    expect(await onBoard(milo)).toContain(maintenanceId);
  });

  test('a comment is shown as plain text, and a repeated request stores it only once', async () => {
    // The text has a tag and also a single `<` that belongs to the sentence. Neither may reach the
    // client as that sign.
    const request = { maintenanceId: (await plan())[0]!.id, comment: '<b>5 < 6' };
    await desk.send('addTaskComment', request);
    await desk.send('addTaskComment', request);
    expect(await desk.next('addTaskComment')).toMatchObject({ comment: expect.not.stringContaining('<') });
    expect(taskComments(store).by('taskId', request.maintenanceId)).toHaveLength(1);
  });

  test('a checklist returns the answers to questions and sub-questions', async () => {
    const maintenanceId = (await plan({ tasksurveyId: surveys(store).by('surveyName', 'Room Inspection')[0]!.id }))[0]!
      .id;
    // Finds the question by its text, so the test doesn't depend on ids. Choices are given as
    // `response` and free text as `responseText`.
    const answer = (text: string, given: object) => ({
      customerquestionId: questions(store).by('Description', text)[0]!.id,
      ...given,
    });
    const responses = [
      answer('Is anything damaged?', { response: 1 }),
      answer('Does it need a contractor?', { response: 1 }),
      answer('Repair needed by', { responseText: '02-03-2030' }),
      answer('Smoke detector tested on', { responseText: 'Invalid date' }),
    ];
    // The question about cleanliness has no answer yet, so the whole checklist is refused. After
    // that answer is added, the same list is accepted.
    expect(await desk.send('saveTaskFeedback', { maintenanceId, responses })).toHaveProperty('error');
    responses.push(answer('How clean is the room?', { response: 4 }));
    await desk.send('saveTaskFeedback', { maintenanceId, responses });
    const asked = async () => {
      await desk.send('getTaskQuestions', { maintenanceId });
      return (await desk.next<{ questiondata: QuestionData }>('sendTaskQuestions')).questiondata;
    };
    const questiondata = await asked();
    // Shows two levels: the answer about the contractor belongs to the question about damage, and
    // the date of the repair belongs to the contractor. The flat list that was sent must come back
    // as this tree.
    expect(questiondata.questions[1]!.subQuestions![1]).toMatchObject({
      response: [1],
      subQuestions: [{ responseText: '02-03-2030' }],
    });
    expect(questiondata.pastEvaluations![0]!.responses.at(-1)).toMatchObject({ responseDescription: 'Very good' });
    // `answered` is not the number of responses sent: there were five, and two count.
    expect(tasks(store).get(maintenanceId)!.answered).toBe(2);

    // Answers from earlier versions don't name their place.
    const submissions = store.collection<Stored & { answers: { above?: number[] }[] }>('taskSubmissions');
    // The type given to the collection here has no `taskId`, so the cast only satisfies the
    // compiler. At run time the lookup uses `taskId`.
    const { id, answers } = submissions.by('taskId' as 'id', maintenanceId)[0]!;
    submissions.update(id, { answers: answers.map((given) => ({ ...given, above: undefined })) });
    // Without `above` the place of each answer has to be worked out when reading, and the result
    // must equal the one with stored places.
    expect((await asked()).questions).toEqual(questiondata.questions);
  });

  test("a low rating alerts the other people on the task, and the checklist's notification is sent once", async () => {
    const rate = (name: string) => questions(store).by('Description', name)[0]!;
    const [clean, damaged, lost] = ['How clean is the room?', 'Is anything damaged?', 'Lost property'].map(rate);
    // With this setting, any text given for lost property alerts the staff, as a low rating does.
    questions(store).update(lost!.id, { alertStaff: 1 });
    const [survey] = surveys(store).by('surveyName', 'Room Inspection');
    const { id: customerMessageId, recipientList } = storedMessages(store).by('Description', 'Thank you')[0]!;
    const tasksurveyId = surveys(store).insert({
      ...survey!,
      id: undefined,
      sendSurveyNotification: 1,
      customerMessageId,
    }).id;
    const people = [hana, milo].map(({ user }) => ({ id: user.id, type: 'user' }));
    const inspected = async () =>
      (await plan({ tasksurveyId, customerGuestInstanceId: stay!.id, userRespIds: people, notificationTypeId: 3 }))[0]!
        .id;
    const inspector = await hana.connect();
    // Saves the checklist as Hana and returns the recipient and text of each new message, without
    // the first line of the text. The result is sorted, as the order of sending doesn't matter.
    // Without `found`, the question about lost property has no answer.
    const told = async (maintenanceId: number, place: number, found?: string) => {
      const last = server.outbox.newestFirst()[0]!.id;
      const responses = [
        { customerquestionId: clean!.id, response: place },
        { customerquestionId: damaged!.id, response: 2 },
        { customerquestionId: lost!.id, responseText: found },
      ];
      expect(await inspector.send('saveTaskFeedback', { maintenanceId, responses })).toEqual({});
      return server.outbox
        .newestFirst()
        .filter(({ id }) => id > last)
        .map(({ to, text }) => [to, text.split('\n').slice(1).join()])
        .sort();
    };
    // Hana fills in the checklist and so gets no alert herself. The manager isn't among `people`
    // but planned the task, and is told as well.
    const toOthers = (text: string) => [
      ['manager@demo.test', text],
      ['milo@demo.test', text],
    ];

    const first = await inspected();
    // Guests don't get notifications of staff checklists. As there is no other recipient, staff are told so.
    expect(await told(first, 2)).toEqual(toOthers('"How clean is the room?": Fair'));
    const open = journeyEntries(store).by('subject', `stay ${stay!.id}`).at(-1)!;
    expect([open.status, open.details.message]).toEqual([0, expect.stringContaining('"Thank you" was not sent')]);
    // The rating is the same as in the first save and must not alert again. Only the new answer
    // about the lost property does.
    expect(await told(first, 2, 'A ring')).toEqual(toOthers('"Lost property": A ring'));

    const toColleague = { id: String(milo.user.id), type: 'user', messagerecipienttypeId: 1 } as const;
    // From here on the message has a recipient among the staff, so it can really be sent.
    storedMessages(store).update(customerMessageId, { recipientList: [...recipientList, toColleague] });
    const second = await inspected();
    // A rating of 5 is no reason for an alert, so the one message to Milo is the notification of
    // the checklist. Saving the same checklist again with a 4 sends nothing, because the
    // notification has already gone out.
    expect((await told(second, 5)).map(([to]) => to)).toEqual(['milo@demo.test']);
    expect(await told(second, 4)).toEqual([]);
  });

  test('an answer belongs to the right sub-question, even if an earlier version has not stored its place', async () => {
    const [damage] = questions(store).by('Description', 'Is anything damaged?');
    const [text] = questions(store).by('Description', 'Lost property');
    // Both main questions get this same question below them, so its id alone can't tell which of
    // the two an answer belongs to.
    const follow = questions(store).insert({ ...text!, id: undefined, subQuestions: [] }).id;
    const below = [{ ...damage!.subQuestions[0]!, customerQuestionId: follow }];
    const rooms = [1, 2].map(() => questions(store).insert({ ...damage!, id: undefined, subQuestions: below }).id);
    const [survey] = surveys(store).by('surveyName', 'Room Inspection');
    const groups = [{ groupId: null, questionIds: rooms }];
    const { id: tasksurveyId } = surveys(store).insert({ ...survey!, id: undefined, groups });
    const maintenanceId = (await plan({ tasksurveyId }))[0]!.id;
    // Each main question is followed directly by the answer to its sub-question, and no place is
    // given. The order in the list is the only thing that tells the two answers apart.
    const responses = rooms.flatMap((room) => [
      { customerquestionId: room, response: 1 },
      { customerquestionId: follow, responseText: `In ${room}` },
    ]);
    await desk.send('saveTaskFeedback', { maintenanceId, responses });
    await desk.send('getTaskQuestions', { maintenanceId });
    const { questiondata } = await desk.next<{ questiondata: QuestionData }>('sendTaskQuestions');
    const answers = questiondata.questions.map(({ subQuestions }) => subQuestions![0]!.responseText);
    expect(answers).toEqual(rooms.map((room) => `In ${room}`));
  });
});

describe('reminders', () => {
  // The job looks at all tasks, so a reminder left over from one test could be sent in the next,
  // where the clock is moved again. The real clock has to come back too, because new tasks are
  // planned with it.
  afterEach(() => {
    vi.useRealTimers();
    for (const { id } of tasks(store).filter(({ reminder }) => reminder !== null))
      tasks(store).update(id, { reminder: null });
  });

  const hour = 3_600_000;
  // Rounded up to a full minute, so that the reminder times have no seconds. It is calculated
  // once, and every number of hours below counts from this same moment.
  const start = Math.ceil(Date.now() / 60_000) * 60_000;
  const at = (hours: number) => new Date(start + hours * hour).toISOString();
  const remind = async (hours: number) => {
    const userRespIds = [{ id: hana.user.id, type: 'user' }];
    const form = { reminder: true, reminderDate: at(hours), userRespIds, notificationTypeId: 3 };
    return (await plan(form))[0]!;
  };
  const sentAfter = async (hours: number) => {
    // Only `Date` is replaced. Timers keep running, so requests and waiting still work while the
    // job believes it is later.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(at(hours)) });
    const last = server.outbox.newestFirst()[0]!.id;
    await server.jobs.run('task reminders');
    return server.outbox.newestFirst().filter(({ id }) => id > last);
  };

  test('the people on a task are reminded once for each reminder time, also after the server was down', async () => {
    const { id } = await remind(3);
    expect(await sentAfter(2.9)).toEqual([]);
    // The reminder for hour 3 is sent at hour 8, as if the server had been down for five hours. At
    // 8.1 it isn't repeated, but a new reminder time makes the task due for one again.
    expect(await sentAfter(8)).toMatchObject([
      { to: 'hana@demo.test', subject: 'Reminder', text: expect.stringContaining('Due 03/08/2030 at 09:00') },
    ]);
    expect(await sentAfter(8.1)).toEqual([]);
    tasks(store).update(id, { reminder: at(20) });
    expect(await sentAfter(20)).toHaveLength(1);
  });

  // In the first row the job runs 24.1 hours after the reminder time, just beyond the day within
  // which late ones are still sent. In the second the time has passed before the task exists, so
  // nobody could have expected the reminder.
  test.each([
    ['more than a day late', 3, {}, 27.1],
    ['for a time before the task was created', -1, {}, 0.1],
    ['for a completed task', 3, { maintenancestatusId: TaskStatus.complete }, 3.1],
    ['for an archived task', 3, { archived: 1 }, 3.1],
  ] as const)('no reminder is sent %s', async (_why, reminder, changes, now) => {
    tasks(store).update((await remind(reminder)).id, changes);
    expect(await sentAfter(now)).toEqual([]);
  });
});

describe('access to tasks', () => {
  const events = [
    'getTask',
    'getTaskComments',
    'getTaskQuestions',
    'updateTask',
    'addTaskComment',
    'addTagToTask',
    'removeTagFromTask',
    'saveTaskFeedback',
  ];

  test.each([
    ['a user of another customer', 'admin@other.test', {}],
    ['a user who is limited to a company', 'travel@northwind.test', {}],
    ['a user who is not on a private task', 'milo@demo.test', { privacyflag: true }],
  ])('%s has none, neither by request nor by event', async (_who, username, form) => {
    const outsider = as(username);
    // The outsider gets the right to manage tasks, so a refusal can only come from having no
    // access to this task and not from a missing right.
    users(store).update(outsider.user.id, { security: { ...outsider.user.security, taskManager: 1 } });
    // Connected before the task is planned, so that `heard` would contain any event about its
    // creation or start.
    const { send, heard } = await outsider.connect();
    const maintenanceId = (await plan(form))[0]!.id;
    await manager.call(taskAddresses.start, { maintenanceId });
    for (const event of events)
      expect(await send(event, { maintenanceId }), event).toEqual({ error: 'There is no such task' });
    const addresses = Object.values(taskAddresses).filter((address) => address !== taskAddresses.labelUsers);
    for (const address of [...addresses, '/checkTaskCustomer/', '/transactionType/getTransactionInfo']) {
      // The id is sent under both names, so one body suits addresses that read either of them.
      expect((await outsider.call(address, { maintenanceId, taskId: maintenanceId })).status, address).toBe(404);
    }
    expect(await onBoard(outsider)).not.toContain(maintenanceId);
    // The refusals themselves may arrive as `taskError`. Any other event about tasks would have
    // told the outsider something.
    expect(heard.filter(({ event }) => /task/i.test(event) && event !== 'taskError')).toEqual([]);
  });
});

describe('templates', () => {
  const all = async () => (await manager.call<TaskTemplate[]>('/taskTemplates/1/')).data;

  test('task templates hidden by a filter keep their positions when the others are sorted', async () => {
    const [first, hidden, third, ...rest] = await all();
    // The hidden template isn't in the list that is sent. The two others swap the places they had,
    // first and third, and the hidden one stays second.
    await manager.call('/taskTemplate/saveTaskTemplateOrder', { taskTemplates: [third, first] });
    expect(await all()).toEqual([third, hidden, first, ...rest]);
  });

  test('only one template is the default, and messages drop a template that is no longer for reminders', async () => {
    const form = {
      templatename: 'Call',
      taskname: 'Call',
      tasktemplatelinktypeId: 3,
      defaultTaskTemplate: 1,
      active: 1,
    };
    const { data } = await manager.call<{ tasktemplateId: number }>('/taskTemplate/', form);
    expect((await all()).filter((template) => template.defaultTaskTemplate)).toMatchObject([data]);
    // The answer to saving contains the id of the new template, so passing it on as the change
    // links the message to that template.
    const { id } = storedMessages(store).update(storedMessages(store).by('customerId', 1)[0]!.id, data);
    // Changing the link type from 3 to 2 takes the template out of use for reminders. This clears
    // it from the message, and there is no default template left to return either.
    await manager.call('/taskTemplate/edit', { ...form, ...data, tasktemplatelinktypeId: 2 });
    expect(storedMessages(store).get(id)!.tasktemplateId).toBeNull();
    expect((await manager.call('/taskTemplate/getDefaultTaskTemplate', {})).data).toHaveProperty('err');
  });
});
