import { Combinator, ConditionOperator as operator, type SubQuestionCondition } from './survey.model';

/** The answer to the parent question: the selected levels, or a single value. A date is given as its day, "YYYY-MM-DD". */
export type ParentAnswer = readonly unknown[] | string | number | { day: string } | null | undefined;

type Token = boolean | 'and' | 'or' | '(' | ')' | 'unreadable';

/** Whether a sub-question is asked. "And" has precedence over "Or". With an invalid expression, the question is not asked. */
export function checkCondition(conditions: readonly SubQuestionCondition[] | undefined, answer: ParentAnswer): boolean {
  const tokens = (conditions ?? [])
    .map((row) => ({ row, holds: Array.isArray(answer) ? testList(row, answer) : testValue(row, answer) }))
    .filter(({ holds }) => holds !== undefined)
    .flatMap(({ row, holds }, index): Token[] => [
      ...(index ? [joints[Number(row.combinator)] ?? 'unreadable'] : []),
      ...Array<Token>(Number(row.openBrackets) || 0).fill('('),
      holds!,
      ...Array<Token>(Number(row.closeBrackets) || 0).fill(')'),
    ]);
  return readAlternatives(tokens) === true && !tokens.length;
}

const joints: Record<number, Token | undefined> = { [Combinator.or]: 'or', [Combinator.and]: 'and' };

/** Evaluates the expression at the start of `tokens` and removes it from them. Undefined if it is invalid. */
function readAlternatives(tokens: Token[]): boolean | undefined {
  let [anyHeld, allHold] = [false, true];
  for (;;) {
    const token = tokens.shift();
    const operand = token === '(' ? readAlternatives(tokens) : token;
    if (typeof operand !== 'boolean' || (token === '(' && tokens.shift() !== ')')) return undefined;
    allHold &&= operand;
    if (tokens[0] !== 'and' && tokens[0] !== 'or') return anyHeld || allHold;
    if (tokens.shift() === 'or') [anyHeld, allHold] = [anyHeld || allHold, true];
  }
}

// The next two functions return undefined for operators that they don't support. Such conditions are ignored.

function testList({ operatorId, value }: SubQuestionCondition, chosen: readonly unknown[]): boolean | undefined {
  const tests: Record<number, boolean> = {
    [operator.any]: chosen.length > 0,
    [operator.equal]: chosen.includes(value),
    [operator.empty]: !chosen.length,
  };
  return tests[operatorId];
}

function testValue({ operatorId, value, maxvalue }: SubQuestionCondition, answer: ParentAnswer): boolean | undefined {
  const isPresent = (answer ?? '') !== '';
  const order = compare(answer, value);
  const tests: Record<number, boolean> = {
    [operator.any]: isPresent,
    [operator.empty]: !isPresent,
    [operator.equal]: order === 0,
    [operator.notEqual]: order !== 0,
    [operator.greater]: order > 0,
    [operator.atLeast]: order >= 0,
    [operator.less]: order < 0,
    [operator.atMost]: order <= 0,
    [operator.between]: order > 0 && compare(answer, maxvalue) < 0,
  };
  return tests[operatorId];
}

/** Returns a number below, equal to or above 0, or NaN if the values can't be compared. */
function compare(answer: ParentAnswer, value: SubQuestionCondition['value']): number {
  if (answer === null || answer === undefined || value === null || value === undefined) return NaN;
  if (typeof answer === 'object')
    return Date.parse((answer as { day: string }).day) - Date.parse(`${value}`.slice(0, 10));
  if (!Number.isNaN(asNumber(value))) return asNumber(answer) - asNumber(value);
  return Number(`${answer}` > `${value}`) - Number(`${answer}` < `${value}`);
}

const asNumber = (value: string | number): number =>
  typeof value === 'number' || /^\s*[+-]?\d+(\.\d+)?\s*$/.test(value) ? Number(value) : NaN;
