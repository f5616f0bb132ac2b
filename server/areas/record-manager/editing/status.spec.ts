/*
 * Tests what a status change causes besides the new status: the question about a double-booked
 * room, warnings about open charges and billed days, the remembered booked days, and the message
 * about sub tenants who keep a room. One server runs for the whole file, so stays that a test adds
 * are still there for the next one. Most tests change a stay by request and then read what the
 * user's connected screen receives.
 */
import { afterAll, expect, test } from 'vitest';

import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { Availability, RecordDetails } from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, todayOf } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures } from '../../../test-fixtures.ts';
import { invoiceItems, shares } from '../../invoices/invoices.service.ts';
import { journeyOf } from '../../journey/journey.service.ts';
import { contacts, stays, type Stay } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';

const running = await startTestServer();
afterAll(running.close);
const { store } = running.server;

const { lead, reserved, checkedIn, checkedOut, cancelled } = StayStatus;
const { model, newStay } = fixtures(running);
/**
 * Days far in the future, so a checkout now counts as early. The tests that need other days
 * replace them.
 */
const stayDays = ['2041-01-01', '2041-01-09'] as const;
const newBooking = (more: Partial<Stay> = {}) => newStay(...stayDays, { statusFlag: reserved, ...more });

test.each([
  [cancelled, reserved, 1],
  [checkedOut, checkedIn, 1],
  [lead, reserved, 1],
  [lead, cancelled, 0],
  [reserved, checkedOut, 0],
  // Both stays were reserved before, so they already share the room.
  [reserved, reserved, 0],
])('a change from status %i to %i in a double-booked room asks %i questions', async (before, statusflag, status) => {
  // Both stays get the same room and days. The second one is reserved, so only the status of the
  // first decides whether there is something new to ask.
  const [stay, other] = [newBooking({ statusFlag: before }), newBooking()];
  const request = {
    SessionStartDate: stayDays[0],
    SessionEndDate: stayDays[1],
    customerTabletid: model.roomId,
    customerGuestInstanceId: stay,
    statusflag,
  };
  // The answer 1 comes with a question for the user, and 0 with an empty message. From cancelled
  // to reserved the stay takes the room again, so it asks. From lead to cancelled it takes
  // nothing, so it doesn't.
  expect(
    (await running.as('frontdesk@demo.test').call<Availability>('/guest/checkAvailability', request)).data,
  ).toEqual(
    status
      ? { status, message: expect.stringContaining('01/01/2041 - 01/09/2041. Do you want to continue?') }
      : { status, message: '' },
  );
  // Without this, the next case would find these stays in the same room on the same days and could
  // ask a question because of them.
  for (const id of [stay, other]) stays(store).remove(id);
});

test('cancelling a stay warns about charges that are not invoiced yet, and the charge list marks the stay', async () => {
  // Needs a charge that belongs to a stay and has at least one share without an invoice. A charge
  // that is fully invoiced would give no warning.
  const item = invoiceItems(store).find(
    ({ id, stayId }) =>
      stayId !== null &&
      shares(store)
        .by('invoiceitemId', id)
        .some(({ invoiceId }) => !invoiceId),
  )!;
  const setStatus = ({ call }: ReturnType<typeof running.as>, status: number) =>
    call(`/guest/updateGuestStatusFlag?customerGuestInstanceId=${item.stayId}&statusFlagId=${status}`, {});
  const told = async (username: string) => {
    const user = running.as(username);
    // Set before the screens connect, so that the cancellation is a real change and the details
    // that arrive belong to it.
    await setStatus(user, reserved);
    // Two connections of the same user: one belongs to the session that sends the request, the
    // other to a second session.
    const [screen, otherDevice] = [await user.connect(), await running.as(username).connect()];
    await setStatus(user, cancelled);
    const { notifications } = await screen.next<RecordDetails>('sendGuestDetails');
    // Waits until the other device has heard of the change. Otherwise the next check could pass
    // just because nothing had arrived yet.
    await otherDevice.next('sendUpdatedGuestIds');
    expect(otherDevice.heard.map(({ event }) => event)).not.toContain('sendGuestDetails');
    return notifications!.map(({ text }) => text).join('\n');
  };
  expect(await told('admin@demo.test')).toContain(item.invoiceitemname);

  // This user can't see charges, so a colleague reads it in the journey until the stay is booked again.
  const [admin, desk] = [running.as('admin@demo.test'), running.as('new@demo.test')];
  // Messages of the journey that are still open. Entries with a status give an empty list, which
  // flatMap drops, and so do entries without a message.
  const open = () =>
    journeyOf(store, ['stay', item.stayId!]).flatMap(({ status, message }) => (status ? [] : (message ?? [])));
  await setStatus(desk, reserved);
  expect(open()).toEqual([]);
  await setStatus(desk, cancelled);
  // After the word "charges" the pattern allows no dollar sign, so the message can't show an
  // amount to a user who may not see charges.
  expect(open()).toEqual([expect.stringMatching(/^The stay is cancelled, but it still has charges[^$]*$/)]);
  // `every` is also true for an empty list. The later check for false proves that the list has
  // charges at all.
  const marked = async () =>
    (await admin.call<InvoiceItem[]>('/invoices/getCustomerInvoiceItems', { guestId: item.stayId })).data.every(
      ({ isCancelled }) => Boolean(isCancelled),
    );
  expect(await marked()).toBe(true);
  await setStatus(admin, reserved);
  expect(await marked()).toBe(false);
});

// The numbers are days from today: arrival and departure before the save, then after it. A booked
// day is remembered if an early arrival or checkout replaced it. Departure 8 becomes 0, so 8 is
// remembered. A departure moved to 3 is just a shorter stay, and one moved from -2 to 0 is later
// than booked, so neither is.
test.each<[what: string, number, before: [number, number], after: [number, number], replaced?: number[]]>([
  ['was checked in early', checkedIn, [3, 8], [0, 8], [3]],
  ['was checked in late', checkedIn, [-2, 8], [0, 8]],
  ['begins today', reserved, [3, 8], [0, 8]],
  ['was checked out early', checkedOut, [-2, 8], [-2, 0], [8]],
  ['was checked out after one night', checkedOut, [0, 8], [0, 1], [8]],
  ['was checked out for another one', checkedOut, [3, 8], [0, 1], [3, 8]],
  ['was shortened', checkedOut, [-2, 8], [-2, 3]],
  ['was checked out late', checkedOut, [-5, -2], [-5, 0]],
])(
  'a stay that %s remembers the booked days that were replaced',
  async (_what, statusFlag, before, after, replaced = []) => {
    // Counts from the today of the customer, as the server does, so the cases hold on whatever day
    // the tests run.
    const day = (days: number) => dayPlus(todayOf(store, 1), { days });
    const id = newBooking({ statusFlag, arrival: day(before[0]), departure: day(before[1]) });
    const period = { SessionStartDate: day(after[0]), SessionEndDate: day(after[1]) };
    const desk = running.as('frontdesk@demo.test');
    await desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: id, ...period });
    const page = await desk.connect();
    await page.send('getGuestDetails', { guestId: id, datatype: 1 });
    const { generalinfotab } = await page.next<RecordDetails>('sendGuestDetails');
    // The order counts: if both days were replaced, as in [3, 8], the arrival comes before the
    // departure.
    expect(Object.values(generalinfotab!.guestdata.replacedDays!)).toEqual(replaced.map(day));
  },
);

// The first case keeps the days in 2041, so the departure is still ahead at checkout. In the
// second one the departure has passed, so the days after it are not billed.
test.each([
  ['early', {}, 'still billed until 01/09/2041'],
  ['late', { arrival: '2026-01-01', departure: '2026-01-09' }, 'billed until 01/09/2026 only'],
])(
  "a user who checks a guest out %s but can't edit the stay is told how long it is billed",
  async (_when, days, text) => {
    // The user below is limited to this company and couldn't reach a stay of another one.
    const { id: contactId } = contacts(store).find(({ companyId }) => companyId === 1)!;
    const stay = newBooking({ contactId, statusFlag: checkedIn, ...days });
    const travel = running.as('travel@northwind.test');
    const screen = await travel.connect();
    await travel.call(`/guest/updateGuestStatusFlag?customerGuestInstanceId=${stay}&statusFlagId=${checkedOut}`, {});
    const { notifications } = await screen.next<RecordDetails>('sendGuestDetails');
    expect(notifications!.map(({ text }) => text)).toEqual([expect.stringContaining(text)]);
  },
);

test('when a family gives up its room, the user is told which of its sub tenants keep the room', async () => {
  const [roomId, otherRoomId, freeRoomId] = ['L101', 'L102', 'L103'].map(
    (number) => rooms(store).by('LocationNumber', number)[0]!.id,
  );
  const family = newBooking({ roomId });
  // Only this sub tenant should be named. Of the next two, one has a different room and the other
  // is cancelled.
  const child = newBooking({ roomId, masterId: family });
  newBooking({ roomId: otherRoomId, masterId: family });
  newBooking({ roomId, masterId: family, statusFlag: cancelled });
  const desk = running.as('frontdesk@demo.test');
  const screen = await desk.connect();
  const save = (changes: object) =>
    desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: family, ...changes });
  const setStatus = (id: number, status: number) =>
    desk.call(`/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=${status}`, {});
  const told = async () => {
    const { notifications } = await screen.next<RecordDetails>('sendGuestDetails');
    return notifications!.map(({ text }) => text).join('\n');
  };
  // `[^,]+` matches a single name up to the first comma, so a second name in the list would fail.
  // The m flag lets the sentence begin on a later line of the joined messages.
  const stillTaken = /^Room L101 is still taken by [^,]+, 01\/01\/2041 - 01\/09\/2041\. Sub tenants/m;

  await save({ confirmationNumber: 'F-1', SessionEndDate: '2041-01-12' });
  // The family now leaves on 7 January, but the child stays until 9 January, so the room isn't
  // free when the family goes.
  await save({ SessionEndDate: '2041-01-07' });
  expect(await told()).toMatch(stillTaken);
  await save({ customerTabletid: freeRoomId });
  expect(await told()).toMatch(stillTaken);
  await save({ customerTabletid: roomId });
  await setStatus(family, cancelled);
  expect(await told()).toMatch(stillTaken);
  await setStatus(family, reserved);
  // With the child cancelled too, nobody is left in the room, so the cancellation of the family
  // has nothing to tell.
  await setStatus(child, cancelled);
  await setStatus(family, cancelled);
  await save({ confirmationNumber: 'F-2' });
  // `heard` no longer holds the details that `told` has taken, so this finds only messages that
  // came after the last one.
  expect(screen.heard.map(({ event }) => event)).not.toContain('sendGuestDetails');
});
