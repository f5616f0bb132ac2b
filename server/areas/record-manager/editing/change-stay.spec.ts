/*
 * Starts one test server and checks what follows when a stay changes: whether the price of another
 * room is reported as open, which stored values survive, and when tasks fall due. Changes arrive
 * through requests of two users or through direct calls with a system call, and the results are
 * read from the store and the journey. All tests share that store, so the leads get separate
 * months and the label test makes its own contact, label and task.
 */
import { afterAll, expect, test } from 'vitest';

import { LabelValueType } from '../../../../src/app/labels/label.model.ts';
import type { NewRecordReply } from '../../../../src/app/records/open-record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { labelAnchor } from '../../../../src/app/tasks/task.model.ts';
import { systemCall } from '../../../platform/house.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures } from '../../../test-fixtures.ts';
import { journeyOf } from '../../journey/journey.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { tasks } from '../../tasks/tasks.service.ts';
import { changeStay } from './change-stay.service.ts';
import { saveDetails } from './save.service.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [admin, desk] = [as('admin@demo.test'), as('new@demo.test')];

const { lead, reserved } = StayStatus;
const { model, newContact, newStay, byHand } = fixtures({ server, as });

/** Two rooms with a nightly price of 80 and 95. */
const [cheap, dear] = [80, 95].map((price) => {
  // The id is taken out so that the insert makes a new room. The other values come from the room
  // of the model stay, and only the number differs.
  const { id: _id, ...room } = rooms(store).get(model.roomId!)!;
  const { id } = rooms(store).insert({ ...room, LocationNumber: `P${price}` });
  const { id: _rate, ...rate } = rates(store).find(({ roomId }) => roomId !== null)!;
  const days = { startdate: '2051-01-01', enddate: '2051-12-31', companyId: null, discounttemplateId: null };
  // The rate is valid through all of 2051, so every month that `chargedLead` picks has a price for
  // both rooms.
  rates(store).insert({ ...rate, ...days, roomId: id, ratetypeId: 1, pricetypeId: 1, price });
  return id;
}) as [number, number];

let leads = 0;

/** A lead with a charge for three nights in the cheap room, in a month of its own. */
async function chargedLead(): Promise<number> {
  // The first lead stays from 2051-01-10 to 2051-01-13, the second one in February, and so on.
  // That gives room for twelve leads, and no two of them overlap in the cheap room.
  const month = `2051-${String(++leads).padStart(2, '0')}`;
  const [arrival, departure] = [`${month}-10`, `${month}-13`];
  const id = newStay(arrival, departure, { statusFlag: lead, roomId: cheap });
  // The 10th to the 13th are three nights, because the day of departure isn't counted. They are
  // charged at 80, the price of the cheap room.
  await byHand(id, 'Room', arrival, departure, 3, { baseprice: 80 });
  return id;
}

/**
 * Entries with a status are left out, so the result holds only the messages that are still open.
 */
const openEntries = (stayId: number) =>
  journeyOf(store, ['stay', stayId]).flatMap(({ status, message }) => (status ? [] : message));
/**
 * As a list with one element, this also fails if a second entry is open.
 */
const aboutPrice = [expect.stringMatching(/\(now room P95, .+ and its price isn/)];

const book = (customerGuestInstanceId: number, customerTabletId: number, who = desk) =>
  who.call('/deals/saveDeal/', { customerGuestInstanceId, customerTabletId, dealStatusId: 3 });

test.each<[way: string, change: (stayId: number) => unknown]>([
  ['books an option, and may not see the charges', (id) => book(id, dear)],
  ['books an option, and may see them', (id) => book(id, dear, admin)],
  [
    'is an automation rule',
    (id) => saveDetails(server, systemCall(store, 1), { guestId: id, customerTabletId: dear, datatype: 1 }),
  ],
])('if the one who gives a stay another room %s, staff read that its price is open', async (_way, change) => {
  // The charge is for the cheap room and stays as it is, so moving the stay to the dear one leaves
  // a price to settle.
  const id = await chargedLead();
  await change(id);
  expect(stays(store).get(id)!.roomId).toBe(dear);
  expect(openEntries(id)).toEqual(aboutPrice);
});

test('an option that moves a lead back into the room of its charges settles the open price', async () => {
  const id = await chargedLead();
  await desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: id, customerTabletId: dear });
  // Without this check, the empty list at the end would also pass if the first move had never
  // opened an entry.
  expect(openEntries(id)).toEqual(aboutPrice);
  await book(id, cheap);
  expect(stays(store).get(id)).toMatchObject({ statusFlag: reserved, roomId: cheap });
  expect(openEntries(id)).toEqual([]);
});

test('a change keeps an alert that was set after the stay had been read', () => {
  const before = stays(store).get(newStay('2052-01-01', '2052-01-03', { guestAlert: 0 }))!;
  // This goes straight to the store, so `before` still holds the alert 0. If `changeStay` wrote
  // the whole of `before` back, the alert would be lost.
  stays(store).update(before.id, { guestAlert: 1 });
  changeStay(server, systemCall(store, 1), before, { checkouttime: '12:30' });
  expect(stays(store).get(before.id)).toMatchObject({ guestAlert: 1, checkouttime: '12:30' });
});

test.each<[way: string, change: (contactId: number, stayId: number, label: object) => Promise<unknown>]>([
  [
    'a further stay of a known guest',
    async (guestMasterId, _stayId, label) => {
      const days = { SessionStartDate: '2052-01-01', SessionEndDate: '2052-01-03' };
      const { data } = await desk.call<NewRecordReply>('/guest/addNewGuest/', {
        ...days,
        guestMasterId,
        labels: [label],
      });
      // Makes sure that the new stay belongs to the known contact. Otherwise the label would have
      // changed on somebody else.
      expect(stays(store).get(data.result.customerGuestInstanceId!)!.contactId).toBe(guestMasterId);
    },
  ],
  [
    'the details of another stay',
    (_contactId, guestId, label) => desk.call('/guest/updateGuestDetails', { datatype: 1, guestId, labels: [label] }),
  ],
  [
    'a bulk change of another stay',
    (_contactId, stayId, label) => desk.call('/tagging/addBulkTagsForGuests', { guests: [stayId], labels: [label] }),
  ],
])("a person's new date in %s moves the tasks of all stays of that person", async (_way, change) => {
  const { id: _label, ...dated } = labels(store).by('tagName', 'Deposit Due')[0]!;
  const { id: tagId } = labels(store).insert({ ...dated, tagName: 'Passport Valid Until', isguestinstance: 0 });
  // The copied label must hold a date, because the due day below is counted from `valuedate`.
  expect(dated.tagValueTypeId).toBe(LabelValueType.date);
  const contactId = newContact({ labels: [{ tagId, valuedate: '2051-03-01' }] });
  // The task belongs to the first stay and the change is made through the other. The due day moves
  // only if the update reaches all stays of the contact.
  const [stay, other] = [1, 2].map(() => newStay('2052-01-01', '2052-01-03', { contactId }));

  const screen = await admin.connect();
  const issueDesc = `Ask for the new passport of contact ${contactId}`;
  await screen.send('newTask', {
    issueDesc,
    customerGuestInstanceId: stay,
    dynamicDue: true,
    duedatedynamicoffset: 1,
    dueAfterTypeId: 3,
    dueAfterDynamicId: labelAnchor + tagId,
  });
  // Reads the task again at each call. With an offset of one day, the label date 2051-03-01 gives
  // 2051-03-02, and 2051-03-05 gives 2051-03-06.
  const due = () => tasks(store).by('issueDesc', issueDesc)[0]!.due!.slice(0, 10);
  expect(due()).toBe('2051-03-02');
  await change(contactId, other!, { tagId, tagvalue: '2051-03-05' });
  expect(due()).toBe('2051-03-06');
});

test('a guest can move to a room with the same number in another building', async () => {
  const [here, there] = [cheap, dear].map((roomId) => {
    const { id: _id, ...room } = rooms(store).get(roomId)!;
    // Both copies have the number 101, so only the id tells them apart. A comparison by number
    // would find no change and leave the guest in the old room.
    return rooms(store).insert({ ...room, LocationNumber: '101' }).id;
  });
  const guestId = newStay('2051-12-10', '2051-12-13', { roomId: here! });
  await admin.call('/guest/updateGuestDetails', { datatype: 1, guestId, customerTabletId: there });
  expect(stays(store).get(guestId)!.roomId).toBe(there);
});
