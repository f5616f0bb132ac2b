import { read } from '@e965/xlsx';

import { csvOf, spreadsheetOf } from './spreadsheet';

test('a workbook keeps texts as texts and numbers as numbers, under a name that a sheet may have', async () => {
  const file = await spreadsheetOf([['=1+1', '01234', 'Łódź', -2.5]], 'In/out [2030]: a name that is far too long');
  const { SheetNames, Sheets } = read(await file.arrayBuffer());
  expect(SheetNames).toEqual(['In out  2030   a name that is f']);
  const cells = ['A1', 'B1', 'C1', 'D1'].map((at) => Sheets[SheetNames[0]!]![at] as { v: unknown; f?: string });
  expect(cells.map(({ v, f }) => f ?? v)).toEqual(['=1+1', '01234', 'Łódź', -2.5]);
});

test('no text of a CSV file starts a formula or leaves its cell', async () => {
  const text = await csvOf([['=1+1', ' @x', 'a,"b"', 'a;=b', -2.5, null]]).text();
  expect(text.replace('\ufeff', '')).toBe(`'=1+1,' @x,"a,""b""","a;=b",-2.5,\r\n`);
});
