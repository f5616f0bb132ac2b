import { utils, write } from '@e965/xlsx';

import { findDayFirst } from './guest-import.model';
import { readWorkbook } from './workbook';

test.each(['xlsx', 'biff8'] as const)('a workbook as an office makes it is read right: %s', (bookType) => {
  const sheet = utils.aoa_to_sheet([
    [],
    [' Name ', 'Arrival', 'Zip', 'Zip'],
    ['Ana', { t: 'n', v: 47912.6, z: 'm/d/yy h:mm' }, { t: 'n', v: 2110, z: '00000' }, '007', 'beside'],
    [],
    [' '],
    [{ t: 's', v: 'Bo', f: 'HYPERLINK("x")' }, '3/5/31', 10001],
  ]);
  const bytes = write(utils.book_new(sheet, 'Guest'), { type: 'array', bookType }) as ArrayBuffer;
  expect(readWorkbook(bytes)?.[0]?.rows).toEqual([
    { Name: 'Ana', Arrival: '2031-03-05', Zip: '02110', 'Zip D': '007', 'Column E': 'beside' },
    { Name: 'Bo', Arrival: '3/5/31', Zip: 10001 },
  ]);
});

test.each(['Name,Zip\nAna,1', 'PK\x03\x04 cut off', ''])('%j is no workbook', (text) =>
  expect(readWorkbook(new TextEncoder().encode(text).buffer)).toBeUndefined(),
);

test('a date with the day before the month is found, and nothing else is taken for one', () => {
  const others = ['3/25/2031', '4/3/2031', '25.3.2031', '2031-03-25', '25/3', '25-3-1', 25, '25/13/2031'];
  const rows = others.map((Arrival) => ({ Arrival }));
  expect(findDayFirst(rows)).toBeUndefined();
  for (const Arrival of ['25/3/2031', '31-12-26']) expect(findDayFirst([...rows, { Arrival }])).toBe(Arrival);
});
