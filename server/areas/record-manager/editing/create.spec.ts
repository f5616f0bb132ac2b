/*
 * Drives the endpoints for creating, grouping, labelling and searching stays against one server,
 * then reads the store to see what was kept. The tests share that server and its store, so a stay
 * made in one test is still there in the next. Tests that depend on a room being free or taken
 * therefore use a year of their own, from 2032 to 2035, because several of them pick the same
 * first active room. Most requests start from one valid form, in which a test replaces just the
 * fields it is about.
 */
import { afterAll, expect, test, vi } from 'vitest';

import { leaseFields } from '../../../../src/app/labels/label.model.ts';
import type { Availability, NewRecordReply, RecordDetails } from '../../../../src/app/records/open-record.model.ts';
import { startTestServer } from '../../../test-client.ts';
import { historyOf } from '../../history/history.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { contacts, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';

/**
 * Started once, before the tests are registered, and closed after the last one. Whatever a test
 * changes in rooms, labels or contacts stays changed for the tests below it.
 */
const running = await startTestServer();
afterAll(running.close);

const desk = () => running.as('frontdesk@demo.test');
/**
 * Reads the store anew on each call, so an expectation after a request sees the current record.
 * The exclamation mark only quiets the type checker: for a stay that is gone the result is
 * undefined, which the group test relies on.
 */
const stay = (id: number) => stays(running.server.store).get(id)!;
/**
 * A request that the server accepts as it stands. The refusal cases below each spoil one part of
 * it, so the error can be traced to that part.
 */
const form = {
  firstName: 'Ann',
  lastName: 'Bell',
  SessionStartDate: '2031-03-05',
  SessionEndDate: '2031-03-08',
  statusflag: 2,
};

/**
 * Later keys win in the spread, so a test can also blank out a field of the form by passing null
 * or undefined for it.
 */
async function create(more: object = {}): Promise<number> {
  const { data } = await desk().call<NewRecordReply>('/guest/addNewGuest/', { ...form, ...more });
  return data.result.customerGuestInstanceId!;
}

test('a new stay gets a contact, labels and a history, and a copied stay keeps the contact', async () => {
  const { store } = running.server;
  const label = (name: string) => labels(store).by('tagName', name)[0]!.id;
  // Both labels are sent in one list, but they belong to different records: Parking is expected on
  // the stay and VIP on the contact.
  const id = await create({
    email: 'ann@example.com',
    labels: [
      { tagId: label('Parking'), tagvalue: true },
      { tagId: label('VIP'), tagvalue: true },
    ],
  });
  const contact = contacts(store).get(stay(id).contactId)!;
  // An array in toMatchObject must have the same length, so this also proves that the VIP label
  // was not stored on the stay as well.
  expect(stay(id)).toMatchObject({
    arrival: '2031-03-05',
    statusFlag: 2,
    guestinstancetypeId: 1,
    labels: [{ tagId: label('Parking'), valuebool: 1 }],
  });
  expect(contact).toMatchObject({
    firstName: 'Ann',
    email: 'ann@example.com',
    labels: [{ tagId: label('VIP'), valuebool: 1 }],
  });
  expect(historyOf(store, ['stay', id])).toMatchObject([{ actionId: 1, user: 'Fiona Castellanos' }]);

  // With guestMasterId the stay joins an existing contact instead of getting a new one. The
  // request has no email, and the contact must keep the one it had while the phone number is added
  // to it.
  const copy = await create({
    guestMasterId: contact.id,
    MobilePhone: '+1 555 7',
    rateCode: 'CORP',
    loyaltyStatusDescription: 'Gold',
  });
  // The loyalty status arrives as its description, Gold, and is stored as the id 3.
  expect(stay(copy)).toMatchObject({ contactId: contact.id, rateCode: 'CORP', loyaltyStatusId: 3 });
  expect(contacts(store).get(contact.id)).toMatchObject({ email: 'ann@example.com', MobilePhone: '+1 555 7' });

  // Each case changes the valid form in one respect. The departure on 4 March, for example, lies
  // one day before the form's arrival on 5 March.
  const cases: [more: object, error: string][] = [
    [{ firstName: '', lastName: '' }, 'Enter a first or a last name'],
    [{ SessionStartDate: '' }, '"Arrival" is missing'],
    [{ statusflag: 77 }, '"Status" must be one of its choices'],
    [{ SessionEndDate: '2031-03-04' }, 'The departure is before the arrival'],
    [{ masterguestinstanceId: { id: 1 } }, '"masterguestinstanceId" must be a list'],
    [{ locationNumber: 'Z9' }, 'There is no room Z9'],
  ];
  // Counted around the refused requests, because a refusal that comes after the contact was
  // inserted would leave a contact without a stay.
  const before = contacts(store).size;
  for (const [more, error] of cases)
    expect(await desk().call('/guest/addNewGuest/', { ...form, ...more })).toEqual({ status: 400, error });
  expect(contacts(store).size).toBe(before);
});

test('a new stay can be created when untouched fields are null or missing', async () => {
  const names = [
    'activeStatus',
    'sendMessages',
    'statusflag',
    'companyId',
    'contactType',
    'email',
    'customerTabletid',
    'masterguestinstanceId',
    'confirmationNumber',
    'labels',
  ];
  // The same fields are sent once as null and once as undefined, which stands for a field that is
  // missing. Both must lead to the same defaults.
  for (const nothing of [null, undefined]) {
    const made = stay(await create(Object.fromEntries(names.map((name) => [name, nothing]))));
    // The status 2 is a default here, since the form's own value was overridden. The confirmation
    // number is derived from the id: stay 57 would get C100057.
    expect(made).toMatchObject({ statusFlag: 2, masterId: null, confirmationNumber: `C${100_000 + made.id}` });
    expect(contacts(running.server.store).get(made.contactId)).toMatchObject({
      activeStatus: 1,
      sendMessages: 1,
      companyId: null,
      contactTypes: [],
    });
  }
});

test('the new guest page creates a stay by an event', async () => {
  const { store } = running.server;
  const console = await desk().connect();
  // Takes an active room other than number 0. Room 0 is no use for these checks, because several
  // guests can have it for the same nights, as the test about taken rooms shows.
  const room = rooms(store).find(({ TabletStatus, LocationNumber }) => TabletStatus === 1 && LocationNumber !== '0')!;
  // The page also sends the arrival as a point in time. Where clocks are an hour or more ahead of
  // UTC, that is already 6 March, yet the stay must be stored with the plain day 2031-03-05.
  const page = {
    ...form,
    arrivalDate: '2031-03-05T23:00:00.000Z',
    confirmationNum: 'NG1',
    locationNumber: room.LocationNumber,
  };
  // An event that succeeds is answered with an empty object, and one that fails with an error in
  // it.
  expect(await console.send('addNewGuest', page)).toEqual({});
  expect(stays(store).by('confirmationNumber', 'NG1')).toMatchObject([{ arrival: '2031-03-05', roomId: room.id }]);

  // A second room with the same number makes the number ambiguous, so the page's room can't be
  // resolved. The undefined id lets the insert give the copy an id of its own.
  const { id: sameNumber } = rooms(store).insert({ ...room, id: undefined, labels: [] });
  const { error } = await console.send('addNewGuest', page);
  // Once the copy is inactive, the number points to a single active room again and the same
  // request goes through. It also keeps the copy out of the later searches for an active room.
  rooms(store).update(sameNumber, { TabletStatus: 0 });
  expect([error, await console.send('addNewGuest', page)]).toEqual([
    expect.stringContaining('More than one room has the number'),
    {},
  ]);
});

test('the user reads when a returning guest is entered as a new one, if they may see the contact', async () => {
  const { store, events } = running.server;
  const known = contacts(store).get(stay(1).contactId)!;
  // The name has an accent and the phone number a country code, so that the requests below can
  // spell both differently.
  contacts(store).update(known.id, {
    firstName: 'Zoë',
    lastName: 'Quill',
    companyId: 2,
    MobilePhone: '+1 212 555 9876',
  });
  const sameName = { firstName: 'zoe', lastName: 'Quill' };
  const told = vi.spyOn(events, 'toBrowser');
  // Returns the texts sent to browsers during one creation. The spy is cleared first, so texts of
  // earlier cases don't count, and an empty list means that nothing was sent. The creation itself
  // must succeed in each case, since the note is only information.
  const isTold = async (more: object, user = desk()) => {
    told.mockClear();
    const { status } = await user.call('/guest/addNewGuest/', { ...form, ...sameName, ...more });
    expect(status).toBe(200);
    return told.mock.calls.map(([, , , payload]) => (payload as RecordDetails).notifications![0]!.text);
  };
  const text = expect.stringContaining('Zoë Quill is already a contact, and got a second one.');
  // The same number as the contact's +1 212 555 9876, written without the country code and with
  // other punctuation.
  const phone = { MobilePhone: '(212) 555-9876' };
  // A match needs the same name plus the same phone number or email, regardless of case and
  // accents. The name alone, or the phone number with another first name, gives no note.
  expect(await isTold(phone)).toEqual([text]);
  expect(await isTold({ email: known.email!.toUpperCase() })).toEqual([text]);
  expect(await isTold({})).toEqual([]);
  expect(await isTold({ ...phone, firstName: 'Zack' })).toEqual([]);
  // No note either when the known contact is chosen on purpose, or when the user may not see that
  // contact, as its name would be disclosed.
  expect(await isTold({ ...phone, guestMasterId: known.id })).toEqual([]);
  expect(await isTold(phone, running.as('travel@northwind.test'))).toEqual([]);
  // The server outlives this test, so the real method is put back.
  told.mockRestore();
});

test('a room is taken only on the nights on which another guest stays there', async () => {
  const { store } = running.server;
  const room = rooms(store).find(({ TabletStatus, LocationNumber }) => TabletStatus === 1 && LocationNumber !== '0')!;
  const none = rooms(store).by('LocationNumber', '0')[0]!;
  // Arrival on 5 March and departure on 8 March take the nights of the 5th, 6th and 7th.
  const id = await create({ customerTabletid: room.id, SessionStartDate: '2032-03-05', SessionEndDate: '2032-03-08' });
  // Fills room 0 for the same days, so that the check of room 0 below has a stay it must ignore.
  await create({ customerTabletid: none.id, SessionStartDate: '2032-03-05', SessionEndDate: '2032-03-08' });
  const check = async (SessionStartDate: string, SessionEndDate: string, more: object = {}) => {
    const request = {
      SessionStartDate,
      SessionEndDate,
      customerTabletid: room.id,
      customerGuestInstanceId: null,
      ...more,
    };
    return (await desk().call<Availability>('/guest/checkAvailability', request)).data;
  };
  // The request for 7 to 9 March shares the night of the 7th with the existing stay.
  expect(await check('2032-03-07', '2032-03-09')).toEqual({
    status: 1,
    message: `Room ${room.LocationNumber} is taken by Ann Bell, 03/05/2032 - 03/08/2032. Do you want to continue?`,
  });
  // Arriving on the day the other guest leaves, or leaving on the day they arrive, shares no night
  // and is no conflict.
  expect((await check('2032-03-08', '2032-03-09')).status).toBe(0);
  expect((await check('2032-03-01', '2032-03-05')).status).toBe(0);
  // A stay doesn't block itself when it is edited, and a master doesn't block the room for a stay
  // of its own group.
  expect((await check('2032-03-06', '2032-03-07', { customerGuestInstanceId: id })).status).toBe(0);
  expect((await check('2032-03-06', '2032-03-07', { customerTabletid: none.id })).status).toBe(0);
  expect((await check('2032-03-06', '2032-03-07', { masterguestinstanceId: id })).status).toBe(0);
  // After the change to status 5 the stay no longer holds its room, although its dates are
  // unchanged.
  await desk().call(`/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=5`, {});
  expect((await check('2032-03-06', '2032-03-07')).status).toBe(0);
});

test('every user is asked before a stay gets an inactive room or one whose contract has ended', async () => {
  const { store } = running.server;
  const inactive = rooms(store).find(({ TabletStatus }) => TabletStatus === 0)!;
  const closing = rooms(store).find(
    ({ TabletStatus, LocationNumber }) => TabletStatus === 1 && LocationNumber !== '0',
  )!;
  const tagId = labels(store).by('tagName', 'Contract Until')[0]!.id;
  // The date goes into the label before the label has any meaning for the availability, so the
  // first question about this room must still be answered without a warning.
  rooms(store).update(closing.id, { labels: [...closing.labels, { tagId, valuedate: '2034-03-07' }] });

  const colleagues = [desk(), running.as('manager@demo.test')];
  // Asks for all colleagues and returns their messages in the same order, so one comparison shows
  // that the answer doesn't depend on the user.
  const ask = ({ id }: { id: number }, SessionStartDate: string, SessionEndDate: string) => {
    const wanted = { SessionStartDate, SessionEndDate, customerTabletid: id };
    return Promise.all(
      colleagues.map(async ({ call }) => (await call<Availability>('/guest/checkAvailability', wanted)).data.message),
    );
  };
  const question = (number: string, why: string) =>
    colleagues.map(() => `Room ${number} is not available (${why}). Do you want to continue?`);
  expect(await ask(inactive, '2034-03-05', '2034-03-05')).toEqual(question(inactive.LocationNumber, 'inactive'));

  // What a user chooses for the dashboard changes no answer.
  const configuration = [{ propertyName: 'availabilityEnd', options: [{ listValue: tagId }] }];
  await desk().call('/dashboard/saveDashboardConfiguration', { configuration });
  expect(await ask(closing, '2034-03-05', '2034-03-08')).toEqual(['', '']);
  // Linking the label to the field for the end of a lease is what makes its date count.
  labels(store).update(tagId, { refsystemfieldId: leaseFields.end });
  expect(await ask(closing, '2034-03-05', '2034-03-08')).toEqual(
    question(closing.LocationNumber, 'Contract Until: 03/07/2034'),
  );
  // The contract's last day, 7 March, is still allowed as the departure. Only the departure on the
  // 8th goes beyond it.
  expect(await ask(closing, '2034-03-05', '2034-03-07')).toEqual(['', '']);
});

test('saving a late departure warns about a guest who arrives in the room on the same day', async () => {
  const room = rooms(running.server.store).find(
    ({ TabletStatus, LocationNumber }) => TabletStatus === 1 && LocationNumber !== '0',
  )!;
  const days = (SessionStartDate: string, SessionEndDate: string) => ({ SessionStartDate, SessionEndDate });
  const first = await create({ ...days('2035-03-05', '2035-03-08'), customerTabletid: room.id });
  await create({ ...days('2035-03-08', '2035-03-09'), customerTabletid: room.id, firstName: 'Bea' });
  // Sends nothing but the checkout time, so the dates and the room of the first stay remain. The
  // warning is part of the result text and doesn't stop the saving.
  const save = async (checkouttime: string) =>
    (await desk().call<{ result: string }>('/guest/updateGuestDetails', { datatype: 1, guestId: first, checkouttime }))
      .data.result;
  // The first guest leaves and Bea arrives on 8 March. Leaving at 16:00 gets in her way, while
  // 10:00, tested at the end, does not.
  expect(await save('16:00')).toContain(`Bea Bell arrives in room ${room.LocationNumber}`);
  const sameDay = { ...days('2035-03-08', '2035-03-10'), customerTabletid: room.id };
  const third = await create({ ...days('2035-03-08', '2035-03-09'), locationNumber: '0' });
  expect((await desk().call<Availability>('/guest/checkAvailability', sameDay)).data.status).toBe(1);
  expect(third).toBeGreaterThan(0);
  expect(await save('10:00')).not.toContain('arrives');
});

test('when two users book a free room at the same moment, the second one is refused and can then book it anyway', async () => {
  const { id: customerTabletid, LocationNumber } = rooms(running.server.store).find(
    (room) => room.TabletStatus === 1 && room.LocationNumber !== '0',
  )!;
  const days = { SessionStartDate: '2033-03-05', SessionEndDate: '2033-03-08' };
  // Starts in room 0, so that the third user can later try to move an existing stay into the
  // contested room.
  const waiting = await create({ ...days, locationNumber: '0' });
  const [first, second, third] = ['frontdesk@demo.test', 'manager@demo.test', 'admin@demo.test'].map(running.as);
  type Colleague = ReturnType<typeof desk>;
  const ask = async ({ call }: Colleague) =>
    (await call<Availability>('/guest/checkAvailability', { ...days, customerTabletid })).data.status;
  const book = ({ call }: Colleague) => call('/guest/addNewGuest/', { ...form, ...days, customerTabletid });
  const move = ({ call }: Colleague) =>
    call('/guest/updateGuestDetails', { datatype: 1, guestId: waiting, customerTabletid });

  // All three users learn that the room is free before any of them books. The refusals below
  // depend on this order.
  expect([await ask(first!), await ask(second!), await ask(third!)]).toEqual([0, 0, 0]);
  expect((await book(first!)).status).toBe(200);
  const refused = {
    status: 409,
    error: expect.stringContaining(`Room ${LocationNumber} is taken by Ann Bell, 03/05/2033`),
  };
  // Creating a stay and moving one are both refused, because the room was taken after these users
  // were told it was free.
  expect([await book(second!), await move(third!)]).toMatchObject([refused, refused]);
  // Asking again tells both users that the room is taken. Nothing else happens before their second
  // attempt, which then succeeds as a deliberate double booking.
  expect([await ask(second!), await ask(third!)]).toEqual([1, 1]);
  expect([(await book(second!)).status, (await move(third!)).status]).toEqual([200, 200]);
});

test('a group has only one level, and a master that loses its children becomes a single stay', async () => {
  const { call } = desk();
  const parent = await create({ confirmationNumber: 'HR1' });
  const child = await create({ masterguestinstanceId: String(parent) });
  // Taking the first child turns a single stay into a master, type 2, and the child gets type 3.
  expect([stay(parent).guestinstancetypeId, stay(child).guestinstancetypeId]).toEqual([2, 3]);
  expect((await call('/guest/addNewGuest/', { ...form, masterguestinstanceId: child })).status).toBe(400);

  const top = await create({ confirmationNumber: 'HR2' });
  // The selection contains the chosen master itself, which must be passed over and not linked to
  // itself.
  const link = { customerGuestInstanceIds: [parent, top], masterGuestInstanceId: top };
  expect((await call('/guest/setMasterGuest', link)).status).toBe(200);
  // Only the parent was selected, but its child moves along. Otherwise the child would be left
  // under a stay that is itself a child.
  expect([stay(top).masterId, stay(parent).masterId, stay(child).masterId]).toEqual([null, top, top]);
  const [moved] = historyOf(running.server.store, ['stay', child]);
  expect(moved!.details).toMatchObject([{ fieldname: 'Master', oldvalue: 'Ann Bell, HR1', newvalue: 'Ann Bell, HR2' }]);
  expect((await call('/guest/setMasterGuest', { customerGuestInstanceIds: [parent] })).error).toBe(
    'Choose the master first',
  );

  // Merging both children away leaves the master with none, so its type falls back from 2 to 1.
  await call('/management/mergeGuestRecords/', { masterGuestId: top, guestList: [parent, child] });
  expect(stay(top)).toMatchObject({ masterId: null, guestinstancetypeId: 1 });
  expect(stay(parent)).toBeUndefined();
});

test('a label put on several stays replaces their value of this label', async () => {
  const { store } = running.server;
  const late = labels(store).by('tagName', 'Late Arrival')[0]!;
  // One stay without the label and one that already has it. Both must end up with a single value,
  // not a second one beside the old.
  const ids = [await create(), await create({ labels: [{ tagId: late.id, tagvalue: true }] })];
  const guests = ids.map((customerguestinstanceId) => ({ customerguestinstanceId }));
  await desk().call('/tagging/addBulkTagsForGuests', { labels: [{ tagId: late.id, tagvalue: null }], guests });
  for (const id of ids) expect(stay(id).labels).toEqual([{ tagId: late.id, valuebool: 1 }]);
});

test('the stay search finds stays by name and confirmation number, and looks up a stay by its id', async () => {
  const { call, user } = desk();
  // The name searched for contains a slash, which would split the path of the address if it were
  // not encoded.
  const search = async (text: string, query = '') =>
    (
      await call<{ label: string; value: number }[]>(
        `/guest/search/${user.customerId}/${encodeURIComponent(text)}${query}`,
      )
    ).data;
  const id = await create({ firstName: 'Zoë', lastName: 'Quist/Berg', confirmationNumber: 'QX77' });
  // The words may come in any order, and case and accents don't matter: ZOE finds Zoë.
  expect(await search('quist/berg ZOE')).toMatchObject([
    { value: id, label: 'Zoë Quist/Berg - 03/05/2031 to 03/08/2031' },
  ]);
  expect(await search('qx77', '?notChildren=true')).toHaveLength(1);
  // The text matches nothing useful here. The stay is found by the id in the query.
  expect(await search('-', `?anytime=true&guestId=${id}`)).toHaveLength(1);
  // With status 4 the stay drops out of the normal search, and only a search with anytime still
  // finds it.
  await call(`/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=4`, {});
  expect(await search('qx77')).toEqual([]);
  expect(await search('qx77', '?anytime=true')).toHaveLength(1);
});
