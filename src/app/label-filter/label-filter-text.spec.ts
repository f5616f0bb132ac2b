/*
 * Tests the text of a label filter and the check that its brackets nest, both on plain rows.
 */
import type { Label } from '../labels/label.model';
import { bracketedRows } from './bracketed-rows.model';
import { bracketsNest, type LabelFilterRow } from './label-filter.model';
import { labelFilterText } from './label-filter-text';

/**
 * Puts the names on the rows by position, since bracketedRows contains only label ids.
 */
const named = (rows: LabelFilterRow[], ...names: string[]) =>
  rows.map((row, index) => ({ ...row, tag: { tagName: names[index] } as Label }));
/**
 * Only users have names here, so a list value has to get its name from the label's own choices.
 */
const text = (...rows: LabelFilterRow[]) =>
  labelFilterText(rows, (field, id) => (field === 'valueuser' ? `user ${id}` : undefined));

it('describes a label filter as readable text', () => {
  expect(text(...named(bracketedRows(1, 2, 3), 'Number of Adults', 'Parking', 'VIP'))).toBe(
    '( Number of Adults > 1 And Parking ) Or NOT VIP',
  );
  const tag = { tagName: 'Pet', values: [{ tagvalueId: 4, valuename: 'Cat' }] } as Label;
  // Operator id 0 must be found like the others, although it is falsy. With operator 10, the
  // leftover 7 must not appear in the text.
  const cases: [LabelFilterRow, string][] = [
    [{ tag, tagValueTypeId: 4, valueOperatorId: 0, valuelist: 4 }, 'Pet = Cat'],
    [{ tag, tagValueTypeId: 9, valueOperatorId: 0, valueuser: 7 }, 'Pet = user 7'],
    [{ tag, tagValueTypeId: 3, valueOperatorId: 10, valueint: 7 }, 'Pet Empty'],
    [{ tag, tagValueTypeId: 2, valueOperatorId: 13, valuestring: 'nut' }, 'Pet LIKE "nut"'],
    [
      {
        tag,
        tagValueTypeId: 8,
        valueOperatorId: 5,
        valuedate: '2026-03-05T12:00:00Z',
        valuedatemax: '2026-03-07T12:00:00Z',
      },
      'Pet between 03/05/2026 and 03/07/2026',
    ],
  ];
  for (const [row, expected] of cases) expect(text(row)).toBe(expected);
});

it('detects a closing bracket without an opening one before it', () => {
  const rows = (...brackets: [open: number, close: number][]) =>
    bracketsNest(
      brackets.map(([numberOpenBrackets, numberCloseBrackets]) => ({ numberOpenBrackets, numberCloseBrackets })),
    );
  // The second case has as many closing as opening brackets, but starts by closing one. In the
  // third, one row opens and closes its own bracket.
  expect([rows([1, 0], [0, 1]), rows([0, 1], [1, 0]), rows([1, 1], [0, 0])]).toEqual([true, false, true]);
});
