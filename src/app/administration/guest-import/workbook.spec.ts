/*
 * Tests reading a guest list from a workbook and checking its rows. The workbooks are built in
 * memory, written to bytes and passed to readWorkbook, so each case goes through the real file
 * format. Features that the writer isn't asked for are patched into the finished file. The checks
 * for repeated guests and day-first dates work on plain row objects and need no file.
 */
import { CFB, utils, write } from '@e965/xlsx';

import { findDayFirst, findRepeated } from './guest-import.model';
import { readWorkbook } from './workbook';

test.each(['xlsx', 'biff8'] as const)('reads a %s workbook as office programs save it', (bookType) => {
  // The blank first line and the line with only a space must be skipped. The second "Zip" stands
  // in column D and becomes "Zip D", and "beside" has no header and becomes "Column E".
  const sheet = utils.aoa_to_sheet([
    [],
    [' Name ', 'Arrival', 'Zip', 'Zip'],
    ['Ana', { t: 'n', v: 47912.6, z: 'm/d/yy h:mm' }, { t: 'n', v: 2110, z: '00000' }, '007', 'beside'],
    [],
    [' '],
    [{ t: 's', v: 'Bo', f: 'HYPERLINK("x")' }, '3/5/31', 10001],
  ]);
  const bytes = write(utils.book_new(sheet, 'Guest'), { type: 'array', bookType }) as ArrayBuffer;
  // 47912.6 has a date format, so it becomes the day 2031-03-05 and loses its time. 2110 is shown
  // as 02110 and stays text to keep the zero, while 10001 stays a number. The typed text "3/5/31"
  // isn't converted.
  expect(readWorkbook(bytes)?.[0]?.rows).toEqual([
    { Name: 'Ana', Arrival: '2031-03-05', Zip: '02110', 'Zip D': '007', 'Column E': 'beside' },
    { Name: 'Bo', Arrival: '3/5/31', Zip: 10001 },
  ]);
});

test('reports a formula without a stored result, and reads no other value in its place', () => {
  const bytesOf = (address: object) => {
    const sheet = utils.aoa_to_sheet([
      ['Name', 'Address'],
      ['Ana', 'Quay 1'],
      ['Bo', address],
    ]);
    return write(utils.book_new(sheet, 'Guest'), { type: 'array', bookType: 'xlsx' }) as ArrayBuffer;
  };
  const f = 'B2&" b"';
  const read = (bytes: ArrayBuffer) => readWorkbook(bytes)!.map(({ rows, unsolved }) => [rows[1], unsolved])[0];
  // A formula cell of type "z" has no result, so the row gets no Address at all, and the cell is
  // named by its address: third line, second column, B3.
  expect(read(bytesOf({ t: 'z', f }))).toEqual([{ Name: 'Bo' }, 'B3']);
  expect(read(bytesOf({ t: 's', f, v: 'Quay 1 b' }))).toEqual([{ Name: 'Bo', Address: 'Quay 1 b' }, undefined]);
  // A stored 0 is a real result as long as the workbook doesn't request a recalculation.
  expect(read(bytesOf({ t: 'n', f: '1-1', v: 0 }))).toEqual([{ Name: 'Bo', Address: 0 }, undefined]);

  // The same 0 counts as unsolved once the workbook requests a recalculation. To add that request,
  // the file is opened as a package and the setting is inserted into workbook.xml.
  const book = CFB.read(new Uint8Array(bytesOf({ t: 'n', f, v: 0 })), { type: 'array' });
  const entry = CFB.find(book, '/xl/workbook.xml')!;
  const text = new TextDecoder().decode(Uint8Array.from(entry.content));
  const asking = text.replace('</workbook>', '<calcPr calcId="124519" fullCalcOnLoad="1"/></workbook>');
  CFB.utils.cfb_add(book, '/xl/workbook.xml', [...new TextEncoder().encode(asking)]);
  const written = new Uint8Array(CFB.write(book, { type: 'array', fileType: 'zip' }) as ArrayBuffer);
  expect(read(written.slice().buffer)?.[1]).toBe('B3');
});

// The first and last texts fail the signature check. The second starts with the right four bytes,
// so it gets as far as the library, whose error must turn into undefined.
test.each(['Name,Zip\nAna,1', 'PK\x03\x04 cut off', ''])('refuses %j, which is not a workbook', (text) =>
  expect(readWorkbook(new TextEncoder().encode(text).buffer)).toBeUndefined(),
);

test('finds several identical rows of one guest', () => {
  const columns = ['last name', 'Arrival', 'Room Number', 'Building', 'Email'];
  const row = { 'last name': 'Group', Arrival: '2031-03-05' };
  const others = [{ 'Room Number': 7 }, { 'Room Number': 7, Building: 'Annex' }, { Arrival: '2031-03-06' }];
  // Another room, building or arrival date makes a row differ from the plain one, so none of these
  // four rows counts as repeated.
  expect(findRepeated(columns, [row, ...others.map((cells) => ({ ...row, ...cells }))])).toBeUndefined();
  const withEmail = { ...row, Email: 'a@example.test' };
  // A missing e-mail address doesn't tell two rows apart, but two different addresses do.
  expect(findRepeated(columns, [row, withEmail])).toEqual({ guest: 'Group', count: 2 });
  expect(findRepeated(columns, [withEmail, { ...row, Email: 'b@example.test' }])).toBeUndefined();
});

test('finds a date with the day before the month, but no other text', () => {
  // None of these may be reported: 4/3/2031 can be read either way, 25/13/2031 has no possible
  // month, and the number 25 isn't text.
  const others = [
    '3/25/2031',
    '4/3/2031',
    '25.3.2031',
    '2031-03-25',
    '25/3',
    '25-3-1',
    25,
    '25/13/2031',
    '3/25/2031 14:00',
  ];
  const rows = others.map((Arrival) => ({ Arrival }));
  expect(findDayFirst(rows)).toBeUndefined();
  // Each date is added after the rows that must be ignored, so the search has to pass over them
  // and return the text unchanged.
  for (const Arrival of ['25/3/2031', '31-12-26', '25/03/2028 14:00', '31-12-2026T9:30:00 PM'])
    expect(findDayFirst([...rows, { Arrival }])).toBe(Arrival);
});
