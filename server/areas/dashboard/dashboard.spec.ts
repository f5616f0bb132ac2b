/*
 * Tests the dashboard's endpoints through real calls to one server, which starts once and serves
 * all tests here. `beforeAll` adds stays to five units in a week of 2040, and `made` keeps their
 * ids by unit. Changes to stays, labels, users and configurations remain in the store, so several
 * tests put back what they changed, and the order of the tests matters. The tests under "today"
 * work with days relative to the present and get a new unit each time.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';

import type {
  DashboardConfigurationOption,
  DashboardPreset,
  DashboardRow,
  MasterGuestInfo,
} from '../../../src/app/dashboard/dashboard.model.ts';
import { blockedFields, leaseFields } from '../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { users } from '../../platform/accounts.ts';
import { dayPlus, todayOf } from '../../platform/days.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';
import { fixtures } from '../../test-fixtures.ts';
import { labels, listValues } from '../labels/labels.service.ts';
import { options } from '../records/options.service.ts';
import { contacts, stays } from '../records/records.service.ts';
import { buildingOf, rooms } from '../rooms/rooms.service.ts';
import { tasks } from '../tasks/tasks.service.ts';

/**
 * Set in `beforeAll`, so the helpers may read it only while a test or hook runs. The tables of
 * `test.each` are built earlier and can hold only fixed values.
 */
let running: TestServer;
const call = <T>(path: string, body: object = {}, as = 'manager@demo.test') =>
  running.as(as).call<T>(`/dashboard/${path}`, body);
/**
 * Looked up at each call, so that a test sees the unit with its latest changes.
 */
const room = (number: string) => rooms(running.server.store).by('LocationNumber', number)[0]!;
const label = (name: string) => labels(running.server.store).by('tagName', name)[0]!.id;

/** A week without sample stays, as sent by a console in Auckland. */
const week = { startDate: '2040-03-05T00:00:00+13:00', periodLength: 7 };
/**
 * The rows are limited to these units, which keeps all other units of the sample data out of the
 * expected results.
 */
const units = ['L101', 'L102', 'L103', 'L104', 'B101'];
/** The ids of the stays, by unit. */
const made: Record<string, number> = {};

/**
 * `filter` is merged into the inner filter and can replace the list of units. `more` is merged
 * into the request itself, where it can replace the week.
 */
async function rowsOf(filter: object = {}, more: object = {}, as?: string): Promise<DashboardRow[]> {
  const customerTabletId = units.map((number) => room(number).id);
  return (await call<DashboardRow[]>('getDashboard', { ...week, filter: { customerTabletId, ...filter }, ...more }, as))
    .data;
}

beforeAll(async () => {
  running = await startTestServer();
  const { store } = running.server;
  const { newStay } = fixtures(running);
  const add = (number: string, arrival: string, departure: string, companyId: number | null, statusFlag: number) => {
    // Without a company, the first contact that has none is taken. Company 1 is given to L102
    // only, and the company filter and the limited user below rely on that.
    const contactId = contacts(store).find((contact) => contact.companyId === companyId)!.id;
    made[number] = newStay(arrival, departure, { roomId: room(number).id, contactId, statusFlag });
  };
  // The week is 5 to 11 March. L101's guest leaves on its first day, L102's arrives on its last
  // day, and L103's stays throughout. L104's stay is cancelled, and B101's begins on the day after
  // the week.
  add('L101', '2040-03-01', '2040-03-05', null, StayStatus.checkedIn);
  add('L102', '2040-03-11', '2040-03-20', 1, StayStatus.reserved);
  add('L103', '2040-03-01', '2040-03-20', null, StayStatus.checkedIn);
  add('L104', '2040-03-06', '2040-03-08', null, StayStatus.cancelled);
  add('B101', '2040-03-12', '2040-03-14', null, StayStatus.reserved);
  // A copy of a sample task without its id, so that it is stored as a new one. It is open, belongs
  // to no stay and is due within the week, which makes B101 the one row for "dueWithin".
  const { id: _task, ...task } = tasks(store).get(1)!;
  const open = { maintenancestatusId: 1, archived: 0, privacyflag: 0, stayId: null } as const;
  tasks(store).insert({ ...task, ...open, roomId: room('B101').id, due: '2040-03-07T09:00:00-05:00' });
});
afterAll(() => running.close());

// The expected labels are in the order of the rows. L101 is in both "guestsDuring" and "vacant",
// because its guest leaves on the first day and takes no night of the week. L102 isn't vacant,
// although its guest arrives only on the last day.
test.each<[object, string]>([
  [{}, 'B101 L101 L102 L103 L104'],
  [{ showRooms: 'guestsDuring' }, 'L101 L102 L103'],
  [{ showRooms: 'arrivingWithin' }, 'L102'],
  [{ showRooms: 'departingWithin' }, 'L101'],
  [{ showRooms: 'dueWithin' }, 'B101'],
  [{ showRooms: 'vacant' }, 'B101 L101 L104'],
  [{ guestFilter: { companyId: 1 } }, 'L102'],
  [{ guestFilter: { guestStatus: [StayStatus.cancelled] } }, 'L104'],
  [{ roomStatus: '0' }, ''],
  [{ buildingStatus: [0] }, ''],
])('the filter %j shows the expected rows', async (filter, expected) => {
  expect((await rowsOf(filter)).map(({ label }) => label).join(' ')).toBe(expected);
});

test('the times of a bar have no time zone, and the last filter is stored', async () => {
  const [row] = await rowsOf({ showRooms: 'arrivingWithin' });
  // The stay was added with days only, and the bar has the hours of arrival and departure. The
  // offset of the sent start date, +13:00, must not move them.
  expect(row!.items[0]).toMatchObject({ start: '2040-03-11T15:00:00', end: '2040-03-20T11:00:00' });
  expect((await call('getLastDashboardFilter')).data).toMatchObject({
    ...week,
    filter: { showRooms: 'arrivingWithin' },
  });
  // A period has to be a whole number of days above zero, and 367 days are too many.
  for (const periodLength of [0, -1, 1.5, 367]) expect((await call('getDashboard', { periodLength })).status).toBe(400);
});

test("the last filter doesn't store today's date, so that the dashboard opens at the present day", async () => {
  const today = todayOf(running.server.store, 1);
  // Saves a filter by loading the dashboard, then reads back which start was stored with it.
  const keptStart = async (startDate: string) => {
    await call('getDashboard', { ...week, startDate });
    return (await call<{ startDate?: string }>('getLastDashboardFilter')).data.startDate;
  };
  // Awaited one after the other, since both calls write the same stored filter of the same user.
  expect([await keptStart(today), await keptStart('2040-03-05')]).toEqual([undefined, '2040-03-05']);
});

test('with an address, the nearest units come first', async () => {
  // The address is that of L101, hence the distance of exactly 0. For B101, the check accepts a
  // difference of less than 0.05 from 0.1.
  const locationFilter = { locationProvided: true, data: { lat: 40.7034, long: -74.0098 } };
  const rows = await rowsOf({}, { locationFilter });
  expect([rows[0]!.label, rows[0]!.distance, rows.at(-1)!.label]).toEqual(['L101', 0, 'B101']);
  expect(rows.at(-1)!.distance).toBeCloseTo(0.1, 1);
});

test('a user who is limited to a company sees that a unit is taken, but not by whom', async () => {
  const as = 'travel@northwind.test';
  const offers = options(running.server.store);
  // Adds an offer of L104 for the stay in L103, copied from a sample option. The limited user must
  // not learn of it from a bar.
  offers.insert({ ...offers.get(1)!, id: undefined, stayId: made['L103']!, roomId: room('L104').id, statusId: 1 });
  // Without the permission, the dashboard is refused. The user is then given it, with all other
  // entries of `security` kept by the spread.
  expect((await call('getDashboard', week, as)).status).toBe(403);
  const [user] = users(running.server.store).by('username', as);
  users(running.server.store).update(user!.id, { security: { ...user!.security, dashboard: 1 } });
  const bars = (await rowsOf({}, {}, as)).flatMap(({ items }) => items).filter(({ type }) => type !== 'room');
  // The list is compared as a whole, so an additional bar, for example for the offer, would fail.
  // Only the bar of L102, whose guest belongs to the company, carries the id of its stay.
  expect(bars.map(({ customerGuestInstanceId }) => customerGuestInstanceId)).toEqual([
    undefined,
    made['L102'],
    undefined,
  ]);
  // The exact list of keys shows that no other field of the stay comes along with a hidden bar. A
  // check of single fields would miss a newly added one.
  expect(Object.keys(bars[0]!).sort()).toEqual(['colordashboard', 'display', 'end', 'start', 'text', 'type']);
  // The list of guests leaves out foreign stays entirely, and asking for one by its id is answered
  // with 404, as for a stay that doesn't exist.
  expect((await call<DashboardRow[]>('getDashboardGuests', week, as)).data).toHaveLength(1);
  expect((await call('getMasterGuestInfo', { customerGuestInstanceId: made['L103'] }, as)).status).toBe(404);
});

test('each user has their own dashboard configuration, which changes the rows', async () => {
  // This stay starts on 12 March, after the week. With the label chosen as "blockedFrom", it has a
  // bar in the week from 9 March on.
  stays(running.server.store).update(made['B101']!, {
    labels: [{ tagId: label('Deposit Due'), valuedate: '2040-03-09' }],
  });
  // The id 99,999 belongs to no label, so only "Floor" may come back. The flag is sent as true and
  // returned as 1.
  const configuration = [
    { propertyName: 'includeMessages', options: [{ boolValue: true }] },
    { propertyName: 'roomLabels', options: [{ listValue: label('Floor') }, { listValue: 99_999 }] },
    { propertyName: 'blockedFrom', options: [{ listValue: label('Deposit Due') }] },
    {
      propertyName: 'bgColor',
      options: [{ colorValue: '#112233', labels: [{ tagId: label('Accessible'), tagValueTypeId: 1 }] }],
    },
  ];
  await call('saveDashboardConfiguration', { configuration }, 'admin@demo.test');
  const messages = async (as: string) =>
    (await call<DashboardConfigurationOption[]>('getDashboardConfiguration', {}, as)).data.find(
      ({ propertyName }) => propertyName === 'includeMessages',
    )!.options[0]!.boolValue;
  // The manager has saved nothing and still gets the default of 0.
  expect([await messages('admin@demo.test'), await messages('manager@demo.test')]).toEqual([1, 0]);
  const rows = await rowsOf({}, {}, 'admin@demo.test');
  // The rows are in the order B101, L101, L102. The first has the label "Accessible" and gets the
  // color, and the third doesn't.
  expect(rows[0]).toMatchObject({ bgColor: '#112233', roomLabels: [{ name: 'Floor', value: '1' }] });
  expect(rows[0]!.items[0]!.blockedFrom).toBe('2040-03-09');
  expect(rows[2]!.bgColor).toBeUndefined();
});

// The week is 5 to 11 March, and both of these days are marked. A unit counts as vacant if its
// start of availability is no later than the first day, or if its end is later than the last day.
// That is why the 5th still passes for the start, but the 11th fails for the end.
test.each<[string, { marked: boolean; freeFrom: boolean; freeUntil: boolean }]>([
  ['2039-12-31', { marked: false, freeFrom: true, freeUntil: false }],
  ['2040-03-04', { marked: false, freeFrom: true, freeUntil: false }],
  ['2040-03-05', { marked: true, freeFrom: true, freeUntil: false }],
  ['2040-03-11', { marked: true, freeFrom: false, freeUntil: false }],
  ['2040-03-12', { marked: false, freeFrom: false, freeUntil: true }],
  ['2041-01-01', { marked: false, freeFrom: false, freeUntil: true }],
])('a date label with %s is compared with the shown week by its day', async (valuedate, expected) => {
  const { store } = running.server;
  const as = 'manager@demo.test';
  const [onStay, onRoom] = [label('Deposit Due'), label('Contract Until')];
  // Each update replaces all labels of the record, so the date of the previous case is gone.
  stays(store).update(made['L103']!, { labels: [{ tagId: onStay, valuedate }] });
  rooms(store).update(room('L101').id, { labels: [{ tagId: onRoom, valuedate }] });
  // Without a label, the options are an empty list, which clears the saved choice.
  const choose = (propertyName: string, listValue?: number) => ({
    propertyName,
    options: listValue ? [{ listValue }] : [],
  });
  const configure = (...configuration: object[]) => call('saveDashboardConfiguration', { configuration }, as);
  const isVacant = async () => (await rowsOf({ showRooms: 'vacant' })).some((row) => row.label === 'L101');

  await configure(choose('guestEvents', onStay), choose('roomEvents', onRoom), choose('availabilityStart', onRoom));
  const rows = await rowsOf();
  // Events of the unit and of the stay are collected into one list. L101 with "Contract Until"
  // comes before L103 with "Deposit Due".
  const events = rows.flatMap(({ items }) => items).flatMap((item) => item.guestEvents ?? item.roomEvents ?? []);
  const names = expected.marked ? ['Contract Until', 'Deposit Due'] : [];
  // An event is placed at noon of its day, whereas `availabilityStart` below returns the plain
  // day.
  expect(events).toEqual(names.map((name) => ({ name, value: `${valuedate}T12:00:00` })));
  expect(rows.find((row) => row.label === 'L101')!.availabilityStart).toEqual([
    { name: 'Contract Until', value: valuedate },
  ]);
  expect(await isVacant()).toBe(expected.freeFrom);
  // The same label now serves as the end. The start has to be cleared in the same step, or it
  // would still decide whether the unit is vacant.
  await configure(choose('availabilityStart'), choose('availabilityEnd', onRoom));
  expect(await isVacant()).toBe(expected.freeUntil);
  // Choices stay saved for the manager, whom later tests use by default, so they are cleared
  // again.
  await configure(...['guestEvents', 'roomEvents', 'availabilityEnd'].map((name) => choose(name)));
});

describe('today', () => {
  const { lead, reserved, checkedIn, checkedOut, cancelled } = StayStatus;
  let roomId: number;
  // Day 0 is the present day of customer 1, not that of the machine that runs the test.
  const day = (days: number) => dayPlus(todayOf(running.server.store, 1), { days });
  const addStay = (arrival: number, departure: number, statusFlag: number) => {
    // The check-out time is late, so that the test works at any time of day.
    const more = { checkouttime: '23:59', roomId, statusFlag };
    return fixtures(running).newStay(day(arrival), day(departure), more);
  };
  // Asks for five nights from today, numbered 0 to 4, and for the new unit alone. The result is
  // undefined if the filter leaves the unit out.
  const rowToday = async (filter: object = {}, as?: string) => {
    const request = { startDate: day(0), periodLength: 5, filter: { customerTabletId: [roomId], ...filter } };
    return (await call<DashboardRow[]>('getDashboard', request, as)).data[0];
  };
  // Each test gets its own copy of L102, so that stays of an earlier case can't take its nights.
  // The number of writes grows with the store and keeps the unit's number unique.
  beforeEach(() => {
    const { store } = running.server;
    const { id: _id, ...like } = room('L102');
    roomId = rooms(store).insert({ ...like, LocationNumber: `T${store.writes}` }).id;
  });

  // Each stay is arrival, departure and status, with the days counted from today. A checked-in
  // guest takes tonight even if the booking ended yesterday or starts tomorrow: [1, 3] leaves only
  // nights 3 and 4. A booking for a day without a night leaves all nights free, but the unit isn't
  // vacant.
  test.each<[who: string, given: [number, number, number][], free: number[], isVacant: boolean]>([
    ['nobody', [], [0, 1, 2, 3, 4], true],
    ['a guest who leaves today', [[-3, 0, checkedIn]], [0, 1, 2, 3, 4], true],
    ['a guest who comes later', [[3, 9, reserved]], [0, 1, 2], false],
    ['a guest who is still there', [[-3, -1, checkedIn]], [1, 2, 3, 4], false],
    ['a guest who came too early', [[1, 3, checkedIn]], [3, 4], false],
    ['a guest who has left too early', [[-3, 3, checkedOut]], [0, 1, 2, 3, 4], true],
    ['a guest who has cancelled', [[2, 5, cancelled]], [0, 1, 2, 3, 4], true],
    ['a lead', [[1, 2, lead]], [0, 2, 3, 4], false],
    ['somebody there by day only', [[2, 2, reserved]], [0, 1, 2, 3, 4], false],
  ])('a unit with %s is free on the expected nights', async (_who, given, free, isVacant) => {
    for (const stay of given) addStay(...stay);
    expect((await rowToday())!.freeNights).toEqual(free);
    expect(Boolean(await rowToday({ showRooms: 'vacant' }))).toBe(isVacant);
  });

  test('a guest who has stayed too long has a bar until tonight, also in an inactive building', async () => {
    const { store } = running.server;
    const id = addStay(-3, -1, checkedIn);
    // The guest was due to leave yesterday. The bar ends tomorrow at the check-out time, as
    // tonight is still taken, and `booked` keeps the original end.
    expect((await rowToday({ showRooms: 'guestsDuring' }))!.items).toMatchObject([
      { itemId: id, end: `${day(1)}T23:59:00`, booked: { end: `${day(-1)}T23:59:00` } },
    ]);
    const building = buildingOf(store, rooms(store).get(roomId)!)!;
    // While the guest is there, the inactive building still shows the unit, but with no free
    // nights. After check-out, the row disappears.
    listValues(store).update(building, { active: 0 });
    expect(await rowToday({ buildingStatus: [1] })).toMatchObject({ freeNights: [] });
    stays(store).update(id, { statusFlag: checkedOut });
    expect(await rowToday({ buildingStatus: [1] })).toBeUndefined();
    // The copied unit shares its building with L102, so other tests need it active again.
    listValues(store).update(building, { active: 1 });
  });

  // Days are relative to today. The guest is in the third room now. `former` lists the rooms before, each with its last day.
  test.each<[who: string, former: [number, number][], days: [number, number, number], bars: string[]]>([
    ['has moved once', [[0, -2]], [-4, 3, checkedIn], ['-4 to -2', '', '-2 to 3']],
    [
      'has moved twice',
      [
        [0, -3],
        [1, -1],
      ],
      [-4, 3, checkedIn],
      ['-4 to -3', '-3 to -1', '-1 to 3'],
    ],
    [
      'has moved back',
      [
        [2, -3],
        [1, -1],
      ],
      [-4, 3, checkedIn],
      ['', '-3 to -1', '-4 to -3, -1 to 3'],
    ],
    [
      'has moved back on the same day',
      [
        [2, -2],
        [1, -2],
      ],
      [-4, 3, checkedIn],
      ['', '', '-4 to 3'],
    ],
    ['has moved after the booked days', [[0, -1]], [-4, -2, checkedIn], ['-4 to -1', '', '-1 to 1']],
    ['has left early', [], [-2, 3, checkedOut], ['', '', '-2 to 0']],
    ['has left on the day of arrival', [], [0, 3, checkedOut], ['', '', '0 to 0']],
  ])(
    'a guest who %s has a bar in each room for the nights there, and all other nights are free',
    async (_who, former, days, bars) => {
      const { store } = running.server;
      const { id: _id, ...like } = rooms(store).get(roomId)!;
      const add = (name: string) => rooms(store).insert({ ...like, LocationNumber: `${name} of ${roomId}` }).id;
      // The positions in this list are those that `former` refers to: 0 and 1 are the new rooms,
      // and 2 is the guest's present one.
      const customerTabletId = [add('First'), add('Second'), roomId];
      // For example, [0, -2] becomes the first room with the day before yesterday as its last day.
      const formerRooms = former.map(([place, until]) => ({ roomId: customerTabletId[place]!, until: day(until) }));
      stays(store).update(addStay(...days), { formerRooms });

      // The days -5 to 4, counted from today, to match the ten days that the request asks for.
      const period = Array.from({ length: 10 }, (_none, place) => place - 5);
      const request = { startDate: day(-5), periodLength: 10, filter: { customerTabletId } };
      const { data } = await call<DashboardRow[]>('getDashboard', request);
      // Sorted by the list of rooms, as the rows of the answer may come in another order.
      const rows = customerTabletId.map((id) => data.find((row) => row.customerTabletid === id)!);
      // Turns a time back into its distance from today by comparing the date at its start. It
      // gives undefined for a day outside the period, so the cases must keep their bars within it.
      const dayOf = (time?: string) => period.find((minutes) => time?.startsWith(day(minutes)))!;
      const spans = rows.map(({ items }) => items.map(({ start, end }) => [dayOf(start), dayOf(end)] as const));
      expect(spans.map((row) => row.map((span) => span.join(' to ')).join(', '))).toEqual(bars);
      // The day on which a bar ends is free again for the night: "-4 to -2" takes the nights -4
      // and -3. A bar of "0 to 0" takes none.
      const isFree = (row: number) => (night: number) =>
        !spans[row]!.some(([start, end]) => night >= start && night < end);
      // The free nights are places in the period, counted from 0. Subtracting 5 turns them into
      // days from today, so that place 5 is tonight.
      expect(rows.map(({ freeNights }) => freeNights!.map((place) => place - 5))).toEqual(
        rows.map((_row, index) => period.filter(isFree(index))),
      );
    },
  );

  test('a date label closes a unit for users who have chosen it, or for everybody if it is bound to the system field', async () => {
    const { store } = running.server;
    const [until, blocked] = [label('Contract Until'), label('Deposit Due')];
    rooms(store).update(roomId, { labels: [{ tagId: until, valuedate: day(4) }] });
    const stay = addStay(0, 1, reserved);
    stays(store).update(stay, { labels: [{ tagId: blocked, valuedate: day(2) }] });
    // Saves both options for the admin only. Without arguments, it sends options with no label,
    // which removes the choice.
    const configure = (...chosen: (number | undefined)[]) =>
      call(
        'saveDashboardConfiguration',
        {
          configuration: ['availabilityEnd', 'blockedUntil'].map((propertyName, index) => ({
            propertyName,
            options: [{ listValue: chosen[index] }],
          })),
        },
        'admin@demo.test',
      );
    const seen = async (as: string) => {
      const { freeNights, items } = (await rowToday({}, as))!;
      return [freeNights, items[0]!.blockedUntil];
    };
    // Night 0 belongs to the stay. For users to whom the labels apply, the block takes nights 1
    // and 2, including its last day, and the end of availability takes night 4, so only night 3
    // remains.
    const [open, closed] = [
      [[1, 2, 3, 4], undefined],
      [[3], day(2)],
    ];
    await configure(until, blocked);
    expect([await seen('admin@demo.test'), await seen('manager@demo.test')]).toEqual([closed, open]);
    await configure();
    // A label that is bound to a system field applies to all users. The admin's own choice was
    // removed before, so the second check doesn't depend on it.
    const bind = (end: number | null, last: number | null) => {
      labels(store).update(until, { refsystemfieldId: end });
      labels(store).update(blocked, { refsystemfieldId: last });
    };
    bind(leaseFields.end, blockedFields.until);
    expect([await seen('admin@demo.test'), await seen('manager@demo.test')]).toEqual([closed, closed]);
    // The labels are part of the shared sample data, so the bindings are undone for the tests that
    // follow.
    bind(null, null);
  });
});

test('a saved view is visible to colleagues, but only its owner can change it', async () => {
  const view = { savedguestfiltername: 'Lofts', configuration: [], filter: { filter: { roomType: [4] } } };
  await call('saveDashboardPreset', view);
  // A second view with the same name is refused.
  expect((await call('saveDashboardPreset', view)).status).toBe(400);
  const listed = (await call<DashboardPreset[]>('getDashboardConfigurationPresets', {}, 'admin@demo.test')).data;
  const saved = listed.find(({ savedguestfiltername }) => savedguestfiltername === 'Lofts')!;
  expect(JSON.parse(saved.savedguestfilterobject)).toMatchObject({ filter: view.filter });
  const { store } = running.server;
  // This replaces the whole `security` object. Even with access to the dashboard, the limited user
  // sees none of the colleagues' views.
  users(store).update(running.as('travel@northwind.test').user.id, { security: { dashboard: 1 } });
  expect((await call('getDashboardConfigurationPresets', {}, 'travel@northwind.test')).data).toEqual([]);
  users(store).update(running.as('travel@northwind.test').user.id, { security: { recordManager: 1 } });
  // Both names of the id are sent, so that one body fits both paths.
  const named = { ...view, presetId: saved.lnksavedguestfilterId, dashboardPresetId: saved.lnksavedguestfilterId };
  for (const path of ['saveDashboardPreset', 'deleteDashboardConfigurationPreset']) {
    // The owner comes last, because the view is gone after a successful deletion and the others
    // would no longer be refused for the intended reason. For another customer the view doesn't
    // exist, hence 404, while a colleague can see it and gets 403.
    const tries = ['admin@other.test', 'admin@demo.test', 'manager@demo.test'];
    const answers = [];
    for (const as of tries) answers.push((await call(path, named, as)).status);
    expect(answers).toEqual([404, 403, 200]);
  }
});

test('a stay can join a master and leave it again', async () => {
  const [master, child] = [made['L103']!, made['L102']!];
  const group = async () =>
    (await call<MasterGuestInfo>('getMasterGuestInfo', { customerGuestInstanceId: master })).data;
  const setMaster = (masterGuestInstanceId: number | null) =>
    running
      .as('manager@demo.test')
      .call('/guest/setMasterGuest', { customerGuestInstanceIds: [child], masterGuestInstanceId });
  // Before joining, the child is among the stays that are offered for the group.
  expect((await group()).search.map(({ value }) => value)).toContain(child);
  await setMaster(master);
  expect((await group()).children).toMatchObject([{ value: child }]);
  await setMaster(null);
  // Leaving has to reset the master as well as the child, since its last child is gone.
  for (const id of [master, child])
    expect(stays(running.server.store).get(id)).toMatchObject({ masterId: null, guestinstancetypeId: 1 });
});

test('after an event, the dashboard loads only the row of the changed stay', async () => {
  const id = made['L103']!;
  // The stay can be named by its plain id or by a list of events. In the list, the entry with only
  // a `guestMasterId` must not add a row.
  for (const customerGuestInstanceId of [
    id,
    [
      { guestId: id, alertstatus: 1 },
      { guestMasterId: 1, alertstatus: 0 },
    ],
  ]) {
    const { data } = await call('getDashboardGuests', {
      startDate: '2040-03-04T11:00:00.000Z',
      customerGuestInstanceId,
    });
    // The array is matched with its length, so a second row would fail.
    expect(data).toMatchObject([{ customerGuestInstanceId: id, items: [{ type: 'guest-stay', itemId: id }] }]);
  }
});
