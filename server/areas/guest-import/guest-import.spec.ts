import { afterAll, expect, test } from 'vitest';

import type {
  GuestImportSheetResult,
  ImportRow,
} from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { startTestServer } from '../../test-client.ts';
import { listValues } from '../labels/labels.service.ts';
import { contactOf, contacts, stays } from '../records/records.service.ts';
import { buildingOf, rooms } from '../rooms/rooms.service.ts';
import { Cells } from './cells.ts';
import { importCredentials } from './sources.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const admin = as('admin@demo.test');

async function reasons(sheet: string, rows: ImportRow[], user = admin) {
  const path = '/standardInterface/callStandardInterface';
  const { data } = await user.call<Record<string, GuestImportSheetResult>>(path, { data: { [sheet]: rows } });
  return data[sheet]!.errors!.map((row) => row['Reason']);
}

const guest = { 'First Name': 'Ines', 'Last Name': 'Quarry', Arrival: '3/5/2031', Departure: '2031-03-09' };

test('rows become buildings, rooms and stays that know each other, and only once', async () => {
  const sheets = {
    Building: [{ 'Building Name': 'Quay House', 'Zip Code': '02110', Country: 'united states' }],
    Room: [{ 'Room Number': '007', Building: 'quay house', Floor: 3 }],
    Guest: [{ ...guest, 'Room Number': '007', 'Confirmation #': 'Q-1', 'Date of Birth': '5/1/55' }],
  };
  for (const [name, rows] of Object.entries(sheets)) expect(await reasons(name, rows)).toEqual([]);
  for (const [name, rows] of Object.entries(sheets))
    expect(await reasons(name, rows)).toEqual([expect.stringContaining('is there already')]);

  const [stay, ...more] = stays(store).by('confirmationNumber', 'Q-1');
  const room = rooms(store).get(stay!.roomId!)!;
  expect([stay!.arrival, contactOf(store, stay!).dateOfBirth, more]).toEqual(['2031-03-05', '1955-05-01', []]);
  expect(room).toMatchObject({ LocationNumber: '007', TabletStatus: 1 });
  expect(room.labels).toContainEqual(expect.objectContaining({ valueint: 3 }));
  expect(listValues(store).get(buildingOf(store, room)!)!.address).toMatchObject({ postal: '02110', countryId: 1 });
  expect(await reasons('Guest', sheets.Guest, as('admin@other.test'))).toEqual(['There is no room 007']);
});

test('the letters of a room number may be typed small', async () => {
  expect(await reasons('Room', [{ 'Room Number': 'l103' }])).toEqual(['This room is there already']);
  expect(await reasons('Guest', [{ ...guest, 'Last Name': 'Small', 'Room Number': 'l103' }])).toEqual([]);
});

test('a stay in a taken room is imported, with a remark', async () => {
  const row = { ...guest, 'Last Name': 'First', Arrival: '3/5/2033', Departure: '3/9/2033', 'Room Number': 'L104' };
  const rows = [row, { ...row, 'Last Name': 'Second' }, { ...row, 'Last Name': 'Third', Status: 'Cancelled' }];
  const path = '/standardInterface/callStandardInterface';
  const { data } = await admin.call<Record<string, GuestImportSheetResult>>(path, { data: { Guest: rows } });
  const remark = 'Room L104 is taken by Ines First, 03/05/2033 - 03/09/2033';
  expect(data['Guest']!.successes!.map((one) => one['Reason'])).toEqual([undefined, remark, undefined]);
});

test("a guest's second room is imported, with a remark, and only once", async () => {
  const row = { ...guest, 'Last Name': 'Family', 'Room Number': 'L105' };
  const rows = [row, { ...row, 'Room Number': 'L102' }, { ...row, 'Room Number': '' }];
  const booked = rows.map((one) => ({ ...one, 'Confirmation #': 'F-2' }));
  const there = 'This stay is there already';
  for (const each of [rows, booked]) {
    expect(await reasons('Guest', each)).toEqual([there]);
    expect(await reasons('Guest', each)).toEqual([there, there, there]);
  }
});

test('a faulty row names its reason, leaves nothing behind and stops no other', async () => {
  const before = contacts(store).size;
  const other = { ...guest, 'Last Name': 'Reed' };
  const faults: [ImportRow, string][] = [
    [{ Arrival: '2/30/2031' }, 'Arrival: "2/30/2031" is no date'],
    [{ Departure: '' }, '"Departure" is missing'],
    [{ Departure: '3/1/2031' }, 'The departure is before the arrival'],
    [{ 'First Name': '', 'Last Name': '' }, 'Enter a first or a last name'],
    [{ Company: 'Nobody Ltd' }, 'Company: "Nobody Ltd" is not known'],
    [{ Notes: 'late' }, 'The template has no column "Notes"'],
  ];
  const rows = [...faults.map(([cells]) => ({ ...other, ...cells })), other];
  expect(await reasons('Guest', rows)).toEqual(faults.map(([, reason]) => reason));
  expect(contacts(store).size).toBe(before + 1);
});

test.each(['2031-03-05', '03/05/31', '5.3.2031', '5-Mar-31', 'March 5, 2031', '3/5/2031 3:00 PM', 47912])(
  '%s is read as its day',
  (cell) => expect(new Cells({ ' arrival ': cell }).day('Arrival')).toBe('2031-03-05'),
);

test("a source's secret is neither stored nor sent back, and saving one ends the alert", async () => {
  const other = as('admin@other.test');
  const save = (body: object) => other.call('/guestimport/saveImportCreds/', { propertyId: '7', ...body });
  expect((await save({ sourceId: '0' })).status).toBe(400);
  expect((await save({ sourceId: '1', username: 'desk' })).error).toBe('"Password" is missing');
  for (const [body, shown] of [
    [{ sourceId: '1', username: 'desk', imprtpss: 'hush-hush' }, [{ value: 'desk' }]],
    [{ sourceId: '4', username: 'hush-hush' }, []],
  ] as const) {
    expect((await save(body)).status).toBe(200);
    expect((await other.call('/guestimport/getImportUser/')).data).toEqual(shown);
    expect(JSON.stringify([...importCredentials(store).all()])).not.toContain('hush');
  }
  const [newest] = (await other.call<{ startdate: string; passwordUpdated: string }[]>('/guestimport/getImportLog/'))
    .data;
  expect(newest!.passwordUpdated > newest!.startdate).toBe(true);
});

test('a template for e-mails needs a sound pattern, and belongs to its customer', async () => {
  const template = (parser: string) => ({
    templateId: 1,
    templateName: 'Agency',
    domains: ['bookings.example'],
    fields: [{ parserName: 'Name', parser, specialHandler: '', mappedField: '1' }],
  });
  const path = '/importEmailTemplates/saveTemplate/';
  expect((await admin.call(path, template('('))).error).toBe('"Name" has no valid regular expression');
  expect((await as('admin@other.test').call(path, template('a'))).status).toBe(404);
  await admin.call(path, template('Name: (.+) '));
  const { data } = await admin.call<object[]>('/importEmailTemplates/getTemplates/', {});
  expect(data[0]).toMatchObject(template('Name: (.+) '));
});
