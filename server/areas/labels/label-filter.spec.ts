/*
 * Tests the label filter from the sent rows to the result for one sample record. The helpers send
 * each filter through `readPlain` first, so defaults, conversions and refusals of the form are
 * tested together with the logic. The cases cover comparisons by type, days with time zones, the
 * precedence of connectors and brackets, and invalid input.
 */
import { expect, test } from 'vitest';

import { LabelValueType as type, type LabelValue } from '../../../src/app/labels/label.model.ts';
import { readPlain } from '../../platform/fields.ts';
import { labelFilter, labelTest } from './label-filter.service.ts';

const [yes, text, number, choice, day, photo, contact] = [1, 2, 3, 4, 5, 6, 7];
/**
 * The numbers are written out instead of imported, so a changed number in the service makes cases
 * here fail.
 */
const operator = { '=': 0, '>': 1, '>=': 2, '<': 3, '<=': 4, '><': 5, empty: 10, like: 13 };

/**
 * There is no value for `photo`, `contact` or label 99, which the cases for missing values rely
 * on. The number is 0, to show that it isn't taken for empty.
 */
const entity: LabelValue[] = [
  { tagId: yes, valuebool: 1 },
  { tagId: text, valuestring: 'Gate 50% blue_door' },
  { tagId: number, valueint: 0 },
  { tagId: choice, valuelist: 31 },
  { tagId: day, valuedate: '2024-03-05' },
];

const row = (tagId: number, tagValueTypeId: number, more: object = {}) => ({ tagId, tagValueTypeId, ...more });
const testOf = (sent: unknown) => labelTest(readPlain(labelFilter, sent));
/**
 * Needs at least one row, since a filter without rows gives no test to call.
 */
const holds = (...rows: object[]) => testOf(rows)!(entity);
/** A row that is true and a row that is false. */
const [T, F] = [row(yes, type.yesNo), row(yes, type.yesNo, { negation: 1 })];
/**
 * A connector joins its row to the row before it, so it is spread into the later one of two rows.
 */
const and = { connectorId: 1 };
const or = { connectorId: 2 };

test('a filter row compares values by the type of its label', () => {
  // The less obvious cases: a yes/no row ignores the operator `empty`, `%` is an ordinary
  // character for "like", a range includes both its ends, and "equal" with null finds a missing
  // value.
  const cases: [row: object, expected: boolean][] = [
    [row(yes, type.yesNo, { valueOperatorId: operator.empty }), true],
    [row(99, type.yesNo), false],
    [row(text, type.text, { valuestring: ' gate 50% BLUE_DOOR ' }), true],
    [row(text, type.text, { valueOperatorId: operator.like, valuestring: '50% b' }), true],
    [row(text, type.text, { valueOperatorId: operator.like, valuestring: 'g%r' }), false],
    [row(text, type.text, { valueOperatorId: operator.like, valuestring: 'blueXdoor' }), false],
    [row(number, type.number, { valueint: 0 }), true],
    [row(number, type.number, { valueOperatorId: operator.empty, valueint: 7 }), false],
    [row(number, type.number, { valueOperatorId: operator['><'], valueint: '0', valueintmax: 3 }), true],
    [row(number, type.number, { valueOperatorId: operator['><'], valueint: -3, valueintmax: 0 }), true],
    [row(number, type.number, { valueOperatorId: operator['>'], valueint: 0 }), false],
    [row(99, type.number, { valueOperatorId: operator['<'], valueint: 5 }), false],
    [row(choice, type.list, { valuelist: '31' }), true],
    [row(choice, type.list, { valueOperatorId: operator['='], emptycheck: 1, valuelist: 31 }), false],
    [row(photo, type.image, { valueOperatorId: operator.empty }), true],
    [row(photo, type.image, { valueOperatorId: operator['='] }), false],
    [row(contact, type.contact, { valueOperatorId: operator['='], valuecontact: null }), true],
  ];
  for (const [given, expected] of cases) expect(holds(given), JSON.stringify(given)).toBe(expected);
});

test('a day in a filter is the same day in every time zone', () => {
  // Noon at +13:00 is still 23:00 on March 4 in UTC. A conversion to UTC would give the wrong day,
  // so the day must come from another reading of the text.
  for (const valuedate of [
    '2024-03-05T12:00:00-10:00',
    '2024-03-05T12:00:00+13:00',
    '2024-03-05T17:00:00.000Z',
    '2024-03-05',
  ]) {
    expect(holds(row(day, type.date, { valuedate })), valuedate).toBe(true);
    // "Equal" alone wouldn't cover the order of days. The range from a day to the same day shows
    // that both ends count.
    expect(holds(row(day, type.date, { valuedate, valueOperatorId: operator['<'] })), valuedate).toBe(false);
    expect(
      holds(row(day, type.date, { valuedate, valuedatemax: valuedate, valueOperatorId: operator['><'] })),
      valuedate,
    ).toBe(true);
  }
});

test('"And" binds more strongly than "Or", brackets come before both, and "NOT" applies to its row only', () => {
  const open = { numberOpenBrackets: 1 };
  const close = { numberCloseBrackets: 1 };
  // The first two cases differ in their brackets only: `T or T and F` is true, but `(T or T) and
  // F` is false. In the third, `(not T or T)` is true, whereas a "NOT" for the whole bracket would
  // make it false. The last one nests two brackets that open on the same row.
  const cases: [rows: object[], expected: boolean][] = [
    [[T, { ...T, ...or }, { ...F, ...and }], true],
    [
      [
        { ...T, ...open },
        { ...T, ...or, ...close },
        { ...F, ...and },
      ],
      false,
    ],
    [
      [
        { ...T, negation: 1, ...open },
        { ...T, ...or, ...close },
      ],
      true,
    ],
    [
      [
        { ...F, numberOpenBrackets: 2 },
        { ...F, ...or, ...close },
        { ...T, ...or, ...close },
        { ...T, ...and },
      ],
      true,
    ],
  ];
  for (const [rows, expected] of cases) expect(holds(...rows), JSON.stringify(rows)).toBe(expected);
  expect(testOf({ labels: [F] })!(entity)).toBe(false);
  // If the empty list gave a test, `??` would pass it on and the check would fail, so both inputs
  // are covered.
  expect(testOf([]) ?? testOf(undefined)).toBeUndefined();
});

test('an invalid filter is refused with an error message', () => {
  const brackets = /brackets in the Label Filter must match/;
  expect(() => holds({ ...T, numberOpenBrackets: 2 }, { ...T, ...and, numberCloseBrackets: 1 })).toThrow(brackets);
  // The counts match here, one open and one closed, but the order is wrong: the closing bracket is
  // left over after the first row.
  expect(() => holds({ ...T, numberCloseBrackets: 1 }, { ...T, ...and, numberOpenBrackets: 1 })).toThrow(brackets);
  expect(() => holds(row(number, type.number, { valueOperatorId: operator['><'], valueint: 1 }))).toThrow(
    'No value entered',
  );
  // This is refused while the row is read, before any test is built.
  expect(() => holds(row(day, type.date, { valuedate: 'tomorrow' }))).toThrow('must be a date');
  expect(() => testOf('everything')).toThrow('must be a record');
});
