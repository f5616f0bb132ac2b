/*
 * Sets up two or more stays, merges them through the endpoint and checks in the store what the
 * remaining stay has taken over. In each request masterGuestId names the stay that remains, and
 * guestList those that are dissolved into it. Each test gets a fresh server, so it may empty whole
 * collections or rewrite stays freely. The last two tests skip the endpoint and call the functions
 * that move or release the records referring to another one. A spy on the store notes which
 * collections get opened, so that the check of references covers them without a list kept by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { recordAddresses } from '../../../../src/app/records/record-addresses.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { moveDependents, releaseDependents } from '../../../platform/dependents.ts';
import { Store, type Collection, type Stored } from '../../../platform/store.ts';
import { startTestServer, type TestServer } from '../../../test-client.ts';
import { fixtures } from '../../../test-fixtures.ts';
import { chatOf } from '../../guest-chat/guest-chat.service.ts';
import { historyOf } from '../../history/history.service.ts';
import { invoiceItems } from '../../invoices/invoices.service.ts';
import { recordTerms } from '../../invoices/pricing/terms.service.ts';
import { scheduleLinks } from '../../invoices/schedules/schedules.service.ts';
import { journeyEntries, journeyOf } from '../../journey/journey.service.ts';
import { tellStaff } from '../../journey/open-points.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { rates } from '../../rates/rates.service.ts';
import { ratesForStay } from '../../rates/stay-rates.service.ts';
import { recordViews } from '../../record-views/record-view.service.ts';
import { contactOf, contacts, ownStays, personName, type Stay, stays } from '../../records/records.service.ts';
import { tasks } from '../../tasks/tasks.service.ts';

/**
 * Placed on the prototype, so it also notes calls on the stores that the servers create later.
 */
const opened = vi.spyOn(Store.prototype, 'collection');
let running: TestServer;
beforeEach(async () => {
  // Must come before the start of the server. Clearing afterwards would lose the collections that
  // are opened while it starts, and the check of references would pass over them.
  opened.mockClear();
  running = await startTestServer();
});
afterEach(() => running.close());

test('a merge keeps the journey, the history, the background checks and the chat of both stays', async () => {
  const { store, outbox } = running.server;
  const desk = running.as('frontdesk@demo.test');
  // The oldest letter that can be answered into a guest chat. It is picked before the merge, so
  // that its answer can be sent after it.
  const letter = outbox.newestFirst().findLast(({ answer }) => answer?.kind === 'guest chat')!;
  const [merged, target] = stays(store).filter(({ chatAlert }) => chatAlert === 1);
  // Gives both stays a background check and a change of status, so that there is something of each
  // kind to bring together.
  for (const { id } of [merged!, target!]) {
    const applicant = { customerguestinstanceId: id, firstName: 'Ann', lastName: 'Bell', email: 'ann@example.com' };
    await desk.call(recordAddresses.newBackgroundCheck, applicant);
    await desk.call(`/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=1`, {});
  }
  // Only changes of status are counted in the history, because a merge can write an entry of its
  // own, as the test about the replaced payee shows.
  const counts = (id: number) => [
    journeyOf(store, ['stay', id]).length,
    historyOf(store, ['stay', id]).filter(({ details }) => details[0]?.fieldname === 'Status').length,
  ];
  // Taken before the merge, as the entries of the merged stay can't be counted under its id
  // afterwards.
  const [ofMerged, ofTarget] = [counts(merged!.id), counts(target!.id)];

  await desk.call('/management/mergeGuestRecords/', { masterGuestId: target!.id, guestList: [merged!.id] });
  // Nothing may be lost or doubled: with 3 journey entries on one stay and 4 on the other, the
  // remaining stay must have 7.
  expect(counts(target!.id)).toEqual([ofMerged[0]! + ofTarget[0]!, ofMerged[1]! + ofTarget[1]!]);
  // A user who still has the merged stay open is told where it went.
  const gone = await desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: merged!.id });
  expect(gone.error).toContain(`merged into the one of ${personName(contactOf(store, target!))}`);
  // A client that only knows the old id can look up the stay that took its place.
  expect((await desk.call(recordAddresses.mergedInto, { guestId: merged!.id })).data).toEqual({ guestId: target!.id });
  const ofStay = { customerguestinstanceId: target!.id };
  expect((await desk.call(recordAddresses.backgroundChecks, ofStay)).data).toHaveLength(2);
  const chat = chatOf(store, target!);
  const times = chat.map(({ createdDate }) => createdDate);
  expect(times).toHaveLength(6);
  // The messages of both chats must be interleaved by time. Appending one chat to the other would
  // leave the times out of order.
  expect(times).toEqual(times.toSorted());

  const { send } = await desk.connect();
  // Reading up to the newest message clears the alert that the stay had for its unread chat.
  await send('setlastreadguestcommunicationId', { ...ofStay, lastreadcommunicationId: chat.at(-1)!.communicationId });
  expect(stays(store).get(target!.id)!.chatAlert).toBe(0);
  // The letter was sent before the merge, yet its answer must arrive in the chat of the remaining
  // stay.
  outbox.answer(letter.id, 'Still there?');
  expect(chatOf(store, target!).at(-1)!.message).toBe('Still there?');
});

test('an open entry of a merged stay marks the remaining stay until somebody resolves it', async () => {
  const { server } = running;
  const { store } = server;
  // Neither stay has an alert at the start, so the one found after the merge can only come from
  // the entry added here.
  const [target, merged] = stays(store).filter(
    ({ customerId, guestinstancetypeId, guestAlert }) => customerId === 1 && guestinstancetypeId === 1 && !guestAlert,
  );
  const point = { about: 'schedule link 12', text: 'The rent has no price.' };
  tellStaff(server, 'stay', merged!.id, point);
  // Both stays get the same status, because a merge of stays in different phases can be refused,
  // as tested further down.
  for (const { id } of [target!, merged!]) stays(store).update(id, { statusFlag: StayStatus.checkedOut });

  const desk = running.as('frontdesk@demo.test');
  const request = { masterGuestId: target!.id, guestList: [merged!.id] };
  expect((await desk.call('/management/mergeGuestRecords/', request)).error).toBeUndefined();
  const open = () => journeyOf(store, ['stay', target!.id]).filter(({ status }) => !status);
  expect(open()).toMatchObject([{ message: point.text }]);
  // Moving the entry is not enough. The mark on the stay is a field of its own and must be set
  // along with it.
  expect(stays(store).get(target!.id)!.guestAlert).toBe(1);

  const guestOrders = [{ orderId: open()[0]!.id, orderStatus: 1 }];
  await desk.call('/guest/updateGuestDetails', { datatype: 2, guestId: target!.id, guestOrders });
  // The resolved entry was the only open one, so the mark goes as well.
  expect([open(), stays(store).get(target!.id)!.guestAlert]).toEqual([[], 0]);
});

test('a merged stay gets the charges and tasks of both stays, but only one payment term and each schedule once', async () => {
  const { store } = running.server;
  const [merged, target] = stays(store).filter(
    ({ id, guestinstancetypeId }) => guestinstancetypeId === 1 && invoiceItems(store).by('stayId', id).length > 0,
  );
  // Keeps one schedule link as a pattern, without its id, before the collection is emptied.
  const { id: _, ...link } = scheduleLinks(store).find(() => true)!;
  // Emptied so that the expectations can compare the whole collections with what this test
  // inserts. The list is copied first because records are removed during the loop.
  for (const collection of [recordTerms(store), scheduleLinks(store)])
    for (const { id } of collection.all().toArray()) collection.remove(id);
  const task = tasks(store).update(tasks(store).find(({ stayId }) => stayId !== null)!.id, { stayId: merged!.id });
  // A contact of neither stay, so that this payee can't be confused with one of the two guests.
  const payeeId = stays(store).find(
    ({ contactId }) => ![merged!.contactId, target!.contactId].includes(contactId),
  )!.contactId;
  // The merged stay has term 1 and a payee, the remaining one has term 2 and no payee. The two
  // rules differ: the remaining stay's own term wins, but its empty payee is filled from the
  // merged stay.
  for (const [{ id: stayId }, paymenttermId, payee] of [
    [merged!, 1, payeeId],
    [target!, 2, null],
  ] as const) {
    stays(store).update(stayId, { payeeId: payee, statusFlag: StayStatus.checkedOut });
    recordTerms(store).insert({ customerId: 1, stayId, contactId: null, payeeId: null, paymenttermId });
    // A charge schedule without a payee is charged to the guest.
    scheduleLinks(store).insert({ ...link, stayId, contactId: null, assignedguestinstanceId: payee && stayId });
  }
  const itemsOf = ({ id }: Stored) =>
    invoiceItems(store)
      .by('stayId', id)
      .map((item) => item.id);
  // The ids are compared as sets, since the order of the charges doesn't matter, only that none is
  // lost.
  const items = new Set([merged!, target!].flatMap(itemsOf));

  const request = { masterGuestId: target!.id, guestList: [merged!.id] };
  await running.as('frontdesk@demo.test').call('/management/mergeGuestRecords/', request);

  expect(new Set(itemsOf(target!))).toEqual(items);
  expect(tasks(store).get(task.id)!.stayId).toBe(target!.id);
  expect(recordTerms(store).all().toArray()).toMatchObject([{ stayId: target!.id, paymenttermId: 2 }]);
  expect(scheduleLinks(store).all().toArray()).toMatchObject([{ stayId: target!.id }]);
  expect(stays(store).get(target!.id)!.payeeId).toBe(payeeId);
  // The payee came from the other stay, so the history must tell about the change.
  expect(JSON.stringify(historyOf(store, ['stay', target!.id]))).toContain('Default Payee');
});

test('merging two bookings of the same guest warns about nights that are charged twice', async () => {
  const { store } = running.server;
  const { newStay } = fixtures(running);
  const [target, merged] = [newStay('2031-10-01', '2031-10-05'), newStay('2031-10-04', '2031-10-10')];
  // Serves as a pattern for a charge of type 1 with a price. The copies below replace its stay,
  // name and days.
  const nights = invoiceItems(store).find(({ pricetypeId, price }) => pricetypeId === 1 && price > 0)!;
  const charge = (stayId: number, invoiceitemname: string, startdate: string, enddate: string) =>
    invoiceItems(store).insert({
      ...nights,
      id: undefined,
      stayId,
      assignedguestinstanceId: null,
      invoiceitemname,
      startdate,
      enddate,
    });
  // Room and Also room overlap from 4 to 5 October, so the warning names the latter. Further
  // nights begins on the 8th, after the first booking has ended, and must not be named.
  charge(target, 'Room', '2031-10-01', '2031-10-05');
  charge(merged, 'Also room', '2031-10-04', '2031-10-08');
  charge(merged, 'Further nights', '2031-10-08', '2031-10-10');
  const admin = running.as('admin@demo.test');
  // Connected before the merge, so that the event with the warning can reach this user.
  const { next } = await admin.connect();
  const request = { masterGuestId: target, guestList: [merged] };
  expect((await admin.call('/management/mergeGuestRecords/', request)).error).toBeUndefined();
  const text =
    'The same days are charged twice now: Also room, 10/04/2031 to 10/08/2031. Delete or shorten the charges that are not owed.';
  expect(await next('sendGuestDetails')).toMatchObject({ guestId: target, notifications: [{ text }] });
  // The merge only warns. All three charges remain, and the user decides which are not owed.
  expect(invoiceItems(store).by('stayId', target)).toHaveLength(3);
});

test('a merge keeps schedules for different payees, and where prices overlap, the price of the remaining stay', async () => {
  const { store } = running.server;
  const [target, merged, colleague] = stays(store).by('guestinstancetypeId', 1);
  for (const { id } of rates(store).all().toArray()) rates(store).remove(id);
  // Leaves a single schedule link, which is then used for both stays with different payees: the
  // colleague for one, the guest for the other.
  for (const { id } of scheduleLinks(store).all().toArray().slice(1)) scheduleLinks(store).remove(id);
  const link = scheduleLinks(store).all().toArray()[0]!;
  scheduleLinks(store).update(link.id, { stayId: target!.id, assignedguestinstanceId: colleague!.id });
  scheduleLinks(store).insert({ ...link, id: undefined, stayId: merged!.id, assignedguestinstanceId: null });
  const rate = { customerId: 1, roomId: null, ratetypeId: 1, pricetypeId: 1 };
  const days = (startdate: string, enddate: string) => ({ startdate, enddate });
  // A price assigned to the merged stay itself is the guest's own price. It therefore competes
  // with the price of the remaining stay, which names no payee at all.
  const others = { ...rate, stayId: merged!.id, companyId: 1, price: 150, assignedguestinstanceId: merged!.id };
  // A price for another payee. It doesn't compete with the guest's prices, although its days lie
  // within theirs.
  const forColleague = { ...others, assignedguestinstanceId: colleague!.id, price: 80 };
  rates(store).insert({ ...forColleague, ...days('2027-01-12', '2027-01-14') });
  rates(store).insert({
    ...rate,
    stayId: target!.id,
    companyId: null,
    price: 100,
    ...days('2027-01-10', '2027-01-20'),
  });
  rates(store).insert({ ...others, ...days('2027-01-05', '2027-01-25') });

  const request = { masterGuestId: target!.id, guestList: [merged!.id] };
  await running.as('frontdesk@demo.test').call('/management/mergeGuestRecords/', request);
  const links = scheduleLinks(store).by('stayId', target!.id);
  expect(links.map(({ assignedguestinstanceId }) => assignedguestinstanceId)).toEqual([colleague!.id, null]);
  const held = rates(store).by('stayId', target!.id);
  // The guest's price of 100 for the 10th to the 20th stays whole. The merged price of 150 for the
  // 5th to the 25th is cut around it, leaving the 5th to the 9th and the 21st to the 25th. Both
  // ends of a period count, so no day has two prices for the same payee.
  expect(held.map(({ price, startdate, enddate }) => [price, startdate.slice(8), enddate.slice(8)])).toEqual([
    [80, '12', '14'],
    [100, '10', '20'],
    [150, '05', '09'],
    [150, '21', '25'],
  ]);
  // Asks for the price as a given payee would pay it. The colleague must get 80 and the guest 100,
  // although all these prices now belong to one stay.
  const paid = (whom?: number) => ratesForStay(store, stays(store).get(target!.id)!, 1, whom)[0]!.price;
  expect([paid(colleague!.id), paid()]).toEqual([80, 100]);
});

test('a merge keeps the second file as a journey note and names the replaced payee in the history', async () => {
  const { store } = running.server;
  const tagId = labels(store).by('tagName', 'Signed Lease')[0]!.id;
  const payees = contacts(store).by('customerId', 1).slice(-2);
  // The first file and payee go to the stay that remains, the second ones to the stay that is
  // merged.
  const [target, merged] = ['kept.pdf', 'other.pdf'].map((valuestring, index) =>
    stays(store).update(stays(store).by('guestinstancetypeId', 1)[index]!.id, {
      labels: [{ tagId, valuestring }],
      payeeId: payees[index]!.id,
    }),
  );
  const request = { masterGuestId: target!.id, guestList: [merged!.id] };
  await running.as('frontdesk@demo.test').call('/management/mergeGuestRecords/', request);

  // A stay holds one file for this label, so the remaining stay's file stays in place and the
  // other one moves to the journey.
  expect(stays(store).get(target!.id)!.labels).toEqual(target!.labels);
  // The first payee belongs to the remaining stay and is therefore the new value. The merged
  // stay's payee appears as the old value, so its name can still be found.
  const [newvalue, oldvalue] = payees.map(personName);
  expect(historyOf(store, ['stay', target!.id])[0]!.details).toContainEqual(
    expect.objectContaining({ fieldname: 'Default Payee', oldvalue, newvalue }),
  );
  const note = { type: 'log', subject: 'Signed Lease', documentFile: 'other.pdf' };
  expect(journeyOf(store, ['stay', target!.id])).toContainEqual(expect.objectContaining(note));
});

test('a merge that is refused halfway changes nothing', async () => {
  const { store } = running.server;
  const travel = running.as('travel@northwind.test');
  const own = ownStays
    .list({ store, user: travel.user })
    .filter(({ guestinstancetypeId }) => guestinstancetypeId === 1);
  // Needs journey entries on these stays, because the test has to show that entries already moved
  // are put back.
  const [target, first, second] = own.filter(({ id }) => journeyOf(store, ['stay', id]).length);
  const strangers = stays(store).find((stay) => !ownStays.find({ store, user: travel.user }, stay.id))!;
  // Gives the second stay a child that this user can't reach, which is the reason for the refusal
  // with status 403.
  stays(store).update(strangers.id, { masterId: second!.id });
  stays(store).update(target!.id, { statusFlag: StayStatus.checkedIn });
  const state = () => [target!, first!].map(({ id }) => [stays(store).get(id), journeyOf(store, ['stay', id])]);
  const before = state();

  // The order matters: the first stay can be merged, and only the second is refused. Without a
  // rollback the first one would already be gone.
  const request = { masterGuestId: target!.id, guestList: [first!.id, second!.id] };
  expect((await travel.call('/management/mergeGuestRecords/', request)).status).toBe(403);
  expect(state()).toEqual(before);
});

test("a present or future stay can't be merged into an ended one, nor a guest in the house into a future stay", async () => {
  const { store } = running.server;
  const { reserved, checkedIn, checkedOut, cancelled } = StayStatus;
  const [target, merged] = stays(store).filter(({ guestinstancetypeId }) => guestinstancetypeId === 1);
  // Resets both stays on each call to a period from 2020 to 2041, so that only the fields passed
  // in decide. The pair can be reused because a refused merge leaves both stays in place.
  const merge = async (into: Partial<Stay>, other: Partial<Stay>) => {
    const period = { arrival: '2020-01-01', departure: '2041-01-01' };
    stays(store).update(target!.id, { ...period, ...into });
    stays(store).update(merged!.id, { ...period, ...other });
    const request = { masterGuestId: target!.id, guestList: [merged!.id] };
    return (await running.as('frontdesk@demo.test').call('/management/mergeGuestRecords/', request)).status;
  };
  const past = { departure: '2020-01-05' };
  // Three ways in which a stay is over, each against two in which it goes on. A reservation whose
  // departure has passed counts as over, but a guest who is checked in counts as present even
  // after the planned departure. The second argument of expect names the failing pair.
  for (const over of [{ statusFlag: cancelled }, { statusFlag: checkedOut }, { statusFlag: reserved, ...past }])
    for (const goesOn of [{ statusFlag: reserved }, { statusFlag: checkedIn, ...past }])
      expect(await merge(over, goesOn), JSON.stringify([over, goesOn])).toBe(400);
  expect(await merge({ statusFlag: reserved }, { statusFlag: checkedIn })).toBe(400);
  // Has to come last, because this merge succeeds and the merged stay no longer exists afterwards.
  expect(await merge({ statusFlag: checkedIn, ...past }, { statusFlag: reserved })).toBe(200);
});

test.each([
  ['stay', 'stayId'],
  ['contact', 'contactId'],
  ['room', 'roomId'],
] as const)('every collection declares its references to a %s, so that a merge moves them', (anchor, field) => {
  const { store } = running.server;
  // The names of the collections opened since the server began to start. A new collection is
  // covered as soon as it is opened.
  const names = new Set(opened.mock.calls.map(([name]) => name));
  // Finds references of two kinds: an id in the given field, or a subject written as text, such as
  // "stay 12". An empty field is no reference.
  const pointers = () =>
    [...names].flatMap((name) =>
      (store.collection(name) as Collection<Stored & Record<string, unknown>>)
        .filter((record) => Boolean(record[field]) || String(record['subject']).match(`^${anchor} \\d+$`) !== null)
        .map((record) => ({ name, id: Number(record[field] ?? String(record['subject']).split(' ')[1]) })),
    );
  // All references are moved to this one id, so any that still has another id was left behind.
  const target = 1_000_000;
  const before = pointers();
  // Without references at the start, the check at the end would pass without having tested
  // anything.
  expect(before).not.toEqual([]);
  store.transaction(() => {
    for (const id of new Set(before.map((pointer) => pointer.id))) moveDependents(store, anchor, id, target);
  });
  // Compares names of collections, so a failure tells which one hasn't declared its reference.
  expect(new Set(pointers().flatMap(({ name, id }) => (id === target ? [] : name)))).toEqual(new Set());
});

test('deleting a record removes or unlinks what refers to it, or is refused', () => {
  const { store } = running.server;
  const billed = invoiceItems(store).find(({ stayId }) => stayId !== null)!;
  expect(() => releaseDependents(store, 'stay', billed.stayId!)).toThrow('This stay has charges');
  // A copy under a new id has no charges, as those refer to the original, so its release is not
  // refused.
  const stay = stays(store).insert({ ...stays(store).get(billed.stayId!)!, id: undefined });
  const task = tasks(store).update(1, { stayId: stay.id });
  journeyEntries(store).update(1, { subject: `stay ${stay.id}` });
  expect(() => releaseDependents(store, 'contact', stay.contactId)).toThrow('This contact has stays');

  expect(journeyOf(store, ['stay', stay.id])).not.toEqual([]);
  // Releases only what refers to the stay: its journey entries are removed, and the task remains
  // without a stay. The stay itself is still in the store and is read again below.
  releaseDependents(store, 'stay', stay.id);
  expect(journeyOf(store, ['stay', stay.id])).toEqual([]);
  expect(tasks(store).get(task.id)!.stayId).toBeNull();

  const [adults, lease] = ['Number of Adults', 'Signed Lease'].map((name) => labels(store).by('tagName', name)[0]!.id);
  const leads = () => recordViews(store).by('recordViewName', 'Leads')[0]!.tagId;
  // The list as it was before the release, for the comparison at the end.
  const excluded = leads();
  // Releasing a label value takes it off the stays, while releasing a label takes the label out of
  // the views that list it.
  releaseDependents(store, 'label value', adults!);
  releaseDependents(store, 'label', lease!);
  expect(stays(store).get(stay.id)!.labels).toEqual(stay.labels.filter(({ tagId }) => tagId !== adults));
  // Adding the released label at the end must give the old list again, so it was the last one in
  // it and no other label was dropped.
  expect([...leads(), lease]).toEqual(excluded);
});
