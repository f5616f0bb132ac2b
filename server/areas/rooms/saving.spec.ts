/*
 * Saves rooms, room types, upgrades, codes and rate codes through the endpoints, mostly as one
 * administrator, and checks the answers or the stored records. All tests work on the same server,
 * so what one leaves behind is there for the next. Tests that alter a label therefore undo it at
 * the end, while added rooms, types and upgrades stay. The helpers find sample records by name,
 * and `load` fetches a room in the form that the endpoints send and accept.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import type { RoomRecord, RoomTypeRecord } from '../../../src/app/rooms/room.model.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';
import { labels } from '../labels/labels.service.ts';
import { rooms, roomTypes } from './rooms.service.ts';

let running: TestServer;
let call: ReturnType<typeof running.as>['call'];
beforeAll(async () => {
  running = await startTestServer();
  ({ call } = running.as('admin@demo.test'));
});
// Wrapped in a function because `running` has no value until `beforeAll` has run.
afterAll(() => running.close());

/**
 * These helpers read the store when they are called. They can't be used in the table of a
 * `test.each`, which is built before the server starts.
 */
const label = (name: string) => labels(running.server.store).by('tagName', name)[0]!.id;
const typeId = (name: string) => roomTypes(running.server.store).by('roomTypeName', name)[0]!.id;
const roomId = (number: string) => rooms(running.server.store).by('LocationNumber', number)[0]!.id;
const load = async (id: number) =>
  (await call<RoomRecord[]>(`/customerTablet/fetchAllCustomerRooms2/1?roomId=${id}`)).data[0]!;

test('a new room can be found by its labels, but only by its own customer', async () => {
  const assignedLabels = [{ tagId: label('Floor'), valueint: 9 }];
  const added = await call<{ insertId: number }>('/customerTablet/addRoom/', {
    LocationNumber: 'X901',
    TabletStatus: '0',
    assignedLabels,
  });
  const id = added.data.insertId;
  expect(await load(id)).toMatchObject({ TabletStatus: 0, roomTypeId: null, assignedLabels: [{ tagName: 'Floor' }] });

  // The sample floors end at 5, so the new room on floor 9 is the only one that may match.
  const filter = [{ tagId: label('Floor'), tagValueTypeId: 3, valueOperatorId: 1, valueint: 8 }];
  expect((await call('/roomType/getRooms', { labels: filter })).data).toMatchObject([{ customerTabletid: id }]);

  const path = `/customerTablet/fetchAllCustomerRooms2/1?roomId=${id}`;
  expect((await running.as('admin@other.test').call(path)).data).toEqual([]);
  // The front desk finds the same room, but its answer leaves out the assigned labels.
  expect((await running.as('frontdesk@demo.test').call<object[]>(path)).data[0]).not.toHaveProperty('assignedLabels');
});

test('a line break that the form sends as "<br>" is stored as a line break', async () => {
  const { store } = running.server;
  const floor = labels(store).get(label('Floor'))!;
  // Copies the settings of an existing label. The id is cleared so that the copy doesn't carry the
  // id of "Floor".
  const { id: tagId } = labels(store).insert({ ...floor, id: undefined, tagName: 'Key', tagValueTypeId: 2 });
  const assignedLabels = [{ tagId, valuestring: 'In the safe<br/>Code 12' }];
  const { data } = await call<{ insertId: number }>('/customerTablet/addRoom/', {
    LocationNumber: 'X902',
    TabletStatus: '0',
    assignedLabels,
  });
  expect(rooms(store).get(data.insertId)!.labels).toEqual([{ tagId, valuestring: 'In the safe\nCode 12' }]);
  // Removes the extra label, so that later tests find the labels as they were.
  labels(store).remove(tagId);
});

test('a full update clears all assigned labels, but only those fields that the form has shown', async () => {
  const room = await load(roomId('L101'));
  // Only View and Building count as shown, so the other labels survive although `assignedLabels`
  // is empty. The list also holds an empty string, which the update has to cope with.
  const availableTagIds = [label('View'), label('Building'), ''];
  await call('/customerTablet/updateRoom/', { ...room, assignedLabels: [], fullUpdate: true, availableTagIds });
  const left = (await load(room.customerTabletid)).assignedLabels!.map(({ tagName }) => tagName);
  expect(left).toEqual(['Floor', 'Accessible', 'Lease Start', 'Lease End']);
});

test('a copied room takes over read-only values from its source', async () => {
  const { store } = running.server;
  // `update` returns the label, whose id is needed to lift the flag again at the end.
  const { id } = labels(store).update(label('View'), { readonly: 1 });
  const { customerTabletid, ...source } = await load(roomId('L102'));
  const copy = { ...source, LocationNumber: 'X102' };
  // The copy brings a value for the read-only View label, which is refused as long as no source
  // room is named. With the id of the source, the same values are accepted.
  expect((await call('/customerTablet/addRoom/', copy)).status).toBe(403);
  const ofSource = { ...copy, originalcustomertabletId: customerTabletid };
  const { data } = await call<{ insertId: number }>('/customerTablet/addRoom/', ofSource);
  expect(rooms(store).get(data.insertId)!.labels).toEqual(rooms(store).get(customerTabletid)!.labels);
  // Later tests send whole rooms with their labels, so the flag mustn't stay on.
  labels(store).update(id, { readonly: 0 });
});

test('the placeholder room "0" keeps its number, and no other room can get it', async () => {
  // Tries all three ways to break the rule: renaming the placeholder, renaming another room to
  // "0", and adding a second "0".
  const refused = await call('/customerTablet/updateRoom/', { ...(await load(roomId('0'))), LocationNumber: '7' });
  expect(refused.status).toBe(400);
  expect(roomId('0')).toBeTruthy();

  const zero = { ...(await load(roomId('M402'))), LocationNumber: '0' };
  expect((await call('/customerTablet/updateRoom/', zero)).error).toContain('no room yet');
  expect((await call('/customerTablet/addRoom/', zero)).error).toContain('no room yet');
});

test('the base room of a type must have this type, and stops being the base room when it gets another one', async () => {
  const [type] = (await call<RoomTypeRecord[]>('/roomType/newRoomType/', { name: 'Penthouse', upgrade: 1 })).data;
  const { roomTypeId } = type!;
  const room = await load(roomId('M401'));
  const base = { roomTypeId, customerTabletid: room.customerTabletid };
  // The room still has its sample type here, so it is refused as base room. Once it has the new
  // type, the same request goes through.
  expect((await call('/roomType/saveBaseRoom', base)).error).toContain('not of this type');
  await call('/customerTablet/updateRoom/', { ...room, roomTypeId });
  await call('/roomType/saveBaseRoom', base);
  // Renaming the type must leave its base room in place, which the next line checks.
  await call('/roomType/editRoomType/', { roomTypeId, name: 'Penthouse Suite', upgrade: 1 });
  expect((await load(room.customerTabletid)).baseRoomId).toBe(room.customerTabletid);
  // `room` was loaded before the change, so sending it again brings back the former type. That
  // makes `updateRoom` clear the base room.
  await call('/customerTablet/updateRoom/', room);
  expect(roomTypes(running.server.store).get(roomTypeId)!.roomTypeBaseId).toBeNull();
});

// The rows build on each other and on the sample upgrades. The second row repeats the types of the
// first for a single status, which is allowed because the guests differ. Studio to Loft already
// exists for all guests, so the third row is refused.
test.each([
  ['to another type', 'Shared Room', { defaultSelection: 1, loyaltyId: '0' }, 200],
  ['the same for one status', 'Shared Room', { defaultSelection: 0, loyaltyId: 2 }, 200],
  ['that exists', 'Loft', { defaultSelection: 1, loyaltyId: '0' }, 400],
  ['to itself', 'Studio', { defaultSelection: 1, loyaltyId: '0' }, 400],
  ['for nobody', 'Two Bedroom', { defaultSelection: 0, loyaltyId: '0' }, 400],
  ["to another customer's type", 'Single Apartment', { defaultSelection: 1 }, 400],
])('adding an upgrade %s gives the expected status', async (_name, to, guests, status) => {
  // The rate is sent as text, which the endpoint accepts as a number.
  const offer = { fromId: typeId('Studio'), toId: typeId(to), rate: '12.5', ...guests };
  expect((await call('/roomType/newRoomUpgrade/', offer)).status).toBe(status);
});

test('a code can be used only once for a room type, but also for another type', async () => {
  // The sample data already gives "STU" to the Studio, hence 400 for it and 200 for the Loft.
  const add = async (type: string) =>
    (await call('/roomType/newRoomCode/', { code: 'STU', type: typeId(type) })).status;
  expect([await add('Studio'), await add('Loft')]).toEqual([400, 200]);
});

test('a rate code is either available or excluded', async () => {
  const { newList } = (await call<{ newList: { rateCodeId: number }[] }>('/rateCodes/getExclusions/')).data;
  const excluded = await call<{ rateCodeExclusionId: number; rateCode: string }[]>('/rateCodes/addExclusion/', {
    rateId: newList[0]!.rateCodeId,
  });
  expect((await call('/rateCodes/getExclusions/')).data).toEqual({
    newList: newList.slice(1),
    excluded: excluded.data,
  });
  // The first rate code of the list was moved, and it is expected to be "BAR". Deleting its
  // exclusion has to restore the list from the start of the test.
  const exclusionId = excluded.data.find(({ rateCode }) => rateCode === 'BAR')!.rateCodeExclusionId;
  expect((await call('/rateCodes/deleteExclusion/', { exclusionId })).data).toEqual(newList);
});
