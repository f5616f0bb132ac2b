/*
 * Checks the rules that decide whether a label filter is complete, and the form in which its rows
 * are stored. The functions under test work only on the rows passed in, so each case needs nothing
 * but plain objects. The table of rows covers the needed values; the other tests cover bracket
 * totals and the defaults of stored lines.
 */
import { LabelValueType as type } from '../labels/label.model';
import { bracketValidation, filterLines, labelFilterValidation, type LabelFilterRow } from './label-filter.model';

test.each<[row: LabelFilterRow, valid: boolean]>([
  [{}, false],
  [{ tagValueTypeId: type.yesNo }, true],
  [{ tagValueTypeId: type.number, valueOperatorId: 0, valueint: 0 }, true],
  [{ tagValueTypeId: type.number, valueOperatorId: 5, valueint: 1 }, false],
  [{ tagValueTypeId: type.number, valueOperatorId: 5, valueint: 1, valueintmax: 3 }, true],
  [{ tagValueTypeId: type.text, valueOperatorId: 13, valuestring: '  ' }, false],
  [{ tagValueTypeId: type.text, valueOperatorId: 10 }, true],
  [{ tagValueTypeId: type.list, valueOperatorId: 0 }, false],
  [{ tagValueTypeId: type.date, valueOperatorId: 5, valuedatemax: '2026-03-05' }, false],
  [{ tagValueTypeId: type.company, valueOperatorId: 0 }, true],
  [{ tagValueTypeId: type.document, valueOperatorId: 0 }, true],
])('a filter with the row %o is valid: %s', (row, valid) => {
  // The complete row comes first, so a failing second row must be found too.
  const complete = { tagValueTypeId: type.yesNo };
  expect(labelFilterValidation([complete, row]).status).toBe(valid);
});

test('compares the total numbers of opening and closing brackets', () => {
  const rows = (...brackets: [open: number, close: number][]) =>
    brackets.map(([numberOpenBrackets, numberCloseBrackets]) => ({ numberOpenBrackets, numberCloseBrackets }));
  expect(bracketValidation(rows([2, 0], [0, 1], [0, 1])).status).toBe(true);
  // The totals are 1 and 1, so this passes although a bracket closes before one opens;
  // `bracketsNest` covers the order.
  expect(bracketValidation(rows([0, 1], [1, 0])).status).toBe(true);
  // The empty row counts as 0 on both sides, which leaves 2 against 0.
  expect(bracketValidation([...rows([2, 0]), {}]).message).toMatch(/must match/);
});

test('rows for a stored record get line numbers and default values', () => {
  const lines = filterLines([
    { tagId: 3, tagValueTypeId: type.yesNo },
    { connectorId: 2, tagId: 5, tagValueTypeId: type.text },
  ]);
  const zeros = { negation: 0, numberOpenBrackets: 0, numberCloseBrackets: 0 };
  expect(lines).toMatchObject([
    { ...zeros, linenumber: 1, connectorId: 0, valuebool: true },
    { ...zeros, linenumber: 2, connectorId: 2, valuebool: null },
  ]);
});
