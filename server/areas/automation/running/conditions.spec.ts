/*
 * Tests how the conditions of a rule are evaluated, in two stages. The first table checks single
 * conditions: old and new values go through `comparedValue`, as `conditionsHold` expects, and are
 * compared by one operator. The second checks how several rows combine through connectors and
 * brackets, with each row reduced to plain true or false. The last test covers an empty list.
 */
import { expect, test } from 'vitest';

import { Connector } from '../../../../src/app/automation/workflow-rule.model.ts';
import { LabelValueType as type } from '../../../../src/app/labels/label.model.ts';
import { ConditionOperator as operator } from '../../../../src/app/posts/surveys/survey.model.ts';
import { comparedValue, conditionsHold } from './conditions.ts';

const { yesNo, text, number, list, date } = type;

/** Evaluates a single condition for a value that has changed from `old` to `now`. */
const row = (valueType: number, [old, now]: [old: unknown, now: unknown], compared: object) =>
  conditionsHold([compared], () => ({
    type: valueType,
    old: comparedValue(old, valueType),
    new: comparedValue(now, valueType),
  }));

// The pairs are the old and the new value, where null or undefined means that there is none. Cases
// at the limits fix which operators include them: 5 is at least 5 but not greater than 5, and 7 is
// still between 5 and 7 while 8 isn't.
test.each<[name: string, holds: boolean, type: number, values: [unknown, unknown], compared: object]>([
  ['any value', true, text, [null, null], { oldvalueoperatorId: operator.any, newvalueoperatorId: operator.any }],
  ['changed', true, number, [1, 2], { newvalueoperatorId: operator.changed }],
  ['not changed', false, number, [2, 2], { newvalueoperatorId: operator.changed }],
  ['"No" where nothing was is no change', false, yesNo, [undefined, 0], { newvalueoperatorId: operator.changed }],
  ['from one value to another', true, list, [2, 3], equal('old', 'list', 2, equal('new', 'list', 3))],
  ['from another value', false, list, [1, 3], equal('old', 'list', 2, equal('new', 'list', 3))],
  ['"No" equals a label that nobody has set', true, yesNo, [1, undefined], equal('new', 'bool', 0)],
  ['texts without regard to case', true, text, [null, 'Suite '], equal('new', 'string', 'suite')],
  ['a moment by its day', true, date, [null, '2024-03-05T12:00:00Z'], equal('new', 'date', '2024-03-05')],
  ['empty is unequal', true, text, ['a', null], { newvalueoperatorId: operator.notEqual, newvaluestring: 'a' }],
  ['empty is not less', false, number, [3, null], { newvalueoperatorId: operator.less, newvaluenumber: 5 }],
  ['0 is less', true, number, [3, 0], { newvalueoperatorId: operator.less, newvaluenumber: 5 }],
  ['at least, at the limit', true, number, [3, 5], { newvalueoperatorId: operator.atLeast, newvaluenumber: 5 }],
  ['greater, at the limit', false, number, [3, 5], { newvalueoperatorId: operator.greater, newvaluenumber: 5 }],
  ['between, at the upper limit', true, number, [0, 7], between(5, 7)],
  ['between, above it', false, number, [0, 8], between(5, 7)],
  ['empty', true, text, ['a', ''], { newvalueoperatorId: operator.empty }],
  ['still a value', true, number, [5, 5], { newvalueoperatorId: operator.unchanged, newvaluenumber: 5 }],
  ['one of several', true, text, [null, 'B'], { newvalueoperatorId: operator.in, newvalueinsearch: 'a, b' }],
  ['part of a text', true, text, [null, 'Sea view'], { newvalueoperatorId: operator.like, newvaluestring: 'VIEW' }],
  ['NOT', false, text, ['a', ''], { newvalueoperatorId: operator.empty, negation: 1 }],
])('a condition is evaluated correctly: %s', (_name, holds, valueType, values, compared) => {
  expect(row(valueType, values, compared)).toBe(holds);
});

/**
 * Builds a condition on one side of the change: `equal('new', 'bool', 0)` sets
 * `newvalueoperatorId` and `newvaluebool`. `more` adds the other side, so that a single row
 * demands both, e.g. from 2 to 3.
 */
function equal(side: 'old' | 'new', kind: string, value: unknown, more = {}) {
  return { [`${side}valueoperatorId`]: operator.equal, [`${side}value${kind}`]: value, ...more };
}

function between(least: number, most: number) {
  return { newvalueoperatorId: operator.between, newvaluenumber: least, newvaluenumbermax: most };
}

/** Converts an expression such as "1 or 0 and ( 0 or 1 )" to condition rows. 1 stands for a row that is true. */
function rowsOf(expression: string) {
  const rows: {
    /**
     * Carries the 1 or 0 of the expression instead of a real field id. The test below reads it
     * back as the field's value.
     */
    changedfieldId: number;
    connectorId: number;
    numberopenbrackets: number;
    numberclosebrackets: number;
  }[] = [];
  // Connector and opening brackets come before their row in the text, so they are kept here until
  // the next 1 or 0 is read.
  let [connectorId, numberopenbrackets]: [number, number] = [Connector.and, 0];
  for (const word of expression.split(' ')) {
    if (word === 'or') connectorId = Connector.or;
    else if (word === '(') numberopenbrackets++;
    else if (word === ')') rows.at(-1)!.numberclosebrackets++;
    else if (word !== 'and') {
      // For "0 and ( 1 or 1 ) or 1" this gives four rows: the second has an opening bracket, the
      // third has "or" and a closing bracket, and the last has "or" alone. The first row gets
      // "and" although nothing precedes it.
      rows.push({ changedfieldId: Number(word), connectorId, numberopenbrackets, numberclosebrackets: 0 });
      // Without this reset, an "or" or a bracket would also apply to the rows that follow.
      [connectorId, numberopenbrackets] = [Connector.and, 0];
    }
  }
  return rows;
}

// "and" binds more strongly than "or": "1 or 0 and 0" is true, whereas reading strictly from left
// to right would make it false.
test.each([
  ['1', true],
  ['1 and 0', false],
  ['0 or 1', true],
  ['1 or 0 and 0', true],
  ['0 and 0 or 1', true],
  ['( 1 or 0 ) and 0', false],
  ['1 and ( 0 or ( 1 and 1 ) )', true],
  ['1 and ( 0 or ( 1 and 0 ) )', false],
  ['0 and ( 1 or 1 ) or 1', true],
  // The editor only checks that there are as many closing as opening brackets, not their order.
  ['1 ) and ( 1', true],
  ['1 ) and ( 0', false],
])('the expression "%s" is %s', (expression, holds) => {
  // Returns the row's own digit as the new value. Since each row asks for a value equal to 1, a 1
  // holds and a 0 fails.
  const valueOf = (field: { changedfieldId: number }) => ({
    type: number,
    old: null,
    new: comparedValue(field.changedfieldId, number),
  });
  const rows = rowsOf(expression).map((row) => ({ ...row, newvalueoperatorId: operator.equal, newvaluenumber: 1 }));
  expect(conditionsHold(rows, valueOf)).toBe(holds);
});

// The callback has to be passed, but its nulls don't affect the result, as there is no row to
// evaluate.
test('without conditions, a rule always applies', () => {
  expect(conditionsHold([], () => ({ type: null, old: null, new: null }))).toBe(true);
});
