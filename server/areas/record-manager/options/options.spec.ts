/*
 * Calls the option endpoints as a front desk user and compares the answers, the stored records and
 * the warnings on a connected screen. All tests share one server and its store, so what a test
 * adds or changes is still there for the next one. The order therefore matters: the sample check
 * comes before options are added, and the last test ends with the user's right to edit switched
 * off.
 */
import { afterAll, expect, test } from 'vitest';

import type { Deal, RecordDetails } from '../../../../src/app/records/open-record.model.ts';
import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { customers, users } from '../../../platform/accounts.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures } from '../../../test-fixtures.ts';
import { historyOf } from '../../history/history.service.ts';
import { options } from '../../records/options.service.ts';
import { stays } from '../../records/records.service.ts';
import { holdersOf, houseOf, nightsHeld } from '../../records/room-nights.service.ts';
import { noRoom, rooms } from '../../rooms/rooms.service.ts';

const running = await startTestServer();
afterAll(running.close);

const { newStay } = fixtures(running);
const desk = () => running.as('frontdesk@demo.test');
/**
 * The first match is returned, so repeated calls give the same stay as long as its status and
 * customer don't change.
 */
const someStay = () =>
  stays(running.server.store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 2)!;

test('all options in the sample data are for free rooms', () => {
  const { store } = running.server;
  const offered = options(store).by('customerId', 1);
  const house = houseOf({ store, user: desk().user });
  // Puts the stay into the offered room in thought and asks who holds that room on the stay's
  // nights. An option counts as taken if there is at least one holder.
  const taken = offered.filter(({ roomId, stayId }) => {
    const stay = stays(store).get(stayId!)!;
    return holdersOf(house, { ...stay, roomId }, nightsHeld(house, stay)).length;
  });
  // The first value keeps the test from passing merely because the sample has no options.
  expect([offered.length > 0, taken]).toEqual([true, []]);
});

test('an option can be added, partly changed and deleted', async () => {
  const { call } = desk();
  const { store } = running.server;
  const room = rooms(store).find(({ TabletStatus }) => TabletStatus === 2)!;
  const customerGuestInstanceId = someStay().id;
  const offer = {
    customerGuestInstanceId,
    customerTabletId: room.id,
    openedDate: '2031-03-05T10:00:00-05:00',
    estimatedSize: '1200.5',
  };
  expect((await call('/deals/saveDeal/', { ...offer, customerTabletId: null })).error).toBe('Choose a room first');
  const { dealId } = (await call<Deal>('/deals/saveDeal/', offer)).data;
  // Sends neither room, day nor rate. The expectations below show that these keep their values
  // from the first save.
  await call('/deals/saveDeal/', { dealId, customerGuestInstanceId, dealIndex: 2, dealStatusId: 3 });
  const [stored] = (await call<Deal[]>('/deals/getDeals/', { customerGuestInstanceId })).data;
  expect(stored).toMatchObject({
    dealId,
    customerTabletId: room.id,
    openedDate: '2031-03-05',
    estimatedSize: 1200.5,
    dealStatusId: 3,
    dealIndex: 2,
  });
  // One entry for each of the two saves that succeeded.
  expect(historyOf(store, ['option', dealId!]).map(({ actionId }) => actionId)).toEqual([2, 1]);
  await call(recordAddresses.deleteOptions, { deals: [stored] });
  // Only one option was deleted, so the empty list also proves that the refused save without a
  // room left nothing behind.
  expect((await call<Deal[]>('/deals/getDeals/', { customerGuestInstanceId })).data).toEqual([]);
});

// At 03:59 UTC it is still the evening of the 5th at the property. Exactly 00:00 UTC is a day from
// the date picker and must not be shifted, or it would become the 5th too. A plain day stays as it
// is.
test.each([
  ['2031-03-06T03:59:00.123Z', '2031-03-05'],
  ['2031-03-06T00:00:00.000Z', '2031-03-06'],
  ['2031-03-06', '2031-03-06'],
])('an option that is opened at %s gets the day at the property, %s', async (openedDate, day) => {
  // No status is sent, so nothing is booked. These options remain on the stay, which is why the
  // test above, with its empty list at the end, has to run earlier.
  const { customerGuestInstanceId, customerTabletId } = { customerGuestInstanceId: someStay().id, customerTabletId: 5 };
  const offer = { customerGuestInstanceId, customerTabletId, openedDate };
  expect((await desk().call<Deal>('/deals/saveDeal/', offer)).data.openedDate).toBe(day);
});

test('booking a lead into a room that was sold in the meantime is refused', async () => {
  const { store } = running.server;
  const [free, sold] = rooms(store)
    .filter((room) => room.customerId === 1 && room.TabletStatus === 1 && room.LocationNumber !== noRoom)
    .map(({ id: roomId }) => roomId);
  const add = (roomId: number, statusFlag: number) => newStay('2041-01-01', '2041-01-09', { roomId, statusFlag });
  const [lead, unlucky] = [add(free!, StayStatus.lead), add(sold!, StayStatus.lead)];
  // Takes the same room for the same nights as the unlucky lead, which already had it as its own
  // room. Booking must therefore check the room even when the stay doesn't move.
  add(sold!, StayStatus.reserved);
  const book = (customerGuestInstanceId: number, customerTabletId: number) =>
    desk().call<Deal>('/deals/saveDeal/', { customerGuestInstanceId, customerTabletId, dealStatusId: 3 });
  expect((await book(unlucky, sold!)).error).toContain('is taken by');
  expect((await book(lead, free!)).error).toBeUndefined();
  // The refused booking must leave its stay a lead, while the other one becomes reserved.
  expect([lead, unlucky].map((id) => stays(store).get(id)!.statusFlag)).toEqual([StayStatus.reserved, StayStatus.lead]);
});

test('a booked lead gets the room, if it is free, and a confirmation number', async () => {
  const { store } = running.server;
  const clerk = desk();
  const { roomId } = someStay();
  // All these leads want the same nights, so as soon as one has reserved a room, it is taken for
  // the others.
  const newLead = (confirmationNumber = '') =>
    newStay('2040-01-01', '2040-01-09', { statusFlag: StayStatus.lead, roomId: null, confirmationNumber });
  const book = (customerGuestInstanceId: number, customerTabletId = roomId) =>
    clerk.call<Deal>('/deals/saveDeal/', { customerGuestInstanceId, customerTabletId, dealStatusId: 3 });
  const reserve = (id: number) =>
    clerk.call(`/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=${StayStatus.reserved}`, {});
  const numbered = { statusFlag: StayStatus.reserved, confirmationNumber: expect.stringMatching(/^C\d{6}$/) };
  const [first, second, third, fourth] = [newLead(), newLead(), newLead('OWN1'), newLead()];

  const { data: booking } = await book(first);
  expect(stays(store).get(first)).toMatchObject({ ...numbered, roomId });
  expect((await book(second)).error).toContain('is taken by');
  // The option is written before the room is checked, so this makes sure that a refusal takes the
  // new option back.
  expect((await clerk.call('/deals/getDeals/', { customerGuestInstanceId: second })).data).toEqual([]);

  // The room can be the lead's own. A user who was asked may book it although it is shared.
  const { id: sharing } = stays(store).update(newLead(), { roomId });
  expect((await book(sharing)).error).toContain('is taken by');
  // The same booking as the refused one, but with the user's confirmation, which makes `bookRoom`
  // skip the refusal for a taken room.
  await clerk.call('/deals/saveDeal/', {
    customerGuestInstanceId: sharing,
    customerTabletId: roomId,
    dealStatusId: 3,
    roomWasAsked: true,
  });
  expect(stays(store).get(sharing)).toMatchObject({ ...numbered, roomId });

  // Reserving by status instead of by option also gives a number, but no room. A number that the
  // stay already has, such as OWN1, is kept.
  await reserve(second);
  await reserve(third);
  expect(stays(store).get(second)).toMatchObject({ ...numbered, roomId: null });
  expect(stays(store).get(third)!.confirmationNumber).toBe('OWN1');

  // The user is told if the stay keeps another room or status than its option.
  const screen = await clerk.connect();
  // Reads the next details sent to the screen, so it has to be called once after each save that
  // should warn.
  const told = async () => (await screen.next<RecordDetails>('sendGuestDetails')).notifications![0]!.text;
  const otherRoom = rooms(store).find(
    (room) => room.id !== roomId && room.TabletStatus === 1 && room.LocationNumber !== noRoom,
  )!.id;
  // The stay is already reserved, so its room isn't changed. The option is saved all the same, and
  // the user gets a warning instead of an error.
  await book(first, otherRoom);
  expect(await told()).toContain('was not moved');
  // Takes the option out of the booked status. The stay still has that room and is reserved, which
  // is the case that `followOption` reports.
  await clerk.call('/deals/saveDeal/', { dealId: booking.dealId, dealStatusId: 5 });
  expect(await told()).toContain('is still reserved');
  expect(stays(store).get(first)).toMatchObject({ ...numbered, roomId });

  // An option without a room doesn't change the room of the stay.
  const { id: housed } = stays(store).update(newLead(), { roomId: otherRoom });
  // Here `bookRoom` sees no move, so the lead is reserved in the room it already has.
  await book(housed, rooms(store).find((room) => room.customerId === 1 && room.LocationNumber === noRoom)!.id);
  expect(stays(store).get(housed)).toMatchObject({ ...numbered, roomId: otherRoom });

  // If the stay is locked, or the user may not edit it, only the option is booked.
  const { user } = desk();
  const { config } = customers(store).get(1)!;
  // Each round blocks editing in just one way: first the stay is locked while the user has the
  // right, then it is unlocked and the right is missing. Either must be enough to leave the lead
  // alone.
  for (const [locked, updateRecord] of [
    ['1', 1],
    ['0', 0],
  ] as const) {
    // Spreads the settings read before the loop, so the other settings survive and the second
    // round lifts the lock of the first.
    customers(store).update(1, { config: { ...config, SETTINGS_DISABLEGUESTUPDATE: locked } });
    users(store).update(user.id, { security: { ...user.security, updateRecord } });
    expect((await book(fourth, otherRoom)).status).toBe(200);
    expect(await told()).toContain('is not reserved yet');
    expect(stays(store).get(fourth)).toMatchObject({ statusFlag: StayStatus.lead, roomId: null });
  }
});
