import { LabelValueType as type, type LabelValue } from '../../../src/app/labels/label.model.ts';
import { isOn, list, optionalDay, optionalNumber, optionalText, record, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import { valueField } from './label-values.service.ts';

/** Whether an entity with these label values is meant. */
export type LabelTest = (values: readonly LabelValue[]) => boolean;

type Row = Record<string, unknown>;
type Token = LabelTest | 'and' | 'or' | '(' | ')';
type Comparable = string | number;

/** The operators of a row, by their `valueOperatorId`. */
const operator = { equal: 0, greater: 1, atLeast: 2, less: 3, atMost: 4, between: 5, empty: 10, like: 13 } as const;

/**
 * Reads the rows of a label filter once and gives the test that they describe, or nothing when there are none.
 * "And" binds before "Or"; "NOT" belongs to its own row. A filter that was saved by name holds its rows one level deeper.
 */
export function labelTest(filter: unknown): LabelTest | undefined {
  const rows = rowsOf(filter);
  if (!rows.length) return undefined;
  const tokens = rows.flatMap((row, index) => tokensOf(row, index === 0));
  const test = readAlternatives(tokens);
  if (tokens.length) throw unbalanced();
  return test;
}

/** The ids of the labels that a filter asks about. */
export const labelsIn = (filter: unknown): Set<number> => new Set(rowsOf(filter).map(({ tagId }) => Number(tagId)));

const rowsOf = (filter: unknown): Row[] =>
  list(Array.isArray(filter) || !filter ? filter : record(filter, 'labels')['labels'], 'labels', 200).map((row) =>
    record(row, 'labels'),
  );

const unbalanced = () => new Refusal(400, 'The number of open and close brackets in the Label Filter must match');

function tokensOf(row: Row, first: boolean): Token[] {
  const brackets = (name: string) => Math.min(Math.max(optionalNumber(row[name], name) ?? 0, 0), 2);
  const test = rowTest(row);
  return [
    ...(first ? [] : [Number(row['connectorId']) === 2 ? ('or' as const) : ('and' as const)]),
    ...Array<Token>(brackets('numberOpenBrackets')).fill('('),
    isOn(row['negation']) ? (values: readonly LabelValue[]) => !test(values) : test,
    ...Array<Token>(brackets('numberCloseBrackets')).fill(')'),
  ];
}

function readAlternatives(tokens: Token[]): LabelTest {
  const tests = [readConjunction(tokens)];
  while (tokens[0] === 'or') {
    tokens.shift();
    tests.push(readConjunction(tokens));
  }
  return tests.length === 1 ? tests[0]! : (values) => tests.some((test) => test(values));
}

function readConjunction(tokens: Token[]): LabelTest {
  const tests = [readOperand(tokens)];
  while (tokens[0] === 'and') {
    tokens.shift();
    tests.push(readOperand(tokens));
  }
  return tests.length === 1 ? tests[0]! : (values) => tests.every((test) => test(values));
}

function readOperand(tokens: Token[]): LabelTest {
  const token = tokens.shift();
  if (typeof token === 'function') return token;
  if (token !== '(') throw unbalanced();
  const test = readAlternatives(tokens);
  if (tokens.shift() !== ')') throw unbalanced();
  return test;
}

/** What one row says about its label's value. */
function rowTest(row: Row): LabelTest {
  const tagId = wholeNumber(row['tagId'], 'tagId');
  const valueType = optionalNumber(row['tagValueTypeId'], 'tagValueTypeId') ?? type.number;
  const test = valueTest(row, valueType);
  return (values) =>
    test(
      comparable(
        values.find((value) => value.tagId === tagId),
        valueType,
      ),
    );
}

function valueTest(row: Row, valueType: number): (value: Comparable | undefined) => boolean {
  if (valueType === type.yesNo) return (value) => value !== undefined;
  const chosen = isOn(row['emptycheck'])
    ? operator.empty
    : (optionalNumber(row['valueOperatorId'], 'valueOperatorId') ?? operator.equal);
  if (chosen === operator.empty) return (value) => value === undefined;
  // A row about a file names none: it asks whether there is one.
  if (valueType === type.image || valueType === type.document) return (value) => value !== undefined;

  const wanted = readValue(row, valueType);
  if (chosen === operator.equal) return (value) => value === wanted;
  if (wanted === undefined) throw new Refusal(400, 'Label Filter: No value entered');
  const when = (holds: (value: Comparable) => boolean) => (value: Comparable | undefined) =>
    value !== undefined && holds(value);
  switch (chosen) {
    case operator.greater:
      return when((value) => value > wanted);
    case operator.atLeast:
      return when((value) => value >= wanted);
    case operator.less:
      return when((value) => value < wanted);
    case operator.atMost:
      return when((value) => value <= wanted);
    case operator.like:
      return when((value) => String(value).includes(String(wanted)));
    case operator.between: {
      const most = readValue(row, valueType, 'max');
      if (most === undefined) throw new Refusal(400, 'Label Filter: No value entered');
      return when((value) => value >= wanted && value <= most);
    }
    default:
      throw new Refusal(400, `The Label Filter has no operator ${chosen}`);
  }
}

/** The value that a row compares with; dates by their day, texts without regard to case. */
function readValue(row: Row, valueType: number, end: '' | 'max' = ''): Comparable | undefined {
  const name = valueField(valueType) + end;
  if (valueType === type.date) return optionalDay(row[name], name);
  if (valueField(valueType) !== 'valuestring') return optionalNumber(row[name], name);
  return optionalText(row[name], name)?.trim().toLowerCase() || undefined;
}

/** A stored value in the same form; nothing where the label has no value. */
function comparable(value: LabelValue | undefined, valueType: number): Comparable | undefined {
  const stored = value?.[valueField(valueType)];
  if (stored === undefined || stored === null || stored === '' || stored === false) return undefined;
  if (valueType === type.yesNo) return isOn(stored) ? 1 : undefined;
  if (valueType === type.date) return String(stored).slice(0, 10);
  return typeof stored === 'string' ? stored.trim().toLowerCase() : (stored as number);
}
