/*
 * Checks the feature's plain functions and classes directly, without a component or a server. The
 * cases cover chart types, the catalogue, link addresses, and the sorting, export and scrolling of
 * tables.
 */
import { chartType } from './report-card.model';
import { offeredTo } from './report.model';
import { safeAddress } from './result/drill-down';
import { TableRows } from './result/table-rows';
import { inView } from './result/viewport';

// The text is cut at the first " c", so "Stacked Column Chart" leaves just "stacked". Names
// without a cut keep their spaces.
test.each([
  ['Horizontal Bar Chart', 'horizontalBar'],
  ['Polar Area Chart', 'polarArea'],
  ['Stacked Column Chart', 'stacked'],
  ['Table', 'table'],
  ['Horizontal Bar', 'horizontal bar'],
  ['', undefined],
])('a report of the type "%s" gets the chart type "%s"', (name, type) => {
  expect(chartType(name)).toBe(type);
});

test("the catalogue contains reports for everybody and for the user's departments", () => {
  // The text '3' must match the number 3, and 13 must not match "1,3".
  const entries = Object.entries({ alpha: undefined, Zeta: ['3'], nobody: [], others: [13] }).map(
    ([reportname, departmentIds]) => ({ reportId: 1, reportframeworkId: 1, reportname, departmentIds }),
  );
  const names = (departments?: string) => offeredTo(departments, entries).map(({ reportname }) => reportname);
  expect([names('1,3'), names()]).toEqual([['Zeta', 'alpha'], ['alpha']]);
});

test('a drill-down rejects addresses that would run scripts in the console', () => {
  // URL parsers drop leading spaces and line breaks and ignore the case of the scheme, so the
  // second address is also a script.
  for (const address of ['javascript:alert(1)', ' JaVa\nScript:alert(1)', 'data:text/html,x'])
    expect(safeAddress(address)).toBeUndefined();
  expect(safeAddress('/main/task/3')).toBe(`${location.origin}/main/task/3`);
  expect(safeAddress('https://example.test/a')).toBe('https://example.test/a');
});

test('a table is exported in the order on the screen, and dates are sorted by time', () => {
  // Sorted as text, 01/05/2031 would come before 12/24/2030. The empty date belongs at the end.
  const rows = [
    { Due: '01/05/2031', Total: 2.5, id: 1 },
    { Due: '', Total: 0 },
    { Due: '12/24/2030', Total: 1000 },
  ];
  const totals = { Due: 'Total', Total: 1002.5 };
  const table = new TableRows(['Due', 'Total'], rows, { moneyColumns: ['Total'], totals });
  table.list.sortBy('Due');
  expect(table.cells()).toEqual([
    ['Due', 'Total'],
    [new Date('2030-12-24'), 1000],
    [new Date('2031-01-05'), 2.5],
    ['', 0],
    ['Total', 1002.5],
  ]);
  expect(table.texts()[1]).toEqual(['12/24/2030', '$1,000.00']);
});

test('a table draws all visible rows and few others, at every scroll position', () => {
  const [count, size, room] = [1000, 36, 500];
  // 17 and 36 have no common factor, so the offsets reach each possible position within a row.
  // About 14 rows fit into the room, which leaves some ten for the margins.
  for (let offset = 0; offset <= count * size - room; offset += 17) {
    const drawn = inView(() => ({ count, size, room, offset }), 5)();
    expect(drawn[0]! * size).toBeLessThanOrEqual(offset);
    expect((drawn.at(-1)! + 1) * size).toBeGreaterThanOrEqual(offset + room);
    expect(drawn.length).toBeLessThan(25);
  }
});
