/*
 * Checks the guest import from the outside: rows go to the import endpoint as a workbook would
 * send them, and the tests compare the reasons in the answer and then the records in the store.
 * One test server and its store serve the whole run and aren't reset between tests. Each test
 * therefore brings its own last names, room numbers or years, and a new one must do the same to
 * avoid being recognised as an earlier stay. The last tests cover date cells, the credentials of
 * import sources and e-mail templates.
 */
import { afterAll, expect, test } from 'vitest';

import type {
  GuestImportSheetResult,
  ImportRow,
} from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers, users } from '../../platform/accounts.ts';
import { startTestServer } from '../../test-client.ts';
import { listValues } from '../labels/labels.service.ts';
import { contactOf, contacts, stays } from '../records/records.service.ts';
import { buildingOf, isActiveRoom, rooms } from '../rooms/rooms.service.ts';
import { Cells } from './cells.ts';
import { importedStays } from './imported.ts';
import { importCredentials } from './sources.ts';

const { server, as, close } = await startTestServer();
afterAll(close);
const { store } = server;
const admin = as('admin@demo.test');

/**
 * Sends the rows of one sheet and returns the result for that sheet. `related` is the whole
 * workbook, for tests that send its rows in several requests.
 */
async function importing(sheet: string, rows: ImportRow[], user = admin, related?: ImportRow[]) {
  const path = '/standardInterface/callStandardInterface';
  const { data } = await user.call<Record<string, GuestImportSheetResult>>(path, { data: { [sheet]: rows }, related });
  return data[sheet]!;
}

/**
 * The reasons of the refused rows. An empty list means that every row was imported, and the length
 * of the list is the number of refused rows.
 */
const reasons = async (...sent: Parameters<typeof importing>) =>
  (await importing(...sent)).errors!.map((row) => row['Reason']);
/**
 * The remarks on imported rows, with undefined for a row that was imported without one.
 */
const remarks = async (...sent: Parameters<typeof importing>) =>
  (await importing(...sent)).successes!.map((row) => row['Reason']);

/**
 * The base row that the tests spread and override. It stays from 5 to 9 March 2031, and its two
 * dates are written differently on purpose of covering both notations.
 */
const guest = { 'First Name': 'Ines', 'Last Name': 'Quarry', Arrival: '3/5/2031', Departure: '2031-03-09' };

/**
 * What follows this text in a reason describes the stored stay, not the row: "but with Room L101"
 * means that the stay has L101 while the row says something else.
 */
const there = 'This stay is there already';
/** An import adds no schedule. */
const notBilled =
  'Not billed by itself yet: create the rule "Bill everybody in the house" under Automation, Catalog, unless you have it ' +
  'already, or for this guest alone, add the schedule under "Payments", "Schedule Charges"';

test('rows become buildings, rooms and stays that belong together, and a repeated import adds nothing', async () => {
  // The order matters, since a room names its building and a guest names the room. The building is
  // written in lower case in the second sheet and must still be found.
  const sheets = {
    Building: [{ 'Building Name': 'Quay House', 'Zip Code': '02110', Country: 'united states' }],
    Room: [{ 'Room Number': '007', Building: 'quay house', Floor: 3 }],
    Guest: [{ ...guest, 'Room Number': '007', 'Confirmation #': 'Q-1', 'Date of Birth': '5/1/55' }],
  };
  // The second round sends the same rows again, and each must be refused as a duplicate.
  for (const [name, rows] of Object.entries(sheets)) expect(await reasons(name, rows)).toEqual([]);
  for (const [name, rows] of Object.entries(sheets))
    expect(await reasons(name, rows)).toEqual([expect.stringContaining('is there already')]);

  const [stay, ...more] = stays(store).by('confirmationNumber', 'Q-1');
  const room = rooms(store).get(stay!.roomId!)!;
  // "5/1/55" is first read as 2055, which lies in the future, so a century is taken off. `more`
  // must be empty, because the repeated import may not add a second stay.
  expect([stay!.arrival, contactOf(store, stay!).dateOfBirth, more]).toEqual(['2031-03-05', '1955-05-01', []]);
  // The room number is text and keeps its leading zeros.
  expect(room).toMatchObject({ LocationNumber: '007', TabletStatus: 1 });
  expect(room.labels).toContainEqual(expect.objectContaining({ valueint: 3 }));
  expect(listValues(store).get(buildingOf(store, room)!)!.address).toMatchObject({ postal: '02110', countryId: 1 });
  // Another customer sends the same row but doesn't see this customer's room.
  expect(await reasons('Guest', sheets.Guest, as('admin@other.test'))).toEqual(['There is no room 007']);
});

test('a new customer without any data can start with a workbook', async () => {
  // Copies an existing customer and its admin under new ids. The copy owns no buildings, rooms or
  // stays, so whatever the rows below refer to must come from the rows before them.
  const { id: _id, ...other } = customers(store).get(2)!;
  const customerId = customers(store).insert({ ...other, name: 'Quay House' }).id;
  const { id: _userId, ...first } = users(store).by('username', 'admin@other.test')[0]!;
  users(store).insert({ ...first, customerId, username: 'first@quay.test' });
  const owner = as('first@quay.test');
  // The second row names the first as its parent, so a building must be usable within the request
  // that creates it.
  const building: ImportRow[] = [{ 'Building Name': 'Quay' }, { 'Building Name': 'Pier', 'Parent Building': 'Quay' }];
  expect(await reasons('Building', building, owner)).toEqual([]);
  expect(await reasons('Room', [{ 'Room Number': '1', Building: 'Pier' }], owner)).toEqual([]);
  expect(await reasons('Guest', [{ ...guest, 'Room Number': '1', Building: 'Pier' }], owner)).toEqual([]);
  // The error uses the customer's own word for rooms.
  expect(await reasons('Room', [{ 'Room Number': '2', 'Room Type': 'Loft' }], owner)).toEqual([
    'Room Type: "Loft" is not known: enter it under Apartments, Manage Apartment Types',
  ]);
});

test('a room number can be written in lower case', async () => {
  expect(await reasons('Room', [{ 'Room Number': 'l103' }])).toEqual(['This room is there already']);
  expect(await reasons('Guest', [{ ...guest, 'Last Name': 'Small', 'Room Number': 'l103' }])).toEqual([]);
});

test('rooms are told apart by number and building, and buildings by name and parent', async () => {
  // The empty text stands for no building, or for no parent building.
  const places = ['', 'North Wing', 'South Wing'];
  // Five rows: the two wings, then three buildings named Attic, one without a parent and one in
  // each wing. The wings come first because the attics name them.
  const buildings = [
    ...places.slice(1).map((name) => ({ 'Building Name': name })),
    ...places.map((parent) => ({ 'Building Name': 'Attic', 'Parent Building': parent })),
  ];
  const rowsOf = (number: string, order: string[]) =>
    order.map((place) => ({ 'Room Number': number, Building: place }));
  // The order of the rows doesn't matter.
  const rooms701 = [...rowsOf('701', places), ...rowsOf('702', places.toReversed())];
  // Six guests, one for each room. "Wing 0" to "Wing 2" are in the rooms 701 and "Wing 3" to "Wing
  // 5" in the rooms 702, whose buildings are in reverse order.
  const guests = rooms701.map((room, n) => ({ ...guest, 'Last Name': `Wing ${n}`, ...room }));
  for (const [sheet, rows] of Object.entries({ Building: buildings, Room: rooms701, Guest: guests })) {
    expect(await reasons(sheet, rows)).toEqual([]);
    expect(await reasons(sheet, rows)).toHaveLength(rows.length);
  }
  // Goes back from the last name over contact, stay and room to the building, and returns it in
  // the form of a row, so that the result can be compared with what was sent. A room without a
  // building falls back to the id 0 and then to an empty name.
  const placeOf = (n: number) => {
    const [contact] = contacts(store).by('lastName', `Wing ${n}`);
    const room = rooms(store).get(stays(store).by('contactId', contact!.id)[0]!.roomId!)!;
    return {
      'Room Number': room.LocationNumber,
      Building: listValues(store).get(buildingOf(store, room) ?? 0)?.valuename ?? '',
    };
  };
  expect(guests.map((_row, n) => placeOf(n))).toEqual(rooms701);
  // Guest 1 is in room 701 of the North Wing. The same guest and days with another building are
  // the same stay, and the reason names the stored building.
  const moved = { ...guests[1]!, Building: 'South Wing' };
  expect(await reasons('Guest', [moved])).toEqual([`${there}, but with Building North Wing`]);
  expect(await reasons('Room', [{ 'Room Number': '1', Building: 'Attic' }])).toEqual([
    'Building: "Attic" fits more than one: write its identifier here, or rename it under Buildings',
  ]);

  // Room 703 exists in both wings but not without a building, so a guest row without a building
  // fits neither better. With 701 the same row is clear, because one of those rooms has no
  // building.
  await importing('Room', rowsOf('703', places.slice(1)));
  const unsure = ['More than one room has the number 703: name its building'];
  expect(await reasons('Guest', [{ ...guest, 'Room Number': '703' }])).toEqual(unsure);
});

test('a new room in a building is imported with a remark if staff have entered one without a building', async () => {
  // Stands for a room that staff have entered: a copy of L101 without labels, and so without a
  // building.
  const { id: _id, ...other } = rooms(store).by('LocationNumber', 'L101')[0]!;
  const { id } = rooms(store).insert({ ...other, LocationNumber: 'Q1', labels: [] });
  await importing('Building', [{ 'Building Name': 'West' }, { 'Building Name': 'East' }]);
  const imported = (Building: string) => remarks('Room', [{ 'Room Number': 'q1', Building }]);
  const remark =
    'Another room Q1 has no building. If it is the same, move its guests into this one, and switch off "Active" there';
  expect(await imported('West')).toEqual([remark]);
  // A room that is switched off no longer counts as a possible double, so the next import has no
  // remark. The room in West doesn't count either, as it has a building.
  rooms(store).update(id, { TabletStatus: 0 });
  expect(await imported('East')).toEqual([undefined]);
});

test('a stay in a taken room is imported with a remark', async () => {
  // Three guests want the same room for the same days. The first gets just the note on billing,
  // and the second is also told who has the room. The third is cancelled, so it neither takes the
  // room nor needs billing, and gets no remark.
  const row = { ...guest, 'Last Name': 'First', Arrival: '3/5/2033', Departure: '3/9/2033', 'Room Number': 'L102' };
  const rows = [row, { ...row, 'Last Name': 'Second' }, { ...row, 'Last Name': 'Third', Status: 'Cancelled' }];
  const remark = `Room L102 is taken by Ines First, 03/05/2033 - 03/09/2033. ${notBilled}`;
  expect(await remarks('Guest', rows)).toEqual([notBilled, remark, undefined]);
});

test("a guest's second room is imported with a remark, but only once", async () => {
  // The two rows with rooms become two stays. The third has no room and so adds nothing new, which
  // gives one refusal at first and three when the rows are repeated.
  const row = { ...guest, 'Last Name': 'Family', 'Room Number': 'L105' };
  const rows = [row, { ...row, 'Room Number': 'L102' }, { ...row, 'Room Number': '' }];
  // The same rows again with a shared confirmation number and another last name, so that
  // recognition is tested with and without a number.
  const booked = rows.map((current) => ({ ...current, 'Last Name': 'Clan', 'Confirmation #': 'F-2' }));
  for (const each of [rows, booked]) {
    expect(await reasons('Guest', each)).toEqual([there]);
    expect(await reasons('Guest', each)).toEqual([there, there, there]);
  }
});

test('the rooms of a group are booked when their numbers are added to the workbook', async () => {
  const row = { ...guest, 'Last Name': 'Group', 'Confirmation #': 'G-3' };
  // Three equal rows can't be told apart, so one stay is created and two rows are refused.
  expect(await reasons('Guest', [row, row, row])).toHaveLength(2);
  const numbered = ['L101', 'L102', 'L103'].map((number) => ({ ...row, 'Room Number': number }));
  // One of the numbered rows is matched with the stay that has no room yet, and is refused with
  // that hint. The other two become new stays, which makes three for the group.
  expect(await reasons('Guest', numbered)).toEqual([`${there}, but without Room`]);
  expect(await reasons('Guest', numbered)).toHaveLength(3);
  expect(stays(store).by('confirmationNumber', 'G-3')).toHaveLength(3);
});

test.each([
  ['with confirmation numbers', (n: number): ImportRow => ({ 'Confirmation #': `A-${n}` })],
  ['without any', (): ImportRow => ({})],
])('a repeated import finds stays that staff have changed since, %s', async (kind, number) => {
  // Finds a stay by the last name from the workbook. It must run before the changes below, since
  // renaming and merging break this path.
  const stayOf = (n: number) => {
    const [contact] = contacts(store).by('lastName', `${kind} ${n}`);
    return stays(store).by('contactId', contact!.id)[0]!;
  };
  // Gives each of the six rows a room of its own, so at least six active rooms are needed.
  const numbers = rooms(store)
    .filter((room) => isActiveRoom(store, room))
    .map(({ LocationNumber }) => LocationNumber);
  const rows = Array.from({ length: 6 }, (_none, n) => ({
    ...guest,
    'Last Name': `${kind} ${n}`,
    Arrival: `6/${n + 1}/2031`,
    Departure: '6/20/2031',
    'Room Number': numbers[n]!,
    ...number(n),
  }));
  expect(await reasons('Guest', rows)).toEqual([]);
  const all = stays(store).size;
  // The names say what happens to each stay next, in the order of the rows. `entered` isn't
  // changed itself and just lends its room to `moved`.
  const [merged, target, renamed, extended, moved, entered] = rows.map((_row, n) => stayOf(n));
  await admin.call('/management/mergeGuestRecords/', { masterGuestId: target!.id, guestList: [merged!.id] });
  contacts(store).update(renamed!.contactId, { firstName: 'Inez', lastName: 'Marsh' });
  stays(store).update(extended!.id, { arrival: '2031-07-01', departure: '2031-07-25', confirmationNumber: 'X' });
  stays(store).update(moved!.id, { roomId: entered!.roomId });
  // The rows are the same as at the first import, so the reasons mention no differences, even
  // where the stay is now quite another.
  expect(await reasons('Guest', rows)).toEqual(rows.map(() => there));

  // Now the rows themselves differ from the first import, so each reason shows what is stored.
  const changed = rows.map((row) => ({ ...row, Departure: '6/22/2031', Status: 'Checked In' }));
  // The first period is that of the second row, as the first stay was merged into it. The fourth
  // shows the days that staff have entered, and the others kept theirs.
  const periods = [
    '06/02 - 06/20',
    '06/02 - 06/20',
    '06/03 - 06/20',
    '07/01 - 07/25',
    '06/05 - 06/20',
    '06/06 - 06/20',
  ];
  expect(await reasons('Guest', changed)).toEqual(
    periods.map((period) => `${there}, but as ${period}, with Status Reserved`),
  );
  // The merge removed one stay, and neither repeated import has added any.
  expect(stays(store).size).toBe(all - 1);
});

// Each case has a name, the changes to the first and to the second row, and the reason expected
// for the second. With undefined, the second row must become a stay of its own. Overlapping days
// make it the same stay, as with 5 to 9 and 5 to 11 March, while an arrival on the day of
// departure is a new visit. Different e-mail addresses, two different confirmation numbers or an
// earlier cancellation also keep the rows apart.
test.each<[string, ImportRow, ImportRow, string | undefined]>([
  ['stays longer', {}, { Departure: '3/11/2031' }, `${there}, but as 03/05 - 03/09`],
  [
    'moves and stays longer',
    { 'Room Number': 'L101' },
    { 'Room Number': 'L102', Departure: '3/11/2031' },
    `${there}, but with Room L101, as 03/05 - 03/09`,
  ],
  ['comes again', {}, { Arrival: '3/9/2031', Departure: '3/11/2031' }, undefined],
  ['has a namesake', { Email: 'a@b.test' }, { Email: 'c@d.test', Departure: '3/11/2031' }, undefined],
  ['has cancelled and booked anew', { Status: 'Cancelled' }, { Departure: '3/11/2031' }, undefined],
  ['has two numbers', { 'Confirmation #': 'N-1' }, { 'Confirmation #': 'N-2' }, undefined],
  ['has one number', {}, { 'Confirmation #': 'N-6', Departure: '3/11/2031' }, undefined],
  [
    'gets a number',
    {},
    { 'Confirmation #': 'N-3' },
    expect.stringMatching(`${there}, but with Confirmation # C\\d+`) as string,
  ],
  [
    'moves to another year',
    { 'Confirmation #': 'N-4' },
    { 'Confirmation #': 'N-4', Arrival: '3/5/2030' },
    `${there}, but as 03/05/2031 - 03/09/2031`,
  ],
])('a second row for a guest who %s is recognised as the same or another stay', async (name, first, second, reason) => {
  // The name of the case is part of the last name, so the cases don't find each other's guests.
  const row = { ...guest, 'Last Name': `who ${name}` };
  await importing('Guest', [{ ...row, ...first }]);
  expect(await reasons('Guest', [{ ...row, ...second }])).toEqual(reason ? [reason] : []);
});

const [ines, misspelt, tom] = [{}, { 'First Name': 'Inse' }, { 'First Name': 'Tom' }];
const inRoom = (number: string) => ({ 'Room Number': number });
const but = (what: string) => `${there}, but with ${what}`;
const later = { Arrival: '5/5/2041', Departure: '5/9/2041' };
/**
 * Each case lists the rows of the first workbook, those of the newer one, and what is told for
 * each newer row. The order is part of the test: in "has one more room" the new room L102 comes
 * before L101, and it must not claim the stay that belongs to the later row. In "has a mended
 * name" Tom is found as he is, which leaves the misspelt stay for Ines. A new stay gets the note
 * on billing if it has a room, and undefined if not.
 */
const newer: [string, ImportRow[], ImportRow[], (string | undefined)[]][] = [
  ['has another room', [inRoom('L101')], [inRoom('L102')], [but('Room L101')]],
  ['has another room and one more', [inRoom('L101')], ['L102', 'L103'].map(inRoom), [but('Room L101'), notBilled]],
  ['has one more room', [inRoom('L101')], ['L102', 'L101'].map(inRoom), [notBilled, there]],
  [
    'has two other rooms',
    ['L101', 'L102'].map(inRoom),
    ['L103', 'L104'].map(inRoom),
    [but('Room L101'), but('Room L102')],
  ],
  ['is for one more guest', [ines], [tom, ines], [undefined, there]],
  ['has a mended name', [misspelt, tom], [tom, ines], [there, but('First Name Inse')]],
  ['was counted by another house', [ines], [{ ...tom, ...later }], ['Ines Berg has the same confirmation number']],
];
/**
 * The first four cases are about rooms and are repeated without a confirmation number, where name
 * and days must be enough.
 */
const unnumbered = newer.slice(0, 4).map(([name, ...rest]) => [`without a number ${name}`, ...rest] as const);

test.each([...newer, ...unnumbered])(
  'a booking that %s in a newer workbook has one stay for each row',
  async (name, before, after, told) => {
    // The name of the case serves as its confirmation number, so no two cases share one.
    const number: ImportRow = name.startsWith('without') ? {} : { 'Confirmation #': name };
    // Every case gets a year of its own so that its stays don't overlap with others: the first is
    // in 2041, and the first without a number in 2048.
    const year = 2041 + [...newer, ...unnumbered].findIndex(([text]) => text === name);
    const rowOf = (row: ImportRow): ImportRow => ({
      ...guest,
      'Last Name': 'Berg',
      Arrival: `3/5/${year}`,
      Departure: `3/9/${year}`,
      ...number,
      ...row,
    });
    await importing('Guest', before.map(rowOf));
    const workbook = after.map(rowOf);
    const results = [];
    // A long workbook is sent in several requests, here with one row each.
    for (const row of workbook) {
      // The whole workbook goes along with the single row. Without it, the server couldn't know
      // that a later row fits an existing stay better.
      const { errors, successes } = await importing('Guest', [row], admin, workbook);
      // One row gives one result, either an error or a success, so the first of both lists is the
      // one.
      results.push([...errors!, ...successes!][0]!['Reason']);
    }
    expect(results).toEqual(told);
    // Sending the rows once more must refuse each of them, whatever was told the first time.
    for (const row of workbook) expect(await reasons('Guest', [row], admin, workbook)).toHaveLength(1);
  },
);

test('a stay that staff have entered is recognised, even after they have changed it', async () => {
  const row = { ...guest, 'Last Name': 'Desk' };
  await importing('Guest', [row]);
  // Removes the record that the import keeps about this stay. What remains looks like a stay that
  // staff have entered by hand.
  const forget = () => importedStays(store).remove(importedStays(store).by('name', 'ines desk')[0]!.id);
  // Read before the record is removed, because the ids of stay and contact are needed further
  // down.
  const [imported] = importedStays(store).by('name', 'ines desk');
  const { confirmationNumber } = stays(store).get(imported!.stayId)!;
  forget();
  // Without its record, the stay is found by name and days. The number in the reason is the one
  // the stay already had.
  expect(await reasons('Guest', [{ ...row, 'Confirmation #': 'D-1' }])).toEqual([
    `${there}, but with Confirmation # ${confirmationNumber}`,
  ]);
  // Has to be called again, since recognising the row has made a new record. If there were none,
  // `forget` itself would fail.
  forget();
  stays(store).update(imported!.stayId, { departure: '2031-03-15' });
  expect(await reasons('Guest', [row])).toEqual([`${there}, but as 03/05 - 03/15`]);
  forget();
  // Puts the old departure back, so the room is the only difference in the next row.
  stays(store).update(imported!.stayId, { departure: '2031-03-09' });
  expect(await reasons('Guest', [{ ...row, 'Room Number': 'L101' }])).toEqual([`${there}, but without Room`]);
  // This time the record is kept. The contact has another last name now, so the row is found
  // through what the import remembers.
  contacts(store).update(imported!.contactId!, { lastName: 'Front' });
  expect(await reasons('Guest', [{ ...row, 'Room Number': 'L101' }])).toEqual([`${there}, but without Room`]);
});

test('an imported guest whom staff have renamed and moved is found by the new name too', async () => {
  const row = { ...guest, 'Last Name': 'Lopes', 'Room Number': 'L101' };
  await importing('Guest', [row]);
  // The import's record links the old name to stay and contact, and is kept in this test.
  const { stayId, contactId } = importedStays(store).by('name', 'ines lopes')[0]!;
  contacts(store).update(contactId!, { lastName: 'Lopez-Diaz' });
  const otherRoom = rooms(store).by('LocationNumber', 'L102')[0]!.id;
  // Room and departure change together with the name. The row below has the new name but the old
  // room and days, so neither the old name nor the room can lead to the stay.
  stays(store).update(stayId, { roomId: otherRoom, departure: '2031-03-15' });
  expect(await reasons('Guest', [{ ...row, 'Last Name': 'Lopez-Diaz' }])).toEqual([expect.stringContaining(there)]);
});

test('a guest whom staff have entered gets another stay if both the days and the room differ', async () => {
  const row = { ...guest, 'Last Name': 'Lopez', 'Room Number': 'L101' };
  await importing('Guest', [row]);
  // Without the record, the stay counts as entered by staff.
  importedStays(store).remove(importedStays(store).by('name', 'ines lopez')[0]!.id);
  // The days overlap, but arrival, departure and room are all different, so this is taken as
  // another stay. The second import then finds the new one.
  const other = { ...row, 'Room Number': 'L102', Arrival: '3/7/2031', Departure: '3/11/2031' };
  expect(await reasons('Guest', [other])).toEqual([]);
  expect(await reasons('Guest', [other])).toEqual([there]);
});

test('buildings and rooms that staff have renamed are found by their names in the workbook', async () => {
  const sheets: Record<string, ImportRow[]> = {
    Building: [{ 'Building Name': 'Mill' }, { 'Building Name': 'Loft', 'Parent Building': 'Mill' }],
    Room: [{ 'Room Number': 'M1', Building: 'Mill' }],
    Guest: [{ ...guest, 'Last Name': 'Miller', 'Room Number': 'M1', Building: 'Mill' }],
  };
  // Imports just buildings and rooms. The row for Miller is held back until both have been
  // renamed.
  for (const [name, rows] of Object.entries(sheets).slice(0, 2)) expect(await reasons(name, rows)).toEqual([]);
  // The row names no building, but M1 exists only once and is therefore clear.
  const withoutBuilding = { ...guest, 'Last Name': 'Baker', 'Room Number': 'M1' };
  expect(await reasons('Guest', [withoutBuilding])).toEqual([]);
  const mill = listValues(store).by('valuename', 'Mill')[0]!;
  const room = rooms(store).by('LocationNumber', 'M1')[0]!;
  listValues(store).update(mill.id, { valuename: 'Old Mill' });
  rooms(store).update(room.id, { LocationNumber: 'Mill 1' });
  // Mill is found by its former name, and the reason gives the current one. Loft wasn't renamed,
  // but its row still names the parent by the old name.
  expect(await reasons('Building', sheets['Building']!)).toEqual([
    'This building is there already, as Old Mill',
    'This building is there already',
  ]);
  expect(await reasons('Room', sheets['Room']!)).toEqual(['This room is there already, as Mill 1']);
  // Both ways of naming the room must work with its old number, with the old building name and
  // without a building.
  expect(await reasons('Guest', [...sheets['Guest']!, { ...withoutBuilding, 'Last Name': 'Cook' }])).toEqual([]);
  // Baker came before the renaming, Miller and Cook after it, and all three are in the same room.
  expect(stays(store).by('roomId', room.id)).toHaveLength(3);
});

test('a guest with the same name and e-mail address is the same contact, whose fields are not changed', async () => {
  const row = { ...guest, 'Last Name': 'Twice', Email: 'Ines@example.test', 'Mobile Phone': '555 0100' };
  await importing('Guest', [row]);
  const [contact] = contacts(store).by('lastName', 'Twice');
  // Staff change the phone number and the last name. The next import must neither undo this nor
  // create a second contact.
  contacts(store).update(contact!.id, { MobilePhone: '555 0199', lastName: 'Twyce' });
  // The e-mail address differs from the first one just in a capital letter, which must not matter.
  // The row after it has another address, so it becomes another contact and gets no remark.
  const later = { ...row, Email: 'ines@example.test', Arrival: '2032-03-05', Departure: '2032-03-09' };
  expect(await remarks('Guest', [later, { ...later, Email: 'other@example.test', Arrival: '2032-03-07' }])).toEqual([
    'The contact stays as it is, with Last Name Twyce, with Mobile Phone 555 0199',
    undefined,
  ]);
  expect(stays(store).by('contactId', contact!.id)).toHaveLength(2);
  expect(contacts(store).get(contact!.id)!.MobilePhone).toBe('555 0199');
});

test('an imported past stay is checked out, unless the row has another status', async () => {
  const past = { ...guest, Arrival: '2020-03-05', Departure: '2020-03-09' };
  await importing('Guest', [
    { ...past, 'Last Name': 'Past' },
    { ...past, 'Last Name': 'Gone', Status: 'Cancelled' },
    { ...guest, 'Last Name': 'Next' },
  ]);
  // Takes the last contact with this name, in case there are others. Past has no status in its row
  // and is checked out because of its days, while Gone keeps the status from the workbook.
  const statuses = ['Past', 'Gone', 'Next'].map((name) => {
    const [contact] = contacts(store).by('lastName', name).slice(-1);
    return stays(store).by('contactId', contact!.id)[0]!.statusFlag;
  });
  expect(statuses).toEqual([StayStatus.checkedOut, StayStatus.cancelled, StayStatus.reserved]);
});

test("a row with an error gives its reason, leaves no data behind and doesn't stop the others", async () => {
  const before = contacts(store).size;
  const other = { ...guest, 'Last Name': 'Reed' };
  // Each entry has the cells that spoil an otherwise valid row, and the reason expected for it. 30
  // February doesn't exist, and 1 March lies before the arrival on 5 March.
  const faults: [ImportRow, string][] = [
    [{ Arrival: '2/30/2031' }, 'Arrival: "2/30/2031" is no date'],
    [{ Departure: '' }, '"Departure" is missing'],
    [{ Departure: '3/1/2031' }, 'The departure is before the arrival'],
    [{ 'First Name': '', 'Last Name': '' }, 'Enter a first or a last name'],
    [{ Company: 'Nobody Ltd' }, 'Company: "Nobody Ltd" is not known: enter it under Company'],
    [{ 'Room Type': 'Igloo' }, 'Room Type: "Igloo" is not known: enter it under Rooms, Manage Room Types'],
    [{ Notes: 'late' }, 'The template has no column "Notes"'],
  ];
  // The valid row comes last, so it is imported only if the faulty ones before it don't stop the
  // import.
  const rows = [...faults.map(([cells]) => ({ ...other, ...cells })), other];
  expect(await reasons('Guest', rows)).toEqual(faults.map(([, reason]) => reason));
  // One more contact, for the valid row. A refused row must not leave a contact behind, even if
  // its fault is found late.
  expect(contacts(store).size).toBe(before + 1);
});

// The column title has spaces and a small letter, which `Cells` ignores. The number 47912 counts
// days from 30 December 1899 and leads to the same date. With slashes the month comes first, with
// dots the day.
test.each(['2031-03-05', '03/05/31', '5.3.2031', '5-Mar-31', 'March 5, 2031', '3/5/2031 3:00 PM', 47912])(
  'the cell %s is read as 5 March 2031',
  (cell) => expect(new Cells({ ' arrival ': cell }).day('Arrival')).toBe('2031-03-05'),
);

test('the password of an import source is neither stored nor returned, and saving one ends the alert', async () => {
  const save = (body: object) => admin.call('/guestimport/saveImportCreds/', { propertyId: '7', ...body });
  expect((await save({ sourceId: '0' })).status).toBe(400);
  expect((await save({ sourceId: '1', username: 'desk' })).error).toBe('"Password" is missing');
  // The second body has the secret word in the user name. For this source the name must not be
  // shown or stored either, so the list of users is empty.
  for (const [body, shown] of [
    [{ sourceId: '1', username: 'desk', imprtpss: 'hush-hush' }, [{ value: 'desk' }]],
    [{ sourceId: '4', username: 'hush-hush' }, []],
  ] as const) {
    expect((await save(body)).status).toBe(200);
    expect((await admin.call('/guestimport/getImportUser/')).data).toEqual(shown);
    // Searches all stored credentials as one text, so the word is found in whatever field it might
    // end up.
    expect(JSON.stringify([...importCredentials(store).all()])).not.toContain('hush');
  }
  const [newest] = (await admin.call<{ startdate: string; passwordUpdated: string }[]>('/guestimport/getImportLog/'))
    .data;
  // The alert ends when the password was changed after the newest import began.
  expect(newest!.passwordUpdated > newest!.startdate).toBe(true);
});

test('an e-mail template needs a valid regular expression and belongs to its customer', async () => {
  // Changes the template with the id 1, which belongs to the first customer. The unclosed bracket
  // below is no valid pattern, while the template of the other user fails because the id isn't
  // theirs.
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
  // Compares just the fields that were sent, so others in the answer don't matter. The refused
  // attempts must have left no trace in it.
  expect(data[0]).toMatchObject(template('Name: (.+) '));
});
