/*
 * Checks the exports by their results: the workbook is read back with the library, and the CSV is
 * compared as text.
 */
import { read } from '@e965/xlsx';

import { csvOf, spreadsheetOf } from './spreadsheet';

test('a workbook keeps texts, numbers and days as what they are, under a name that a sheet may have', async () => {
  const day = new Date('2030-12-24');
  const file = await spreadsheetOf(
    [['=1+1', '01234', 'Łódź', -2.5, day]],
    'In/out [2030]: a name that is far too long',
  );
  const { SheetNames, Sheets } = read(await file.arrayBuffer(), { cellDates: true, UTC: true });
  // The characters `/`, `[`, `]` and `:` become spaces, and the name is cut after 31 characters.
  expect(SheetNames).toEqual(['In out  2030   a name that is f']);
  const cells = ['A1', 'B1', 'C1', 'D1', 'E1'].map(
    (at) => Sheets[SheetNames[0]!]![at] as { v: unknown; f?: string; w?: string },
  );
  // A cell that had become a formula would give `1+1` from `f`, without the equals sign.
  expect(cells.map(({ v, f }) => f ?? v)).toEqual(['=1+1', '01234', 'Łódź', -2.5, day]);
  expect(cells[4]!.w).toBe('12/24/2030');
});

test('no text of a CSV file starts a formula or leaves its cell', async () => {
  const text = await csvOf([['=1+1', ' @x', 'a,"b"', 'a;=b', -2.5, null, new Date('2030-12-24')]]).text();
  expect(text.replace('\ufeff', '')).toBe(`'=1+1,' @x,"a,""b""","a;=b",-2.5,,12/24/2030\r\n`);
});
