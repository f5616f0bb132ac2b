/*
 * Tests pivot reports through a real server: who gets data, whether the figures add up, and how
 * definitions are stored, shared and deleted. Requests go through signed-in clients, apart from
 * the pivot data, which is fetched with its own credential. Expected values come from the store
 * that the server itself uses. All tests share this store, so changes made by one are visible to
 * those after it.
 */
import { afterAll, expect, test } from 'vitest';

import type { TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { PostItem } from '../../../../src/app/posts/post.model.ts';
import type { PivotData } from '../../../../src/app/reports/pivot.model.ts';
import type { ReportCatalogueEntry, UserReport } from '../../../../src/app/reports/report.model.ts';
import { sum } from '../../../../src/app/shared/money/money.model.ts';
import { customers, sessions } from '../../../platform/accounts.ts';
import { reportCredential } from '../../../platform/credentials.ts';
import { startTestServer } from '../../../test-client.ts';
import { aboutRecord, render } from '../../guest-messages/render.service.ts';
import { invoices, shares } from '../../invoices/invoices.service.ts';
import { contacts, ownStays, personName, type Stay, stays } from '../../records/records.service.ts';
import { findBuilding, realRoom, rooms, roomTypes } from '../../rooms/rooms.service.ts';

const { server, address, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const [admin, manager, newUser] = [as('admin@demo.test'), as('manager@demo.test'), as('new@demo.test')];
type Client = typeof admin;

const callerOf = ({ user }: Client) => ({ user, customer: customers(store).get(user.customerId)! });
/**
 * The credential belongs to a session, so the client must have signed in. The user's latest
 * session is taken.
 */
const basic = ({ user }: Client) => `Basic ${reportCredential(sessions(store).by('userId', user.id).at(-1)!)}`;
/**
 * Uses `fetch` directly, since the tests need to choose the authorization header themselves. The
 * status is returned beside the data so that refusals can be checked too.
 */
async function dataOf(index: string, authorization: string) {
  const headers = { authorization, 'content-type': 'application/json' };
  const reply = await fetch(`${address}/reports/pivotData`, {
    method: 'POST',
    headers,
    body: JSON.stringify({ index }),
  });
  return { status: reply.status, ...((await reply.json()) as PivotData) };
}
/**
 * Undoes the coding of the pivot data: each code is a position in the list of members. Members
 * "101" and "102" with the codes 0, 1, 0 give "101", "102", "101". Values keep the order of the
 * records, so two fields can be compared by position.
 */
function valuesOf({ fields }: PivotData, name: string) {
  const { codes, members } = fields.find(({ uniqueName }) => uniqueName === name)!;
  return codes.map((code) => members[code]);
}

/**
 * Contains a header and an option besides the index, to show that neither is stored with a
 * definition.
 */
const dataSource = { index: 'stays_1', requestHeaders: { Authorization: 'Basic secret' }, withCredentials: true };
const sharedWith = (...clients: Client[]) => ({
  sharedusers: clients.map(({ user }) => user.id),
  customerwithuser: clients.map(({ user }) => ({ puserId: user.id })),
  sharestatusId: 2,
});
/**
 * The report always belongs to the admin. `more` comes last, so a test can replace each default,
 * and another path creates a copy instead.
 */
const create = async (more: object, path = '/reports/saveUserReport') =>
  (
    await admin.call<UserReport>(path, {
      title: 'Mine',
      dataobjectId1: 'Stays',
      reportJSON: { dataSource },
      customerwithuser: [],
      ...more,
    })
  ).data;
const run = (client: Client, { lnkreportuserId }: UserReport) =>
  client.call<UserReport>('/reports/getReportForUser', { lnkreportuserId });
const definitionOf = async (client: Client, report: UserReport): Promise<unknown> =>
  JSON.parse((await run(client, report)).data.reportJSON!);
/**
 * Passes the whole reply on, because some tests expect the save to be refused.
 */
const save = (client: Client, { reportId }: UserReport, more: object) =>
  client.call('/reports/saveFlexReportJson/', { reportId, reportJSON: { dataSource, ...more } });
const isOffered = async (client: Client, { reportId }: UserReport) =>
  (await client.call<ReportCatalogueEntry[]>('/getreportsforcustomer/')).data.some(
    (entry) => entry.reportId === reportId,
  );

test('pivot data needs its own credential and contains only what the user may see', async () => {
  const travel = as('travel@northwind.test');
  // Has the id of a real session with a wrong second part, so knowing the id isn't enough.
  const forged = `Basic ${btoa(`${sessions(store).by('userId', admin.user.id)[0]!.id}:guess`)}`;
  // The admin's ordinary authorization is refused as well: the two credentials can't stand in for
  // each other.
  for (const wrong of ['', forged, admin.authorization]) expect((await dataOf('stays_1', wrong)).status).toBe(401);
  // This credential is valid, but the index names customer 1, so the answer is 403 rather than
  // 401.
  expect((await dataOf('stays_1', basic(as('admin@other.test')))).status).toBe(403);
  // The new user may not see charges, neither on their own nor below stays.
  for (const index of ['charges_1', 'stays-charges_1']) expect((await dataOf(index, basic(newUser))).status).toBe(403);

  const credential = basic(travel);
  const { count } = await dataOf('stays_1', credential);
  expect(count).toBe(ownStays.list({ store, user: travel.user }).length);
  // Proves that the smaller number is a restriction of this user and not simply all stays.
  expect(count).toBeLessThan((await dataOf('stays_1', basic(admin))).count);
  // The credential ends with the session, even though the same one worked a moment ago.
  server.endSessions(travel.user.id);
  expect((await dataOf('stays_1', credential)).status).toBe(401);
});

test('the invoiced charges add up to the invoice totals, and the taxes below them to their tax', async () => {
  const [charges, taxes] = [await dataOf('charges_1', basic(admin)), await dataOf('charges-taxes_1', basic(admin))];
  const invoiceIds = valuesOf(charges, 'Invoice');
  // Charges without an invoice are part of the data but not of any invoice total. Both lists
  // follow the same records, so the position of a total finds its invoice.
  const invoiced = valuesOf(charges, 'Total').filter((_total, record) => invoiceIds[record]);
  expect(sum(invoiced)).toBe(
    sum(
      invoices(store)
        .by('customerId', 1)
        .map(({ total }) => total),
    ),
  );
  expect(sum(valuesOf(taxes, 'Tax'))).toBe(sum(valuesOf(charges, 'Tax')));
  // The price is a figure of the charge above. Repeated for each tax, it would be added up several
  // times.
  expect(taxes.fields.map(({ uniqueName }) => uniqueName)).not.toContain('Price');
});

test('a billed charge belongs to the payee of its invoice', async () => {
  const { id, payeeId } = invoices(store).by('customerId', 1)[0]!;
  const owed = shares(store).by('invoiceId', id)[0]!;
  const other = contacts(store).find((contact) => contact.customerId === 1 && contact.id !== payeeId)!;
  // Gives the charge a different payee from that of its invoice, directly in the store. The report
  // must still name the invoice's payee, and nobody else.
  shares(store).update(owed.id, { payeeId: other.id });
  const data = await dataOf('charges_1', basic(admin));
  const payees = valuesOf(data, 'Payee').filter((_payee, record) => valuesOf(data, 'Invoice')[record] === id);
  expect(new Set(payees)).toEqual(new Set([personName(contacts(store).get(payeeId)!)]));
});

test('a stay counts for the type of its present room, even if another type was booked', async () => {
  // Needs a stay in a real room with a type, so that there is a present type to compare with the
  // booked one.
  const stay = stays(store).find((stay) => Boolean(realRoom(store, stay)?.roomTypeId) && !stay.masterId)!;
  const { id, roomTypeName } = roomTypes(store).get(realRoom(store, stay)!.roomTypeId!)!;
  const { id: roomTypeId } = roomTypes(store).find((type) => type.customerId === 1 && type.id !== id)!;
  // A copy of the stay in the same room but with another booked type. Clearing the id makes the
  // store insert a new record; the rate code and the arrival in 2040 make it easy to find.
  const moved = stays(store).insert({ ...stay, id: undefined, roomTypeId, rateCode: 'MOVED', arrival: '2040-01-01' });
  // The two types get different standard types, and the tax applies to standard type 5 alone. So
  // the tax is found for the stay just if the type of its room decides, not the booked one.
  roomTypes(store).update(id, { standardRoomTypeId: 5 });
  roomTypes(store).update(roomTypeId, { standardRoomTypeId: 2 });
  await admin.call('/invoices/saveTaxRate', { taxratetypeId: 4, taxratepercentage: 0.06, roomTypes: [5] });

  const shown = (text: string) => render(server, text, aboutRecord(store, callerOf(admin), moved), 'text');
  expect(shown('[guest.roomType]')).toBe(roomTypeName);
  const data = await dataOf('stays_1', basic(admin));
  expect(valuesOf(data, 'Room Type')[valuesOf(data, 'Rate Code').indexOf('MOVED')]).toBe(roomTypeName);
  const night = { startDate: '2040-01-01', endDate: '2040-01-01', customerguestinstanceId: moved.id };
  const { data: taxes } = await admin.call<TaxRate[]>('/invoices/getTaxratesForGuest', night);
  expect(taxes.map(({ taxratetypeId }) => taxratetypeId)).toContain(4);
  const arriving = (type: number) => shown(`[report.1|start=2040-01-01:days=1:building=all:roomtypes=${type}]`);
  // Filtered by the type of the present room, the text has a second line for the stay; filtered by
  // the booked type, it has one line less.
  expect([arriving(id), arriving(roomTypeId)].map((text) => text.split('\n').length)).toEqual([2, 1]);
  // Removes the copy, because the following tests read the same store.
  stays(store).remove(moved.id);
});

test('guests with the same name, and rooms with the same number, stay separate in a pivot report', async () => {
  const houseOf = (stay: Stay) => findBuilding(store, realRoom(store, stay))?.valuename;
  const guest = stays(store).find((stay) => stay.customerId === 1 && Boolean(houseOf(stay)))!;
  // The second stay must be in another known building, since the building's name is what keeps the
  // two rooms apart below.
  const other = stays(store).find((stay) => ![undefined, houseOf(guest)].includes(houseOf(stay)))!;
  const person = { firstName: 'Ana', lastName: 'Twofold' };
  const ids = [guest, other].map(({ contactId }) => contacts(store).update(contactId, person).id);
  const units = [guest, other].map(({ roomId }) => rooms(store).update(roomId!, { LocationNumber: 'T1' }));
  const data = await dataOf('stays_1', basic(admin));
  const named = (field: string, name: string) =>
    new Set(valuesOf(data, field).filter((value) => String(value).startsWith(name)));
  // Comparing whole sets also shows that no unmarked "Ana Twofold" is left.
  expect(named('Guest', 'Ana Twofold')).toEqual(new Set(ids.map((id) => `Ana Twofold (${id})`)));
  expect(named('Room', 'T1')).toEqual(new Set(units.map((room) => `T1 (${findBuilding(store, room)!.valuename})`)));
});

test('a pivot definition is stored without the credential, and a copy takes over its fields', async () => {
  const report = await create({});
  expect(report.reportJSON).not.toContain('secret');
  const slice = { rows: [{ uniqueName: 'Room', caption: 'Unit' }] };
  await save(admin, report, { slice, conditions: [1] });
  // A definition without a data source is refused, and the next check shows that the one saved
  // before is still there.
  expect((await admin.call('/reports/saveFlexReportJson/', { reportId: report.reportId, reportJSON: {} })).status).toBe(
    400,
  );
  // Of the data source, the index alone remains. Properties that the server doesn't use itself,
  // such as `conditions`, come back unchanged.
  expect(await definitionOf(admin, report)).toEqual({ dataSource: { index: 'stays_1' }, slice, conditions: [1] });
  // The request for the copy sends no slice of its own, so this one can have come from the copied
  // report alone.
  expect(
    await definitionOf(admin, await create({ copyReportId: report.reportId }, '/reports/copyFlexmonsterReport')),
  ).toMatchObject({ slice });
});

test('users can place a shared report, but only its creator can change, share or delete it for all', async () => {
  const report = await create({ ...sharedWith(manager), isNotify: true, notificationmessage: '<Look>' });
  const { reportId } = report;
  // The message is escaped in the post, so its angle bracket appears as text and not as the start
  // of a tag.
  expect(
    (await manager.call<PostItem[]>('/posts/getPosts', {})).data.find((post) => post.reportId === reportId)?.body,
  ).toContain('&#60;Look');
  expect([await isOffered(manager, report), await isOffered(newUser, report)]).toEqual([true, false]);
  // For a user with whom it isn't shared, the report seems not to exist, hence 404 and not 403.
  expect((await save(newUser, report, {})).status).toBe(404);

  // The manager finds the report among the placed ones without having saved it.
  const { data: cards } = await manager.call<UserReport[]>('/reports/getReportGroupListForUser', {});
  const placed = cards.find((card) => card.reportId === reportId)!;
  // A save by the manager changes just what the manager sees. A later save by the creator replaces
  // that version, so the manager then gets "admin".
  await save(manager, placed, { by: 'manager' });
  expect(await definitionOf(manager, placed)).toHaveProperty('by', 'manager');
  expect(await definitionOf(admin, report)).not.toHaveProperty('by');
  await save(admin, report, { by: 'admin' });
  expect(await definitionOf(manager, placed)).toHaveProperty('by', 'admin');

  const settings = (client: Client, { lnkreportuserId: reportuserId }: UserReport, more = {}) =>
    client.call('/reports/saveSettingsFlexmonsterReport', {
      reportuserId,
      reportName: 'New',
      description: 'x',
      customerwithuser: [],
      ...more,
    });
  // The manager can see the report, so the refusal is 403 here: sharing it further is up to its
  // creator.
  expect((await settings(manager, placed, sharedWith(newUser))).status).toBe(403);
  // Saves the settings with an empty list of users. The manager's placement must go on working
  // after that.
  await settings(admin, report);
  expect((await run(manager, placed)).status).toBe(200);
  // With `ownReport`, the deletion counts for the manager alone, and the creator still has the
  // report. The creator's own request below leaves it out, and the report is gone for the new user
  // too.
  await manager.call('/reports/deleteReport', { reportId, ownReport: 1 });
  expect([await isOffered(manager, report), await isOffered(admin, report)]).toEqual([false, true]);

  await settings(admin, report, sharedWith(newUser));
  expect(await isOffered(newUser, report)).toBe(true);
  await admin.call('/reports/deleteReport', { reportId });
  expect(await isOffered(newUser, report)).toBe(false);
});

test('"Share as report" of a shared template creates a new report and shares it', async () => {
  const template = await create({ ...sharedWith(manager), sharestatusId: 1 });
  const entry = (await manager.call<ReportCatalogueEntry[]>('/getreportsforcustomer/')).data.find(
    ({ reportId }) => reportId === template.reportId,
  );
  const shared = { title: 'For the desk', sharestatusId: 2, sharedusers: [newUser.user.id], reportgroupId: null };
  // Sends the template's whole entry, including its `reportId`, with the new title and users laid
  // over it. The result must still be a separate report that belongs to the manager.
  const { data: made } = await manager.call<UserReport>('/reports/saveUserReport', { ...entry, ...shared });
  expect(made).toMatchObject({ reportName: 'For the desk', createduserId: manager.user.id });
  expect(await isOffered(newUser, made)).toBe(true);
  // The template keeps its own list of users: the new user got the new report and not the
  // template.
  expect([await isOffered(newUser, template), await isOffered(manager, template)]).toEqual([false, true]);
});
