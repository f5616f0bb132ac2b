/*
 * Tests the path from column data through `DataSet` and a layout to the text of the cells, and
 * from there to exports. Most tests build a sheet from a slice and compare its lines, with the
 * cells joined by "|". Changes by the user are imitated by passing the slice that `toggled`
 * returns to a new sheet.
 */
import type { Member, PivotColumn, Slice } from '../../pivot.model';
import { CompactSheet } from './compact-sheet';
import { DataSet } from './data-set';
import { exported, printedPage } from './exports';
import { flatSheet } from './flat-sheet';
import type { Sheet } from './sheet';
import { moved } from './slice';

/**
 * Stores each distinct value once, in order of first appearance, and refers to it by index. The
 * houses B, A, A, A, null become the members B, A, null with the codes 0, 1, 1, 1, 2.
 */
function column(uniqueName: string, type: PivotColumn['type'], values: Member[]): PivotColumn {
  const members = [...new Set(values)];
  return { uniqueName, type, members, codes: values.map((value) => members.indexOf(value)) };
}
/**
 * The 8 is the time zone offset in hours. It moves 17:00 UTC on 2030-12-31 to 01:00 on 2031-01-01,
 * so that record counts for the later day.
 */
const dataOf = (...fields: PivotColumn[]) => new DataSet({ count: fields[0]!.codes.length, fields }, 8);

/**
 * Each position across the four lists is one record. The last record has neither a house nor a
 * price, which covers blank groups and empty cells.
 */
const data = dataOf(
  column('House', 'text', ['B', 'A', 'A', 'A', null]),
  column('Room', 'text', ['1', '10', '9', '9', '1']),
  column('Day', 'date', ['2030-12-31', '2031-01-01', '2030-12-31T17:00:00Z', '2030-12-31', '2030-12-31']),
  column('Price', 'money', [1000, 0.1, 0.2, 5, null]),
);
const fields = (...names: string[]) => names.map((uniqueName) => ({ uniqueName }));
const slice: Slice = { rows: fields('House', 'Room'), columns: fields('Day'), measures: fields('Price') };

const compact = (of: Slice, set = data) => new CompactSheet(set, set.select(of), of, {});
const upTo = (count: number) => [...Array(count).keys()];
const lines = (sheet: Sheet) =>
  upTo(sheet.lineCount).map((line) =>
    upTo(sheet.columnCount)
      .map((at) => sheet.cell(line, at).text)
      .join('|'),
  );

// Room 9 comes before 10 although both are text. The blank house has a line with empty cells
// instead of $0.00, because a measure without any value gives null.
test('lists groups before their subgroups and blank members last, and converts points in time to days', () => {
  const sheet = compact(slice);
  expect(upTo(4).map((at) => sheet.head(0, at).text)).toEqual(['', '12/31/2030', '01/01/2031', 'Grand Total']);
  expect(lines(sheet)).toEqual([
    'A|$5.00|$0.30|$5.30',
    '9|$5.00|$0.20|$5.20',
    '10||$0.10|$0.10',
    'B|$1,000.00||$1,000.00',
    '1|$1,000.00||$1,000.00',
    '(blank)|||',
    '1|||',
    'Grand Total|$1,005.00|$0.30|$1,005.30',
  ]);
});

// Column 3 is the grand total, after the first column and two days. Only group A is folded, so B
// keeps its line for room 1. The excluded day also takes away the record given as a point in time,
// which lowers A from $5.30 to $5.00.
test('combines collapsed groups, sorting by a measure, and filters', () => {
  const folded = compact(slice).cell(0, 0).fold!.toggled();
  const ascending = compact(folded).head(1, 3).sort!.toggled();
  const descending = compact(ascending).head(1, 3).sort!.toggled();
  const filtered = { ...descending, columns: [{ uniqueName: 'Day', filter: { exclude: ['2031-01-01'] } }] };
  expect(lines(compact(filtered))).toEqual([
    'B|$1,000.00|$1,000.00',
    '1|$1,000.00|$1,000.00',
    'A|$5.00|$5.00',
    '(blank)||',
    '1||',
    'Grand Total|$1,005.00|$1,005.00',
  ]);
});

// The blank price isn't counted, so the average is 1005.30 / 4 = 251.325, shown as $251.33. A text
// field has no sum: the measure falls back to the first calculation it allows, the count, which
// gives 5 for the five rooms.
test.each([
  ['Price', 'average', '$251.33'],
  ['Price', 'min', '$0.10'],
  ['Price', 'max', '$1,000.00'],
  ['Price', 'count', '4'],
  ['Room', 'distinctcount', '3'],
  ['Room', 'sum', '5'],
])('calculates the measure "%s" with "%s" as %s', (uniqueName, aggregation, text) => {
  expect(lines(compact({ measures: [{ uniqueName, aggregation }] }))).toEqual([`Grand Total|${text}`]);
});

// Room 9 appears twice because records aren't grouped here. The record without a price comes last
// although the order is ascending, and the empty separator gives $1000.00 without a comma.
test('the flat layout has a line for each record, and a line with the totals', () => {
  const flat = {
    rows: fields('Room'),
    measures: fields('Price'),
    flatSort: [{ uniqueName: 'Price', sort: 'asc' as const }],
  };
  expect(lines(flatSheet(data, data.select(flat), flat, { thousandsSeparator: '' }))).toEqual([
    '10|$0.10',
    '9|$0.20',
    '9|$5.00',
    '1|$1000.00',
    '1|',
    'Grand Total|$1005.30',
  ]);
});

// Only members of fields that exist are reported. The field "Gone" is passed over with its filter,
// and the missing date is written as it would be shown in the table.
test("reports members in filters that don't exist in the data", () => {
  const filtered = (uniqueName: string, filter: object) => ({ uniqueName, filter });
  const named = {
    rows: [filtered('House', { members: ['A', 'Mill', ''] }), filtered('Gone', { members: ['1'] })],
    columns: [filtered('Day', { exclude: ['2031-01-01', '2031-02-03'] })],
    reportFilters: [filtered('Room', { exclude: ['1'] })],
  };
  expect(data.missing(named)).toEqual(['House "Mill"', 'Day "02/03/2031"']);
});

// The text in `columns` is read as an empty list. The room is found among the filters, so it moves
// with its filter and its caption instead of starting as a new entry. Two records have room 9 but
// give one line, and without measures there is no total.
test('a stored definition with unknown or invalid parts can be used, and keeps its unknown parts', () => {
  const room = { uniqueName: 'Room', filter: { members: ['9'] }, caption: 'Unit' };
  const stored = {
    rows: [{ uniqueName: 'Gone' }],
    columns: 'none',
    reportFilters: [room],
    drills: [1],
  } as unknown as Slice;
  const changed = moved(stored, { uniqueName: 'Room' }, undefined, 'rows', 0, 'count');
  expect(changed).toMatchObject({ rows: [room, { uniqueName: 'Gone' }], reportFilters: [], drills: [1] });
  expect(lines(compact(changed))).toEqual(['9']);
});

// The markup is put both in a member and in the name of the report, since both end up in the file.
// The 3,001 columns are the 3,000 members of B and the first column.
test('an export escapes HTML, and a report that is too large is refused', async () => {
  const marked = compact({ rows: fields('Name') }, dataOf(column('Name', 'text', ['<img src=x>'])));
  expect(await (await exported(marked, 'html', '<b>')).file.text()).not.toMatch(/<img|<b>/);
  const many = dataOf(column('A', 'number', upTo(3000)), column('B', 'number', upTo(3000)));
  await expect(exported(compact({ rows: fields('A'), columns: fields('B') }, many), 'csv', 'x')).rejects.toThrow(
    '3,000 lines of 3,001 columns are too many',
  );
});

// The joined tables must contain each day once and in order, so no column is lost or repeated
// where one table ends. The prices 0 to 29 add up to 435, which stands in the last table.
test('a report that is wider than the paper is printed in several tables, each with the first column', () => {
  const days = upTo(30).map((day) => `Day ${day + 10}`);
  const houses = days.map(() => 'Mill');
  const wide = dataOf(column('House', 'text', houses), column('Day', 'text', days), column('Price', 'money', upTo(30)));
  const sheet = compact({ rows: fields('House'), columns: fields('Day'), measures: fields('Price') }, wide);
  const tables = printedPage(sheet, 'Wide').split('<table>').slice(1);
  expect(tables.map((table) => table.includes('Mill'))).toEqual([true, true, true]);
  expect(tables.join().match(/Day \d+/g)).toEqual(days);
  expect(tables[2]).toContain('$435.00');
});
