/*
 * Tests the conditions of sub-questions in two steps: first single operators against many answers,
 * then whole expressions with brackets and joints, where the answer stays the same.
 */
import { checkCondition, type ParentAnswer } from './check-condition';
import { Combinator, ConditionOperator, type SubQuestionCondition } from './survey.model';

test.each<[keyof typeof ConditionOperator, (number | string)[], ParentAnswer[], ParentAnswer[]]>([
  ['any', [], ['a', 0, [2]], ['', null, []]],
  ['empty', [], [undefined, '', []], ['0', [1]]],
  ['equal', [5], [5, '5', ' 5.0 ', [1, 5]], ['five', null, [1]]],
  ['equal', ['2'], [2], [[2]]],
  ['equal', ['Yes'], ['Yes'], ['yes', 'Yes ']],
  ['notEqual', [5], [null, 'abc', 4], [5, [4]]],
  ['greater', [10], ['11'], ['9', 'abc', null, '', [11]]],
  ['less', ['b'], ['a', 'B'], ['b', 'ba']],
  ['between', [3, 7], [5], [3, 7]],
  ['atLeast', ['2030-03-05T00:00:00.000Z'], [{ day: '2030-03-05' }], [{ day: '2030-03-04' }, null]],
  ['like', ['a'], [], ['a']],
])('the operator "%s" with %j is met by %j, but not by %j', (name, [value, maxvalue], holding, failing) => {
  const holds = (answer: ParentAnswer) =>
    checkCondition([{ operatorId: ConditionOperator[name], value, maxvalue }], answer);
  // Filtering both lists together must leave exactly the first one, in its order. For "like" that
  // is nothing, because an ignored condition leaves an empty expression, which isn't met.
  expect([...holding, ...failing].filter(holds)).toEqual(holding);
});

/** Builds conditions from an expression. T is met, F isn't, and X is a condition that is ignored. */
function rows(expression: string): SubQuestionCondition[] {
  const operators = { T: ConditionOperator.any, F: ConditionOperator.empty, X: ConditionOperator.like };
  // A missing joint gives an undefined combinator. This does no harm in the first condition, whose
  // joint isn't read, but it makes "T T" invalid.
  return [...expression.matchAll(/([|&]?) ?(\(*)([TFX])(\)*)/g)].map(([, joint, open, test, close]) => ({
    combinator: { '|': Combinator.or, '&': Combinator.and }[joint!],
    openBrackets: open!.length,
    operatorId: operators[test as 'T'],
    closeBrackets: close!.length,
  }));
}

test.each([
  ['', false],
  ['T | F & F', true],
  ['(T | F) & F', false],
  ['F & F | T', true],
  ['((T | F) & T) & T', true],
  ['X & T', true],
  ['(X | T)', false],
  ['T | (T', false],
  ['T T', false],
])('evaluates "%s" as %s', (expression, expected) => {
  // An ignored condition takes its brackets with it: "(X | T)" becomes "T)", and the bracket left
  // over makes it false.
  expect(checkCondition(rows(expression), 'a')).toBe(expected);
});
