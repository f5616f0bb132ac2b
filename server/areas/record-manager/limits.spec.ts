/*
 * Tests which records a user may read and change. Most tests compare a stay of the user's own
 * company with a foreign one: the same requests must fail for one and work for the other, so that
 * a refusal can't come from a malformed request. Others look at events, groups, history, saved
 * filters and the settings that lock records. The tests often write to the store directly, to give
 * rights or to build a situation, and then act through requests and connections as a user would.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import type { RecordDetails, UpdatedRecord } from '../../../src/app/records/open-record.model.ts';
import { recordAddresses as at } from '../../../src/app/records/record-addresses.model.ts';
import type { ContactRecord, StayRecord } from '../../../src/app/records/record.model.ts';
import { customers, users, type User } from '../../platform/accounts.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';
import { guestWrites } from '../guest-chat/guest-chat.service.ts';
import { itemOf, shares, type StoredShare } from '../invoices/invoices.service.ts';
import { journeyEntries } from '../journey/journey.service.ts';
import { recordViews } from '../record-views/record-view.service.ts';
import { options } from '../records/options.service.ts';
import { contactOf, contacts, stays, type Stay } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { tasks } from '../tasks/tasks.service.ts';

let running: TestServer;
// A new server for each test, because the tests change rights, views, settings and sample stays
// and don't restore them.
beforeEach(async () => (running = await startTestServer()));
afterEach(() => running.close());

/**
 * A function, because `running` has no value yet when the file loads and is replaced before each
 * test.
 */
const store = () => running.server.store;
const newStay = { firstName: 'Ann', SessionStartDate: '2031-03-05', SessionEndDate: '2031-03-08' };

/** A sample user with additional rights. So a refusal is about the record, not about a missing right. */
function withRights(username: string, ...more: (keyof User['security'])[]) {
  // The name must belong to a sample user, otherwise this fails at once.
  const user = users(store()).by('username', username)[0]!;
  // The rights the user already has are copied first, because the new object is to add to them and
  // not to take their place.
  users(store()).update(user.id, {
    security: { ...user.security, ...Object.fromEntries(more.map((right) => [right, 1])) },
  });
  return running.as(username);
}

const recordRights = ['updateRecord', 'recordJourney', 'recordChat', 'recordDeals', 'recordTasks'] as const;
/**
 * The company comes from the contact of the stay, not from the stay itself. So moving a contact to
 * another company moves its stays too.
 */
const isOwn = (stay: Stay) => contactOf(store(), stay).companyId === 1;
/**
 * The first fitting stay of record type 1, so that a link to a group doesn't influence the result.
 * The same condition gives the same stay again until a test changes it.
 */
const single = (wanted: (stay: Stay) => boolean) =>
  stays(store()).find((stay) => stay.customerId === 1 && stay.guestinstancetypeId === 1 && wanted(stay))!;

/** All requests that read or change a stay or something that belongs to it. */
function requestsAbout({ id }: Stay, other: number): [path: string, body: object][] {
  // Attaches an existing journey entry to the stay through its subject. This changes the store:
  // the next call for another stay takes the same entry away from this one, so use one list of
  // requests before building the next.
  const entry = (type: 'log' | 'order') =>
    journeyEntries(store()).update(journeyEntries(store()).by('type', type)[0]!.id, { subject: `stay ${id}` }).id;
  const dealId = options(store()).update(1, { stayId: id }).id;
  // The order matters when the requests succeed one after another. The record type has to change
  // before a sub tenant is added, because a linked stay refuses a new type. The option is deleted
  // after it was saved, and the merge comes last.
  return [
    ['/checkGuestCustomer', { type: 'guest', guestId: id, guestMasterId: id }],
    ['/guest/updateGuestDetails', { datatype: 1, guestId: id, checkouttime: '09:00' }],
    ['/guest/updateGuestDetails', { datatype: 2, guestOrders: [{ orderId: entry('order') }] }],
    [`/guest/updateGuestStatusFlag?customerGuestInstanceId=${id}&statusFlagId=5`, {}],
    [at.recordType, { customerGuestInstanceId: id, guestinstancetypeId: 2 }],
    [at.staySetting, { cgiId: id, modifiedField: 'manualSend', manualSendOnly: 1 }],
    [at.relatedStays, { guestId: id }],
    ['/guest/getGuests', { masterguestinstanceId: [id] }],
    ['/tagging/addBulkTagsForGuests', { guests: [{ customerguestinstanceId: id }], labels: [] }],
    ['/guest/addNewGuest', { ...newStay, masterguestinstanceId: id }],
    ['/guestLog/addguestLog', { guestId: id, subject: 'Keys' }],
    ['/guestLog/editguestLog', { guestLogId: entry('log'), subject: 'Keys' }],
    ['/requestComment', { orderId: entry('order'), comment: 'Done' }],
    ['/deals/getDeals', { customerGuestInstanceId: id }],
    ['/deals/saveDeal', { dealId, notes: 'Cheaper' }],
    [at.deleteOptions, { deals: [{ dealId }] }],
    [at.backgroundChecks, { customerguestinstanceId: id }],
    [at.newBackgroundCheck, { customerguestinstanceId: id, firstName: 'A', lastName: 'B', email: 'a@example.com' }],
    ['/transactionType/getTransactionInfo', { customerguestinstanceId: id }],
    ['/guest/setMasterGuest', { masterGuestInstanceId: id, customerGuestInstanceIds: [other] }],
    ['/management/mergeGuestRecords', { masterGuestId: other, guestList: [id] }],
  ];
}

describe('a user who is limited to a company', () => {
  const travel = () => withRights('travel@northwind.test', 'contactManager', ...recordRights);
  // Asks for the list with the given filters. Each call sets the same rights again, which changes
  // nothing.
  const listed = async (request: object = {}) =>
    (await travel().call<{ guestInfo: StayRecord[]; totalCount: number }>('/guest/getGuests', request)).data;

  test('sees only the stays and contacts of that company in lists, counts and searches', async () => {
    const { call } = travel();
    const own = stays(store()).filter(isOwn);
    // Asks for the records of other companies as well. The limit of the user must win over this
    // wish.
    const { guestInfo, totalCount } = await listed({ onlycompanyrecords: 0 });
    // Comparing with a set of one company also fails for an empty list, so the user must see at
    // least one stay.
    expect(new Set(guestInfo.map(({ companyId }) => companyId))).toEqual(new Set([1]));
    // Not an exact count, since the list may leave out stays that the store holds for this
    // company.
    expect(totalCount).toBeLessThanOrEqual(own.length);
    expect((await listed({ alertCount: true })).totalCount).toBe(totalCount);
    // A filter for a foreign company finds nothing. It must not fall back to the user's own stays.
    expect((await listed({ companyId: 2 })).totalCount).toBe(0);

    const found = (await call<{ value: number }[]>('/guest/search/1/hr?anytime=true')).data;
    expect(new Set(found.map(({ value }) => isOwn(stays(store()).get(value)!)))).toEqual(new Set([true]));
    for (const people of [
      await call<ContactRecord[]>('/contacts/getContacts', {}),
      await call<ContactRecord[]>('/fieldsvisibility/getGuestForContactField'),
    ])
      expect(new Set(people.data.map(({ companyId }) => companyId))).toEqual(new Set([1]));

    // The stay has to occupy its room on its days, because the availability check below expects
    // the room to be taken.
    const foreign = single((stay) => !isOwn(stay) && stay.statusFlag === 3);
    // Looks the stay up by its id instead of by text, which must not get round the limit either.
    expect((await call(`/guest/search/1/-?guestId=${foreign.id}`)).data).toEqual([]);
    const ofRoom = await call<{ guestInfo: StayRecord[] }>(at.staysOfRoom, { customertabletId: foreign.roomId });
    // The room may also have stays of the own company, so only the foreign ones have to be
    // missing.
    expect(ofRoom.data.guestInfo.filter(({ companyId }) => companyId !== 1)).toEqual([]);
    const wanted = {
      customerTabletid: foreign.roomId,
      SessionStartDate: foreign.arrival,
      SessionEndDate: foreign.departure,
    };
    // The user learns that the room is taken, as the question needs it, but the whole message is
    // compared, so it can't contain the name or the days of the foreign guest.
    expect((await call(at.checkAvailability, wanted)).data).toEqual({
      status: 1,
      message: `Room ${rooms(store()).get(foreign.roomId!)!.LocationNumber} is taken. Do you want to continue?`,
    });
  });

  test('stays limited without any view, and sees all stays only with a view that shows other companies', async () => {
    const { id, userIds } = recordViews(store()).by('recordViewName', 'Our People')[0]!;
    const { totalCount } = await listed();
    // Takes the view away from its users. Without a view the user must see as much as before, not
    // everything.
    recordViews(store()).update(id, { userIds: [] });
    expect((await listed()).totalCount).toBe(totalCount);
    // Gives the view back to the same users, now without its own limit to the company.
    recordViews(store()).update(id, { userIds, onlycompanyrecords: false });
    expect((await listed()).totalCount).toBeGreaterThan(300);
  });

  test('can open and change the stays of that company only', async () => {
    const { call } = travel();
    const own = single(isOwn);
    // Compares the objects themselves, so the second stay is a different one than the first.
    const other = single((stay) => isOwn(stay) && stay !== own);
    for (const [path, body] of requestsAbout(
      single((stay) => !isOwn(stay)),
      other.id,
    ))
      expect((await call(path, body)).status, path).toBe(404);
    // The same requests about an own stay must work. This proves that the refusals above came from
    // the stay and not from a wrong body or a missing right.
    for (const [path, body] of requestsAbout(own, other.id))
      expect((await call(path, body)).error, path).toBeUndefined();
  });

  test("creates contacts only for that company and can't move them to another", async () => {
    const { call } = travel();
    // Names no company, so the server has to fill in the one of the user.
    await call('/guest/addNewGuest', { ...newStay, confirmationNumber: 'NW1' });
    const [stay] = stays(store()).by('confirmationNumber', 'NW1');
    expect(isOwn(stay!)).toBe(true);
    const foreign = contacts(store()).find(({ companyId }) => companyId === 2)!;
    // Four ways out of the company: naming another one, using a contact of another one, removing
    // the company from an own contact, and claiming a foreign contact for the own company.
    for (const [path, body] of [
      ['/guest/addNewGuest', { ...newStay, companyId: 2 }],
      ['/guest/addNewGuest', { ...newStay, guestMasterId: foreign.id }],
      ['/guest/updateGuestDetails', { datatype: 1, guestId: stay!.id, companyId: null }],
      ['/guest/updateGuestDetails', { datatype: 1, guestMasterId: foreign.id, companyId: 1 }],
    ] as const)
      expect((await call(path, body)).error, JSON.stringify(body)).toBeDefined();
  });

  test("can save a stay that refers to people of other companies, but can't choose such people", async () => {
    const { call } = withRights('travel@northwind.test', 'invoices', ...recordRights);
    const manager = running.as('manager@demo.test');
    // A charge without a stay looks for the id 0 and gives undefined, which the search below skips
    // before it asks for the company.
    const stayOf = (share: StoredShare) => stays(store()).get(itemOf(store(), share).stayId ?? 0);
    // The share must not be invoiced yet, since one of the requests changes who pays it.
    const share = shares(store()).find((share) => !share.invoiceId && Boolean(stayOf(share)) && isOwn(stayOf(share)!))!;
    const [{ id: chargeId }, { id: customerguestinstanceId }] = [share, stayOf(share)!];
    const { id: dealId } = options(store()).update(1, { stayId: customerguestinstanceId });
    const foreign = (company: number) => single((stay) => contactOf(store(), stay).companyId === company);
    // `known` is the person that a manager puts into the record first. `other` never gets there.
    const [known, other] = [foreign(2), foreign(3)];

    const priced = { ratetypeId: 1, pricetypeId: 4, startdate: '2031-03-10', enddate: '2031-03-15', price: 50 };
    const rates = (more: object) => ({ customerguestinstanceId, rates: [{ ...priced, ...more }] });
    // The payee stands in the item and in its charge, so both name the same person. `more` comes
    // last and can replace any of the values.
    const item = (payeeId: number, more: object = {}) => ({
      ...priced,
      customerguestinstanceId,
      invoiceitemname: 'Desk',
      baseprice: 50,
      quantity: 1,
      payeeId,
      charges: [{ chargename: 'Desk', price: 50, payeeId }],
      ...more,
    });
    const later = { startDate: '2031-03-10T10:00:00Z', endDate: '2031-03-12T10:00:00Z' };
    // Each entry builds its body from a stay, so the same request can be sent once with the known
    // person and once with the other one.
    const requests: [path: string, naming: (stay: Stay) => object][] = [
      ['/deals/saveDeal', ({ contactId }) => ({ dealId, contactId })],
      ['/invoices/saveRates', (stay) => rates({ companyId: contactOf(store(), stay).companyId })],
      ['/invoices/saveRates', ({ id }) => rates({ assignedguestinstanceId: id })],
      ['/invoices/saveRates', ({ contactId }) => rates({ payorId: contactId })],
      [
        '/invoices/saveGuestDefaultPayee',
        ({ contactId: defaultpayeeId }) => ({ customerguestinstanceId, defaultpayeeId }),
      ],
      ['/invoices/updateChargePayees', ({ contactId }) => ({ charges: [{ chargeId }], userId: contactId })],
      ['/invoices/addInvoiceItem', ({ contactId }) => item(contactId)],
      ['/invoices/addInvoiceItem', ({ id }) => item(known.contactId, { assignedguestinstanceId: id })],
      ['/invoices/saveInvoiceItemSchedule', ({ contactId }) => item(contactId, later)],
    ];
    for (const [path, naming] of requests) {
      // The manager has to save first. After that the known person is part of the record, and the
      // limited user may send the same values again. The other person is new to the record, so the
      // last request gets 404.
      expect((await manager.call(path, naming(known))).error, path).toBeUndefined();
      expect((await call(path, naming(known))).error, path).toBeUndefined();
      expect((await call(path, naming(other))).status, path).toBe(404);
    }
  });

  test('sees and moves no stays of other companies through a group', async () => {
    const { call } = travel();
    const master = single(isOwn);
    const other = single((stay) => isOwn(stay) && stay !== master);
    // A foreign stay becomes the child of an own one. It is written to the store directly, since
    // this user could not build such a group by request.
    const child = single((stay) => !isOwn(stay));
    stays(store()).update(master.id, { guestinstancetypeId: 2 });
    stays(store()).update(child.id, { guestinstancetypeId: 3, masterId: master.id, chatAlert: 1 });
    // The child has an alert, but neither the count nor the alert of the master may give away that
    // it exists.
    expect((await listed({ confirmationNum: master.confirmationNumber })).guestInfo).toMatchObject([
      { childCount: 0, childalertstatus: 0 },
    ]);
    expect((await listed({ masterguestinstanceId: [master.id] })).guestInfo).toEqual([]);
    expect(
      (await call<StayRecord[]>(at.relatedStays, { guestId: master.id })).data.filter(
        ({ companyId }) => companyId !== 1,
      ),
    ).toEqual([]);
    // Both stays named here are the user's own, so the answer is 403 and not 404: the move would
    // take the foreign child along.
    expect(
      (await call('/management/mergeGuestRecords', { masterGuestId: other.id, guestList: [master.id] })).status,
    ).toBe(403);
    expect(
      (await call('/guest/setMasterGuest', { masterGuestInstanceId: other.id, customerGuestInstanceIds: [master.id] }))
        .status,
    ).toBe(403);
  });

  test('reads the history only of that company and of the options and tasks of its stays', async () => {
    const { call } = withRights('travel@northwind.test', 'manage', ...recordRights);
    const status = async (whose: object) => (await call('/transactionType/getTransactionInfo', whose)).status;
    for (const [stay, expected] of [
      [single(isOwn), 200],
      [single((record) => !isOwn(record)), 404],
    ] as const) {
      // It is the same option and the same task in both rounds. Only their stay changes, from an
      // own one to a foreign one, so the answer must follow the stay.
      expect(await status({ dealId: options(store()).update(1, { stayId: stay.id }).id })).toBe(expected);
      expect(await status({ maintenanceId: tasks(store()).update(1, { stayId: stay.id }).id })).toBe(expected);
    }
    expect([await status({ companyId: 1 }), await status({ companyId: 2 })]).toEqual([200, 404]);
  });

  test("can't change the automatic chat reply, and sees only the names of staff", async () => {
    const { call } = travel();
    // Moves a colleague to another company, so that the staff list has someone to leave out.
    users(store()).update(running.as('milo@demo.test').user.id, { companyId: 2 });
    expect((await call('/chat/updateAutoReply', { status: 1, message: 'Closed' })).status).toBe(403);
    // As one text, all field names and values can be searched together. An @ would show an email
    // address, wherever it stands.
    const staff = JSON.stringify((await call('/employee/getList')).data);
    // Proves that the list isn't empty, otherwise the next check would say nothing.
    expect(staff).toContain('Castellanos');
    expect(staff).not.toMatch(/@|mobile|tfa|Milo/);
  });

  test('gets events only about the stays of that company', async () => {
    const { next, send } = await travel().connect();
    const [foreign, own] = [single((stay) => !isOwn(stay)), single(isOwn)];
    // The foreign guest writes first. If that event reached the user, it would arrive before the
    // own one and the checks below would read it instead.
    for (const stay of [foreign, own]) guestWrites(running.server, stay, 'Hello');
    expect(await next<UpdatedRecord[]>('sendUpdatedGuestIds')).toContainEqual({ guestId: own.id, alertstatus: 1 });
    expect(await next<object[]>('message')).toContainEqual(
      expect.objectContaining({ customerguestinstanceId: own.id }),
    );
    expect(await next('gueststatus')).toMatchObject({ customerguestinstanceId: own.id });
    // Reading and writing get the same answer, which doesn't tell that the stay exists in another
    // company.
    const refused = { error: 'There is no such stay' };
    expect(await send('getGuestDetails', { guestId: foreign.id, datatype: 1 })).toEqual(refused);
    expect(await send('customermessage', { customerguestinstanceId: foreign.id, message: 'Hi' })).toEqual(refused);
  });

  test('is told when a guest leaves the company, and nothing about that guest later', async () => {
    const { next, send } = await travel().connect();
    const { id, contactId } = single(isOwn);
    const desk = running.as('admin@demo.test');
    await desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: id, companyId: 2 });
    // The user still gets this last event, although the stay already belongs to the other company.
    // Reading it is refused from then on.
    expect(await next<UpdatedRecord[]>('sendUpdatedGuestIds')).toContainEqual({ guestId: id, alertstatus: 0 });
    expect(await send('getGuestDetails', { guestId: id, datatype: 1 })).toEqual({ error: 'There is no such stay' });

    await desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: id, city_home: 'Porto' });
    // The contact has moved, so this finds a different stay than the one at the start of the test.
    const { id: own } = single(isOwn);
    // A change that the user must hear of. It comes after the foreign one, so once it has arrived,
    // the foreign event would have arrived too.
    await desk.call('/guest/updateGuestDetails', { datatype: 1, guestId: own, city_home: 'Porto' });
    const heard = await next<UpdatedRecord[]>('sendUpdatedGuestIds');
    expect(heard).toContainEqual({ guestId: own, alertstatus: 0 });
    // The home city belongs to the contact, so a leaked event could name the contact and not the
    // stay.
    expect(heard).not.toContainEqual({ guestMasterId: contactId, alertstatus: 0 });
  });
});

describe('a user who manages contacts', () => {
  const clerk = () => withRights('contacts@demo.test', ...recordRights);

  test("opens and saves a contact, but doesn't see its stays", async () => {
    const { call, connect } = clerk();
    const { next, send } = await connect();
    // The stay needs journey entries of its own, otherwise the check of the contact's journey
    // couldn't show that they are left out.
    const stay = single(({ id }) => journeyEntries(store()).by('subject', `stay ${id}`).length > 0);
    const { id } = contacts(store()).get(stay.contactId)!;
    expect((await call('/checkGuestCustomer', { type: 'contact', guestId: id, guestMasterId: id })).status).toBe(200);
    // The request itself is allowed and the list is just empty, so the contact can still be
    // opened.
    expect((await call(at.staysOfContact, { guestmasterId: id })).data).toEqual([]);
    await send('getGuestDetails', { guestMasterId: id, datatype: 2 });
    const { guestjourneytab } = await next<RecordDetails>('sendGuestDetails');
    // The journey holds exactly the entries of the contact, without those of its stay.
    expect(guestjourneytab).toHaveLength(journeyEntries(store()).by('subject', `contact ${id}`).length);

    guestWrites(running.server, stay, 'Hello');
    // Without a stay id and an arrival, the request saves just the contact.
    await call('/guest/updateGuestDetails', {
      datatype: 1,
      guestId: null,
      guestMasterId: id,
      SessionStartDate: null,
      city_home: 'Porto',
    });
    // The guest wrote before the contact was saved, but the first event is the one about the
    // contact. It is compared as a whole, so it can't mention the stay.
    expect(await next('sendUpdatedGuestIds')).toEqual([{ guestMasterId: id, alertstatus: 0 }]);
    await call(`/guest/updateContactStatusFlag?gmId=${id}&successorId=4`, {});
    expect(contacts(store()).get(id)).toMatchObject({ city_home: 'Porto', statusId: 4 });
  });

  test('has no access to stays', async () => {
    const { call } = clerk();
    // The company plays no part for this user, so an own stay of the sample company is refused as
    // well.
    for (const [path, body] of requestsAbout(single(isOwn), single((stay) => !isOwn(stay)).id))
      expect([403, 404], path).toContain((await call(path, body)).status);
    expect((await call('/guest/search/1/hr')).status).toBe(403);
  });
});

test("users who don't see all stays don't get the saved stay filters of their colleagues", async () => {
  const { data: saved } = await running
    .as('frontdesk@demo.test')
    .call<object>('/guestFilter/saveGuestFilter', { FilterName: 'Families' });
  for (const username of ['contacts@demo.test', 'travel@northwind.test']) {
    const { call } = running.as(username);
    expect((await call(at.savedFilters, {})).data).toEqual([]);
    // Sends the real id of the saved filter. It must not be enough to know the id of a filter that
    // the list doesn't show.
    expect((await call('/guestFilter/updateGuestFilter', { ...saved, FilterName: 'Mine' })).status).toBe(404);
  }
  expect(
    (await running.as('contacts@demo.test').call('/guestFilter/saveGuestFilter', { FilterName: 'Mine' })).status,
  ).toBe(403);
});

test('settings that lock records or confirmation numbers refuse changes', async () => {
  const { call, user } = running.as('frontdesk@demo.test');
  // Writes the setting for customer 1, to which the stay and the user of this test belong.
  const lock = (setting: string) => customers(store()).update(1, { config: { [setting]: 1 } });
  const { id, confirmationNumber } = single(isOwn);
  const save = async (changes: object) =>
    (await call('/guest/updateGuestDetails', { datatype: 1, guestId: id, ...changes })).status;

  lock('SETTINGS_CONFIRMATIONNUMBERREADONLY');
  expect(await save({ confirmationNumber: 'X1' })).toBe(403);
  // The number is sent unchanged together with another field. Only a different number is refused,
  // so a form that sends all its fields can still be saved.
  expect(await save({ confirmationNumber, checkouttime: '10:00' })).toBe(200);

  lock('SETTINGS_DISABLEGUESTUPDATE');
  expect(await save({ checkouttime: '09:00' })).toBe(403);
  // The lock covers fields of the contact as well as those of the stay.
  expect(await save({ city_home: 'Porto' })).toBe(403);
  expect((await call('/guest/addNewGuest', newStay)).status).toBe(403);
  expect((await call('/guestMaster/addGuestMaster', newStay)).status).toBe(403);
  // A new stay below an existing one is still accepted while other new records are refused.
  expect((await call('/guest/addNewGuest', { ...newStay, masterguestinstanceId: id })).status).toBe(200);
  // The override belongs to the user. The save that was refused above now works, although the
  // setting is still on.
  users(store()).update(user.id, { configOverride: 1 });
  expect(await save({ checkouttime: '09:00' })).toBe(200);
});
