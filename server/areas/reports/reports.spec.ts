/*
 * Checks the computed reports on a running test server, mostly by filling tokens such as
 * `[report.1|start=…:days=1]` into a text and reading the lines that come out. The tests share one
 * server and store and run in order, so whatever a test doesn't put back is there for the next
 * one, such as the renamed guest and the checked-out stays. For this reason, several tests compare
 * a count before and after a change, or use stays in years far from today.
 */
import { DateTime } from 'luxon';
import { afterAll, expect, test } from 'vitest';

import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import type { ReportGroup, ReportParameter } from '../../../src/app/reports/report.model.ts';
import { customers } from '../../platform/accounts.ts';
import { dayPlus, shownDay, todayOf, zoneOf } from '../../platform/days.ts';
import { TaskStatus } from '../../../src/app/tasks/task.model.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures } from '../../test-fixtures.ts';
import { render } from '../guest-messages/render.service.ts';
import { contactOf, contacts, stays } from '../records/records.service.ts';
import { buildingOf, rooms } from '../rooms/rooms.service.ts';
import { departments } from '../staff/staff.service.ts';
import { tasks } from '../tasks/tasks.service.ts';
import { reportsFor } from './catalogue/catalogue.ts';

const running = await startTestServer();
afterAll(running.close);
const { model: stay, newStay } = fixtures(running);

/**
 * Renders the text with the named user as sender and that user's customer, so that the same token
 * can be compared between users.
 */
function filled(text: string, username: string, format: 'html' | 'text' = 'text') {
  const { user } = running.as(username);
  const customer = customers(running.server.store).get(user.customerId)!;
  return render(running.server, text, { customer, sender: user }, format);
}

test('the ids of all reports, details and parameters are unique', () => {
  const reports = reportsFor({ store: running.server.store, user: running.as('admin@demo.test').user });
  // Details have report ids of their own, which must not clash with those of the reports either.
  const ids = reports.flatMap(({ reportId, detail }) => (detail ? [reportId, detail.reportId] : reportId));
  const parameterIds = reports.flatMap(({ parameters }) => parameters.map((parameter) => parameter.reportparameterId));
  // Keeps every id that already occurred further left, so [5, 7, 5] gives [5]. A failure therefore
  // names the repeated ids.
  for (const all of [ids, parameterIds]) expect(all.filter((id, place) => all.indexOf(id) < place)).toEqual([]);
});

test('a report in a text contains the stays that match its parameters and that the sender may see', () => {
  // The angle brackets make the guest easy to find and also show whether the name is escaped,
  // which must happen in HTML but not in plain text.
  contacts(running.server.store).update(stay.contactId, { lastName: '<Early>' });
  const token = `[report.1|start=${stay.arrival}:days=1]`;
  expect(filled(token, 'manager@demo.test')).toContain('<Early>');
  expect(filled(token, 'manager@demo.test', 'html')).toContain('&#60;Early&#62;</td>');
  expect(filled(`[report.1|start=${stay.departure}:days=1]`, 'manager@demo.test')).not.toContain('<Early>');
  // Replacing the closing bracket appends one more parameter to the token. No stay matches these
  // room types, so only the heading line is left.
  expect(filled(token.replace(']', ':roomtypes=998,999]'), 'manager@demo.test')).toBe(
    'Arrival | Name | Room | Departure',
  );
  for (const outsider of ['travel@northwind.test', 'contacts@demo.test', 'admin@other.test'])
    expect(filled(token, outsider)).not.toContain('<Early>');
  // A token with an unusable value or an unknown report stays in the text unchanged.
  expect(filled('[report.1|start=soon] [report.99]', 'manager@demo.test')).toBe('[report.1|start=soon] [report.99]');
});

test('the arrivals of all buildings include guests without a room', () => {
  const { store } = running.server;
  const id = newStay('2040-01-01', '2040-01-05', { roomId: null, roomTypeId: 2 });
  // Counts the lines below the heading. The value goes into the token as it is, so
  // 'all:roomtypes=2' also passes a second parameter.
  const rows = (building: unknown) =>
    filled(`[report.1|start=2040-01-01:days=1:building=${String(building)}]`, 'manager@demo.test').split('\n').length -
    1;
  // Without a room the stay belongs to no building, so it is listed for all buildings but not for
  // a particular one.
  expect([rows('all'), rows(buildingOf(store, rooms(store).get(stay.roomId!)!))]).toEqual([1, 0]);
  // The room type must come from the stay itself here, because there is no room to take it from.
  expect([rows('all:roomtypes=2'), rows('all:roomtypes=3')]).toEqual([1, 0]);
  stays(store).remove(id);
});

test('the occupancy report counts each room with a checked-in guest once', () => {
  // Adds up the third column of all lines after the heading.
  const occupied = () =>
    filled('[report.2]', 'manager@demo.test')
      .split('\n')
      .slice(1)
      .reduce((sum, line) => sum + Number(line.split(' | ')[2]), 0);
  const before = occupied();
  const { store } = running.server;
  // All stays of the room are checked out, yet the sum may fall only by one, however many of them
  // were checked in before.
  for (const { id } of stays(store).by('roomId', stay.roomId))
    stays(store).update(id, { statusFlag: StayStatus.checkedOut });
  expect(occupied()).toBe(before - 1);
});

test('in the tasks report, a repeated task is open from its due day on', () => {
  const { store } = running.server;
  const [pattern] = tasks(store).by('customerId', 1);
  const { id: departmentId } = departments(store).insert({ customerId: 1, departmentName: 'Linen' });
  // Days are relative to the property's today: two finished tasks, one of them archived, an
  // archived one that was never finished, and one that is due only in three days.
  for (const [days, isDone, archived] of [
    [-2, true, 1],
    [-1, true, 0],
    [-1, false, 1],
    [3, false, 0],
  ] as const) {
    const day = dayPlus(todayOf(store, 1), { days });
    // The tasks are completed at 10:00 in the property's time zone, so the result doesn't depend
    // on the zone of the machine.
    const at = DateTime.fromISO(`${day}T10:00`, { zone: zoneOf(store, 1) })
      .toUTC()
      .toISO()!;
    // Creation lies 40 days before the due day, so that counting from the wrong moment would
    // change the result clearly.
    const made = { userId: 1, at: dayPlus(day, { days: -40 }) };
    const completed = isDone ? { userId: 1, at } : null;
    tasks(store).insert({
      ...pattern!,
      id: undefined,
      departmentId,
      seriesId: 1,
      created: made,
      due: `${day}T12:00`,
      completed,
      archived,
      maintenancestatusId: isDone ? TaskStatus.complete : TaskStatus.hold,
    });
  }
  // From the start of the due day to 10:00 are 10 hours. Counted from creation, it would be about
  // 970.
  expect(filled('[report.8|days=2]', 'manager@demo.test')).toContain('Linen | 10 | 0');
});

test("a company's user sees the occupancy of the whole property, but only the names of the company's guests", () => {
  const { store } = running.server;
  const [manager, limited] = ['manager@demo.test', 'travel@northwind.test'];
  expect(filled('[report.2]', limited)).toBe(filled('[report.2]', manager));
  // Computes the detail of report 3 directly, because its rows carry the stay ids, and follows
  // each from the stay to the contact and its company.
  const companiesInHouse = (username: string) => {
    const asker = { store, user: running.as(username).user };
    const { detail } = reportsFor(asker).find(({ reportId }) => reportId === 3)!;
    const { tabulardata } = detail!.compute(asker, shownDay(stay.arrival), { start: stay.arrival, days: 1 });
    return tabulardata.map((row) => contactOf(store, stays(store).get(Number(row['stayId']))!).companyId);
  };
  // The manager also sees guests without a company, so there are names that the limited user must
  // not get.
  expect(companiesInHouse(manager)).toContain(null);
  const { companyId } = running.as(limited).user;
  expect(companiesInHouse(limited).filter((id) => id !== companyId)).toEqual([]);
});

test('a room that is only for options counts only while it is occupied', () => {
  const { store } = running.server;
  // Reads the second column of the line for the one night asked for.
  const counted = (start: string) =>
    Number(filled(`[report.3|start=${start}:days=1]`, 'manager@demo.test').split('\n')[1]!.split(' | ')[1]);
  const before = [counted('2001-01-01'), counted(stay.arrival)];
  rooms(store).update(stay.roomId!, { TabletStatus: 2 });
  // In 2001 the room is empty and drops out of the count. On the arrival day it is occupied, so
  // that count stays the same.
  expect([counted('2001-01-01'), counted(stay.arrival)]).toEqual([before[0]! - 1, before[1]]);
  rooms(store).update(stay.roomId!, { TabletStatus: 1 });
});

test("the occupancy of a past night includes guests who have left since, and that of a future night doesn't", () => {
  const { store } = running.server;
  // Removes the stay before returning, so that the two calls below can't influence each other.
  const occupied = ([arrival, departure]: [string, string]) => {
    const id = newStay(arrival, departure, { statusFlag: StayStatus.checkedOut });
    const [, line] = filled(`[report.3|start=${arrival}:days=1]`, 'manager@demo.test').split('\n');
    stays(store).remove(id);
    return Number(line!.split(' | ')[2]);
  };
  // Both stays are checked out and differ only in their dates: the past night counts 1, the future
  // one 0.
  expect([occupied(['2001-01-01', '2001-01-05']), occupied(['2050-01-01', '2050-01-05'])]).toEqual([1, 0]);
});

test('a guest who has moved counts for the right room on each night', () => {
  const { store } = running.server;
  const [former, present] = rooms(store).filter(
    ({ customerId, LocationNumber }) => customerId === 1 && LocationNumber !== '0',
  );
  const over = { statusFlag: StayStatus.checkedOut, roomId: present!.id };
  // `until` is the first night in the new room: the guest still sleeps in the former room on 2
  // January, and in the present one from 3 January.
  const formerRooms = [{ roomId: former!.id, until: '2001-01-03' }];
  const moved = newStay('2001-01-01', '2001-01-05', { ...over, formerRooms });
  const other = newStay('2001-01-01', '2001-01-05', over);
  const occupied = (start: string) =>
    Number(filled(`[report.3|start=${start}:days=1]`, 'manager@demo.test').split('\n')[1]!.split(' | ')[2]);
  // On 2 January the two guests are in different rooms, which makes 2. On 3 January they share the
  // present room, which counts once.
  expect([occupied('2001-01-02'), occupied('2001-01-03')]).toEqual([2, 1]);
  for (const id of [moved, other]) stays(store).remove(id);
});

test('a dependent parameter offers only matching choices, and is not shown if there are none', async () => {
  const { store } = running.server;
  const building = buildingOf(store, rooms(store).get(stay.roomId!)!);
  const askedFor = (selectedvalue: unknown) =>
    running.as('manager@demo.test').call<ReportParameter>('/reports/dependentParameter', {
      reportparameterId: 14,
      selectedparameters: [{ placeholder: 'building', selectedvalue }],
    });
  // For all buildings there is nothing to offer, and the answer is an empty object instead of a
  // parameter.
  expect((await askedFor('all')).data).toEqual({});
  const { data } = await askedFor(building);
  const present = rooms(store).filter((room) => buildingOf(store, room) === building);
  // Compares sets, because several rooms can have the same type and the order doesn't matter.
  expect(new Set(data.parametervalues!.map((choice) => choice.parametervalue))).toEqual(
    new Set(present.map(({ roomTypeId }) => roomTypeId)),
  );
});

test('report groups belong to their user', async () => {
  const groups = async (username: string) =>
    (await running.as(username).call<ReportGroup[]>('/reports/getreportgroups/')).data;
  await running.as('manager@demo.test').call('/reports/addReportGroup', { reportgroupname: 'Mornings' });
  expect((await groups('manager@demo.test')).at(-1)).toMatchObject({ reportgroupname: 'Mornings' });
  // The sample data places the front desk's reports only in the general tab, which is not a stored
  // group.
  expect(await groups('frontdesk@demo.test')).toEqual([]);
});
