/*
 * Tests sharing through the routes of a test server and checks the results in its store. The
 * caller is an administrator of customer 1, and Harbour Suites is the related customer. In the
 * sample data customer 1 holds the copies of shared Boathouse rooms; tests that share L101 go the
 * other way round, with customer 1 as the owner. The helpers look records up by name or number at
 * the time of the call, so a renamed record needs its new name.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { LabelValueType, ModuleId, type SyncEntry } from '../../../src/app/labels/label.model.ts';
import type { RoomRecord } from '../../../src/app/rooms/room.model.ts';
import { customers } from '../../platform/accounts.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';
import { buildings, labels, listValues } from '../labels/labels.service.ts';
import { stays } from '../records/records.service.ts';
import { buildingOf, rooms, roomTypes } from '../rooms/rooms.service.ts';

let running: TestServer;
let call: ReturnType<typeof running.as>['call'];
// Every test gets a new server, so a room shared or renamed in one test is unchanged in the next.
beforeEach(async () => {
  running = await startTestServer();
  ({ call } = running.as('admin@demo.test'));
});
afterEach(() => running.close());

const store = () => running.server.store;
const sister = () => customers(store()).by('name', 'Harbour Suites')[0]!.id;
/**
 * A shared room and its copy can have the same number. This takes the first match, and the tests
 * count on that being the room of customer 1.
 */
const room = (number: string) => rooms(store()).by('LocationNumber', number)[0]!;
const building = (name: string) => buildings(store(), 1).find(({ valuename }) => valuename === name)!;
const share = (number: string, shareWithCustomer: number[]) =>
  call('/customerTablet/updateRoomSharing', { customerTabletid: room(number).id, shareWithCustomer });
const saveBuilding = (name: string, changes: object) =>
  call('/tagging/saveValue', { tagId: building(name).tagId, values: [{ tagvalueId: building(name).id, ...changes }] });

test('a room can be shared only by its owner, and only with related customers', async () => {
  const { data: info } = await call('/customerTablet/getRoomSharingInfo', { customerTabletId: room('L101').id });
  expect(info).toMatchObject({ roomSharedCustomer: [], allDestinationCustomer: [{ customerId: sister() }] });
  // Customer 2 isn't related, customer 1 is the caller's own, and B101 is already a copy.
  const refused = [await share('L101', [2]), await share('L101', [1]), await share('B101', [sister()])];
  expect(refused.map(({ status }) => status)).toEqual([400, 400, 400]);
  expect((await call('/customerTablet/addRoom/', { LocationNumber: 'X', shareWithCustomer: [2] })).status).toBe(400);
});

test('a copied room has its type and building, follows unchanged fields, and becomes inactive when sharing ends', async () => {
  await share('L101', [sister()]);
  const { id } = room('L101');
  // These are functions so that each check reads the store again after the calls in between.
  const copy = () => rooms(store()).by('sourceId', id)[0]!;
  const copied = () => listValues(store()).get(buildingOf(store(), copy())!)!;
  expect(roomTypes(store()).get(copy().roomTypeId!)).toMatchObject({ customerId: sister() });
  expect(copied()).toMatchObject({ customerId: sister(), valuename: 'Lighthouse' });

  // From here the copy's description differs from the original, so 'Renovated' must not reach it
  // while the new number does.
  rooms(store()).update(copy().id, { LocationDescription: 'Their own words' });
  const [source] = (await call<RoomRecord[]>(`/customerTablet/fetchAllCustomerRooms2/1?roomId=${id}`)).data;
  await call('/customerTablet/updateRoom/', { ...source, LocationNumber: 'L100', LocationDescription: 'Renovated' });
  await saveBuilding('Lighthouse', { valuename: 'Beacon' });
  expect(copy()).toMatchObject({ LocationNumber: 'L100', LocationDescription: 'Their own words', TabletStatus: 1 });
  expect(copied().valuename).toBe('Beacon');

  // The original has its new number by now, so L101 would no longer find it.
  await share('L100', []);
  expect(copy().TabletStatus).toBe(0);
});

test('before a shared room is closed or no longer shared, the user is told how many guests the other customer has there', async () => {
  await share('L101', [sister()]);
  const { id: customerTabletid } = room('L101');
  const copy = rooms(store()).by('sourceId', customerTabletid)[0]!;
  const booked = async (more = {}) =>
    (await call<string[]>('/customerTablet/getBookedGuests', { customerTabletid, ...more })).data;
  const before = await booked();
  const sample = stays(store()).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === 3)!;
  // The far departure keeps the stay from being over whenever the test runs.
  const theirs = { customerId: sister(), roomId: copy.id, masterId: null, departure: '2999-01-01' };
  const guest = stays(store()).insert({ ...sample, id: undefined, ...theirs });
  const told = '1 guest of Harbour Suites';
  expect(await booked()).toEqual([...before, told]);
  // Asked about the end of sharing alone, the answer leaves out the caller's own guests.
  expect(await booked({ endsSharingWith: [sister()] })).toEqual([told]);
  // With statusFlag 5 instead of 3, the guest no longer counts.
  stays(store()).update(guest.id, { statusFlag: 5 });
  expect(await booked({ endsSharingWith: [sister()] })).toEqual([]);
});

test('a copied room gets the values of labels with the same name, except staff and contacts', async () => {
  // Adds a label with the same name for both customers and returns the two ids, customer 1 first.
  // The ids differ, so a copied value has to change its tagId.
  const label = (tagName: string, tagValueTypeId: number) =>
    [1, sister()].map((customerId) => {
      const [model] = labels(store()).by('customerId', 1);
      const own = { customerId, tagName, tagValueTypeId, moduleId: [ModuleId.room], buildingstructure: 0 as const };
      return labels(store()).insert({ ...model!, id: undefined, ...own }).id;
    }) as [number, number];
  const [[view, theirView], [keeper], [owner]] = [
    label('View', LabelValueType.text),
    label('Keeper', LabelValueType.user),
    label('Owner', LabelValueType.contact),
  ];
  const values = [
    { tagId: view, valuestring: 'Sea' },
    { tagId: keeper, valueuser: 1 },
    { tagId: owner, valuecontact: 1 },
  ];
  const { id, labels: others } = room('L101');
  // The values are there before the room is shared, so they are on offer when the copy is made.
  // The room's other labels are kept, among them its building.
  rooms(store()).update(id, { labels: [...others, ...values] });
  await share('L101', [sister()]);
  const copied = rooms(store()).by('sourceId', id)[0]!.labels;
  expect(copied).toContainEqual({ tagId: theirView, valuestring: 'Sea' });
  expect(copied.filter(({ valueuser, valuecontact }) => valueuser ?? valuecontact)).toEqual([]);
});

test('a field that was changed in the copy is marked and can be taken from the original again', async () => {
  const overridden = async (of: object) =>
    (await call<SyncEntry[]>('/tagging/getSyncLabels', of)).data.filter(({ syncstatus }) => syncstatus === 2);
  const roomId = room('B102').id;
  // The description of B102 already differs in the sample data. This makes identifier a second
  // difference, which must remain when the description alone is taken.
  rooms(store()).update(roomId, { identifier: 'Ours' });
  const [description] = await overridden({ roomId });
  await call('/sync/syncRoomLabel', {
    destinationcustomertabletId: roomId,
    interfacefieldIds: [description!.interfacefieldId],
  });
  expect(room('B102').LocationDescription).toBe('Corner room over the slipway');
  expect(await overridden({ roomId })).toMatchObject([{ fieldname: 'identifier' }]);

  const buildingId = building('Boathouse').id;
  await saveBuilding('Boathouse', { active: 2 });
  expect(building('Boathouse').active).toBe(2);
  const state = (await overridden({ buildingId })).find(({ fieldname }) => fieldname === 'active')!;
  await call('/sync/syncBuildingLabel', {
    destinationtagvalueId: buildingId,
    interfacefieldIds: [state.interfacefieldId],
  });
  expect(building('Boathouse').active).toBe(1);
  // The newest change comes first: the sync to Active, then the edit to Option only.
  expect((await call('/transactionType/getTransactionInfo', { buildingId })).data).toMatchObject([
    { details: [{ fieldname: 'Status', newvalue: 'Active' }] },
    { details: [{ fieldname: 'Status', newvalue: 'Option only' }] },
  ]);

  // L101 is no copy, so there is nothing to compare.
  expect((await call('/tagging/getSyncLabels', { roomId: room('L101').id })).data).toEqual([]);
});

test("a building can't be below itself", async () => {
  // Lighthouse stands below Harbour Campus, so this parent would close a circle.
  const refused = await saveBuilding('Harbour Campus', { parenttagvalueId: building('Lighthouse').id });
  expect(refused.error).toBe("A building can't stand below itself");
});
