/*
 * Checks which nights a stay keeps its room occupied, and which guests the question names when a
 * booking is made, changed or moved. The tests work directly on the store of a started test
 * server, with the date faked and days written as offsets from today. Stored stays are mostly left
 * behind, so a fresh room and the morning time are set up beforehand. add() puts guests into the
 * current room; ask() compares a stay as it was with the stay as wanted, without storing the
 * change.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';

import { blockedFields, leaseFields } from '../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers } from '../../platform/accounts.ts';
import { dayPlus, shownDay, todayOf } from '../../platform/days.ts';
import { startTestServer } from '../../test-client.ts';
import { fixtures, itIs } from '../../test-fixtures.ts';
import { buildings, labels, listValues } from '../labels/labels.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { insertRoom } from '../rooms/saving.service.ts';
import { roomQuestion } from '../record-manager/editing/availability.service.ts';
import { type Stay, stays } from './records.service.ts';
import { houseOf, nightsHeld, roomsLeft } from './room-nights.service.ts';

const running = await startTestServer();
afterAll(running.close);

const { store } = running.server;
/**
 * Read from the real clock, since Date is faked only further down. setTime() later varies just the
 * time on this date, so the offsets keep their meaning.
 */
const today = todayOf(store, 1);
/** The date that is this many days after today. */
const day = (days: number) => dayPlus(today, { days });
const [morning, evening] = ['09:00', '20:00'];
const setTime = (time: string) => itIs(`${today}T${time}`);
vi.useFakeTimers({ toFake: ['Date'] });
const { lead, waitlist, reserved, checkedIn, checkedOut, cancelled } = StayStatus;

const { newContact, newStay } = fixtures(running);
let roomId: number;
// Runs before a row of test.each as well. add() reads roomId when it is called, so a test that
// assigns a new one sends later guests there.
beforeEach(() => {
  setTime(morning);
  roomId = insertRoom(store, 1, { LocationNumber: `N${store.writes}` }).id;
});

type Given = [name: string, arrival: number, departure: number, statusFlag: number, more?: Partial<Stay>];

/**
 * Makes a new contact, so that two added guests are strangers unless more, which is spread last,
 * says otherwise. The empty last name leaves the bare first name that named() looks for.
 */
function add([name, arrival, departure, statusFlag, more]: Given): Stay {
  const contactId = newContact({ firstName: name, lastName: '' });
  return stays(store).get(newStay(day(arrival), day(departure), { contactId, statusFlag, roomId, ...more }))!;
}

const { user } = running.as('frontdesk@demo.test');
/**
 * Returns a function because the table is built while the module loads, before beforeEach has set
 * roomId. The master is stored only when the row runs, into the sub tenant's room.
 */
const masterIs = (statusFlag: number) => () => ({ masterId: add(['Master', -5, -1, statusFlag]).id });

type Held = [
  string,
  number,
  [arrival: number, departure: number],
  (() => Partial<Stay>) | undefined,
  number[],
  string?,
];
// Tonight is night 0. A checked-in guest past the departure day holds the room through tonight: -3
// to -1 gives -3, -2, -1 and 0. On the departure day itself tonight counts in the evening, but not
// in the morning or while a later checkouttime is still ahead. One who came early holds tonight
// and the booked nights without the gap: 2 to 4 gives 0, 2 and 3. A sub tenant overstays only
// while the master is there.
test.each<Held>([
  ['a lead', lead, [1, 3], undefined, [1, 2]],
  ['somebody on the waitlist', waitlist, [1, 3], undefined, [1, 2]],
  ['a reservation', reserved, [1, 3], undefined, [1, 2]],
  ['a guest who has not come yet', reserved, [-2, 1], undefined, [-2, -1, 0]],
  ['a guest in the house', checkedIn, [-2, 2], undefined, [-2, -1, 0, 1]],
  ['a guest on the last day', checkedIn, [-2, 0], undefined, [-2, -1]],
  ['a guest who is still there on the evening of the last day', checkedIn, [-2, 0], undefined, [-2, -1, 0], evening],
  ['a guest who leaves late', checkedIn, [-2, 0], () => ({ checkouttime: '21:00' }), [-2, -1], evening],
  ['a guest who has the room by day', checkedIn, [0, 0], undefined, [], evening],
  ['a guest who is still there at night', checkedIn, [-2, -1], undefined, [-2, -1, 0], '02:00'],
  ['a guest who is still there', checkedIn, [-3, -1], undefined, [-3, -2, -1, 0]],
  ['a guest who came too early', checkedIn, [2, 4], undefined, [0, 2, 3]],
  ['a guest who has left', checkedOut, [-3, -1], undefined, [-3, -2]],
  ['a guest who has left too early', checkedOut, [-3, 3], () => ({ endedOn: day(-1) }), [-3, -2]],
  ['a guest who leaves today, too early', checkedOut, [-2, 3], undefined, [-2, -1]],
  ['a guest who has cancelled', cancelled, [-1, 3], undefined, []],
  ['a sub tenant whose master is still there', checkedIn, [-3, -1], masterIs(checkedIn), [-3, -2, -1, 0]],
  ['a sub tenant who was forgotten when the master left', checkedIn, [-3, -1], masterIs(checkedOut), [-3, -2]],
  ['a sub tenant who stays on without the master', checkedIn, [-3, 2], masterIs(checkedOut), [-3, -2, -1, 0, 1]],
])('%s holds the room on the expected nights', (_who, status, [arrival, departure], more, expected, time = morning) => {
  setTime(time);
  const nights = nightsHeld(houseOf({ store, user }), add(['One', arrival, departure, status, more?.()]));
  // A range includes its start and excludes its end, so day 1 to day 3 yields 1 and 2. Nights
  // outside -5 to 4 would go unnoticed.
  const held = [-5, -4, -3, -2, -1, 0, 1, 2, 3, 4].filter((night) =>
    nights.some(({ start, end }) => start <= day(night) && day(night) < end),
  );
  expect(held).toEqual(expected);
});

const call = { store, user, customer: customers(store).get(1)! };
const ask = (before: Stay | undefined, after: Parameters<typeof roomQuestion>[2]) =>
  roomQuestion({ ...call, sent: {} } as unknown as Parameters<typeof roomQuestion>[0], before, after);
/**
 * Spread over an existing stay, this strips identity, group and guest. Fields that a test wants to
 * keep, such as masterId, have to follow it.
 */
const newBooking = { id: null, masterId: null, contactId: null, statusFlag: reserved };
/** Which of the guests in a test case the question names. */
const named = (question = '') => ['Ann', 'Bob', 'Cy'].filter((name) => question.includes(`by ${name},`)).join(' ');

// The question is about nights gained. Growing from 3-5 to 2-7 gains 2, 5 and 6: Ann holds 2, Bob
// holds 5 and 6, while Cy has only 3 and 4, which were shared before. Extending an overstay asks
// about tonight, though the first table counts that night as held already. Booking a lead asks
// about its nights anew; putting it on the waitlist does not. Past nights raise no question.
test.each<[what: string, stay: Given, others: Given[], change: [number, number] | number, asked: string, string?]>([
  ['nothing is changed in a shared room', ['Me', 0, 5, reserved], [['Ann', 0, 5, reserved]], [0, 5], ''],
  [
    'a stay grows into a stranger’s',
    ['Me', 0, 5, reserved],
    [
      ['Ann', 0, 5, reserved],
      ['Bob', 5, 9, reserved],
    ],
    [0, 7],
    'Bob',
  ],
  [
    'a stay grows on both sides',
    ['Me', 3, 5, reserved],
    [
      ['Ann', 1, 3, reserved],
      ['Bob', 5, 9, lead],
      ['Cy', 3, 5, reserved],
    ],
    [2, 7],
    'Ann Bob',
  ],
  ['a stay gets shorter', ['Me', 0, 5, reserved], [['Ann', 0, 5, reserved]], [1, 4], ''],
  ['an overstay is extended', ['Me', -3, -1, checkedIn], [['Ann', 0, 5, reserved]], [-3, 1], 'Ann'],
  ['an overstay gets another first day', ['Me', -3, -1, checkedIn], [['Ann', 0, 5, reserved]], [-2, -1], ''],
  ['a cancelled one comes back', ['Me', 1, 5, cancelled], [['Ann', 3, 8, reserved]], reserved, 'Ann'],
  ['a cancelled one comes back to a free room', ['Me', 1, 5, cancelled], [['Ann', 5, 8, reserved]], reserved, ''],
  ['a check-out was a mistake', ['Me', -1, 5, checkedOut], [['Ann', 0, 1, checkedIn]], checkedIn, 'Ann'],
  ['a lead is booked whose room was sold', ['Me', 1, 5, lead], [['Ann', 1, 2, reserved]], reserved, 'Ann'],
  ['a lead is put on the waitlist', ['Me', 1, 5, lead], [['Ann', 1, 2, reserved]], waitlist, ''],
  ['a guest checks in on the day', ['Me', 0, 5, reserved], [['Ann', -3, 0, checkedIn]], checkedIn, ''],
  [
    'a guest checks in before another has left',
    ['Me', 0, 5, reserved],
    [['Ann', -3, 0, checkedIn]],
    checkedIn,
    '',
    evening,
  ],
  ['a check-out was a mistake, a day later', ['Me', -3, -1, checkedOut], [['Ann', -4, 0, checkedIn]], checkedIn, ''],
  ['a guest checks in early', ['Me', 1, 5, reserved], [['Ann', -3, 1, checkedIn]], checkedIn, 'Ann'],
  ['a guest checks out on the last day', ['Me', -2, 0, checkedIn], [['Ann', 0, 5, reserved]], checkedOut, ''],
  ['a guest cancels in a shared room', ['Me', 1, 5, reserved], [['Ann', 1, 5, reserved]], cancelled, ''],
])('when %s, the question names the guests in the way', (_what, stay, others, change, asked, time = morning) => {
  setTime(time);
  const [before] = [stay, ...others].map(add);
  const changes =
    typeof change === 'number' ? { statusFlag: change } : { arrival: day(change[0]), departure: day(change[1]) };
  expect(named(ask(before, { ...before!, ...changes }))).toBe(asked);
});

// Equal arrival and departure mean use by day, without a night. That fits between a departure and
// an arrival on day 2, but not inside a stay from 0 to 4. At 02:00 the night that began yesterday
// is still running, so it can still be asked about.
test.each<[what: string, others: Given[], wanted: [number, number], asked: string, string?]>([
  ['after the last day of a guest who is still there', [['Ann', -3, -1, checkedIn]], [0, 1], 'Ann'],
  ['before the first day of a guest who is there already', [['Ann', 1, 3, checkedIn]], [0, 1], 'Ann'],
  ['on the day on which a guest departs', [['Ann', -3, 0, checkedIn]], [0, 1], ''],
  ['on the evening on which a guest has not left', [['Ann', -3, 0, checkedIn]], [0, 1], 'Ann', evening],
  ['for the night that is running, with a guest still there', [['Ann', -3, -1, checkedIn]], [-1, 0], 'Ann', '02:00'],
  ['by day, where another has it by day', [['Ann', 2, 2, reserved]], [2, 2], 'Ann'],
  ['by day, between two stays', [['Ann', 0, 2, reserved], ['Bob', 2, 4, reserved]], [2, 2], ''], // prettier-ignore
  ['by day, during a stay', [['Ann', 0, 4, reserved]], [2, 2], 'Ann'],
])('a booking %s asks about the guests in the way', (_when, others, [arrival, departure], asked, time = morning) => {
  others.forEach(add);
  setTime(time);
  expect(named(ask(undefined, { ...newBooking, roomId, arrival: day(arrival), departure: day(departure) }))).toBe(
    asked,
  );
});

test('the question about an unavailable room says why it is unavailable', () => {
  const label = (name: string) => labels(store).by('tagName', name)[0]!.id;
  const [until, blocked] = [label('Contract Until'), label('Deposit Due')];
  // Ties the two labels to system fields, or unties them with null. The store outlives the test,
  // so the last call also protects the tests that follow.
  const bind = (end: number | null, last: number | null) => {
    labels(store).update(until, { refsystemfieldId: end });
    labels(store).update(blocked, { refsystemfieldId: last });
  };
  const wanted = (arrival: number, departure: number) =>
    ask(undefined, { ...newBooking, roomId, arrival: day(arrival), departure: day(departure) }) ?? '';

  bind(leaseFields.end, blockedFields.until);
  const building = buildings(store, 1).find(({ active }) => active === 1)!;
  const ofRoom = [
    { tagId: until, valuedate: day(9) },
    { tagId: building.tagId, valuelist: building.id },
  ];
  rooms(store).update(roomId, { labels: ofRoom });
  // Having checked out, Ann no longer holds nights 1 and 2, but her label blocks the room up to
  // and including day 4.
  add(['Ann', 1, 3, checkedOut, { labels: [{ tagId: blocked, valuedate: day(4) }] }]);
  expect(wanted(4, 6)).toContain(`Ann, ${shownDay(day(1))} - ${shownDay(day(3))}, blocked until ${shownDay(day(4))}.`);
  expect([wanted(5, 9), wanted(1, 3)]).toEqual(['', '']);
  expect(wanted(5, 10)).toContain(`is not available (Contract Until: ${shownDay(day(9))})`);

  listValues(store).update(building.id, { active: 0 });
  expect(wanted(5, 9)).toContain('is not available (inactive)');
  // Checking in and leaving a day sooner gains no nights, so even the inactive building raises no
  // question. The stay must be removed again, since it would hold night 4 in the last check.
  const inside = add(['Me', 0, 9, reserved]);
  expect(ask(inside, { ...inside, statusFlag: checkedIn, departure: day(8) })).toBeUndefined();
  stays(store).remove(inside.id);
  listValues(store).update(building.id, { active: 1 });
  bind(null, null);
  expect([wanted(10, 12), wanted(4, 5)]).toEqual(['', '']);
});

test('no question is asked about guests of the same group or about rooms for several parties', () => {
  const master = add(['Ann', 1, 5, reserved]);
  const child = add(['Bob', 1, 5, cancelled, { masterId: master.id }]);
  expect(ask(child, { ...child, statusFlag: reserved })).toBeUndefined();
  expect(ask(undefined, { ...child, ...newBooking, masterId: master.id })).toBeUndefined();
  const stranger = { ...master, ...newBooking };
  expect(named(ask(undefined, stranger))).toBe('Ann');
  roomId = insertRoom(store, 1, { LocationNumber: 'Dorm 2', excludeocccheck: 1 }).id;
  add(['Cy', 1, 5, reserved]);
  expect(ask(undefined, { ...stranger, roomId })).toBeUndefined();
});

test('in a group with several rooms, moving into another room of the group asks about its guests', () => {
  const master = add(['Ann', 1, 5, reserved]);
  // Unlike in the test above, the group now spans two rooms. Belonging to the same group then no
  // longer silences the question when somebody moves between them.
  const ofGroup = { masterId: master.id, roomId: insertRoom(store, 1, { LocationNumber: `G${store.writes}` }).id };
  const child = add(['Bob', 1, 5, reserved, ofGroup]);
  add(['Cy', 1, 3, reserved, ofGroup]);
  expect(named(ask(child, { ...child, roomId }))).toBe('Ann');
  expect(named(ask(master, { ...master, roomId: child.roomId }))).toBe('Bob Cy');
  expect(named(ask(undefined, { ...child, ...newBooking, masterId: master.id }))).toBe('Bob Cy');
  expect(ask(child, { ...child, departure: day(7) })).toBeUndefined();
});

test('a family that moves one after the other is not asked about those who have already moved', () => {
  const { id: next } = insertRoom(store, 1, { LocationNumber: `F${store.writes}` });
  const master = add(['Ann', 1, 5, reserved]);
  const [bob, cy] = ['Bob', 'Cy'].map((name) => add([name, 1, 5, reserved, { masterId: master.id }]));
  const late = add(['Dan', 1, 5, reserved, { masterId: master.id, roomId: null }]);
  // Stores what roomsLeft() returns along with the new room. Guests put straight into another room
  // of the group are named in the test above; these earlier movers must not be, so a move is
  // stored before the next question.
  const move = (stay: Stay) => {
    const moved = { ...stay, roomId: next };
    expect(ask(stay, moved)).toBeUndefined();
    stays(store).update(stay.id, { roomId: next, ...roomsLeft(store, stay, moved) });
  };
  [bob!, master, cy!, late].forEach(move);
});

test('a guest who moves during the stay is asked only about future nights', () => {
  const { id: next } = insertRoom(store, 1, { LocationNumber: `M${store.writes}` });
  const guest = add(['Me', -5, 4, checkedIn]);
  const ofNext = { roomId: next };
  add(['Ann', -4, 0, checkedIn, ofNext]);
  // In the morning Ann holds nights -4 to -1, which are past. In the evening she holds tonight too
  // and gets named.
  expect(ask(guest, { ...guest, roomId: next })).toBeUndefined();
  add(['Bob', 3, 8, reserved, ofNext]);
  expect(named(ask(guest, { ...guest, roomId: next }))).toBe('Bob');
  setTime(evening);
  expect(named(ask(guest, { ...guest, roomId: next }))).toBe('Ann Bob');
});

test("a guest's next stay in the same room asks nothing about the present one", () => {
  const first = add(['Ann', -3, 0, checkedIn]);
  setTime(evening);
  // In the evening Ann's present stay reaches into tonight, the first night of the next one.
  // Without a contact the booking is a stranger's and names her; with her contactId it does not.
  const next = { ...first, ...newBooking, arrival: day(0), departure: day(2) };
  expect(named(ask(undefined, next))).toBe('Ann');
  expect(ask(undefined, { ...next, contactId: first.contactId })).toBeUndefined();
});
