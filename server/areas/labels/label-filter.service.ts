/*
 * Turns the rows of a label filter into one function that tests the label values of a record. Each
 * row becomes a few tokens: its connector, its brackets and its own test. Three functions that
 * call each other take these tokens from the front of one shared array and combine the tests.
 * Incomplete rows and unbalanced brackets are therefore refused while the filter is built, before
 * a record is tested. Sent and stored values are brought into the same form, so that plain
 * comparisons are enough.
 */
import { isOn } from '../../../src/app/core/stored-values.model.ts';
import {
  LabelValueType as type,
  type LabelValue,
  valueFieldOf,
  ValueOperator as operator,
} from '../../../src/app/labels/label.model.ts';
import { Field, field, readPlain, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';

/** Whether a record with these label values passes the filter. */
export type LabelTest = (values: readonly LabelValue[]) => boolean;

type Row = Sent<typeof rowFields>;
type Token = LabelTest | 'and' | 'or' | '(' | ')';
type Comparable = string | number;

const brackets = field.wholeNumber(0, 20).or(0).like(0);
const number = field.number().optional();
const day = field.day().optional();

/**
 * A row has members for all types of value, and the type decides which one counts. Texts are put
 * in lower case here because `comparable` does the same with stored ones.
 */
const rowFields = {
  /** 1 And, 2 Or. */
  connectorId: field.wholeNumber().optional(),
  numberOpenBrackets: brackets,
  numberCloseBrackets: brackets,
  negation: field.flag(),
  tagId: field.id(),
  tagValueTypeId: field.wholeNumber().or(type.number),
  valueOperatorId: field.wholeNumber().or(operator.equal),
  emptycheck: field.flag(),
  valuestring: field
    .text()
    .map((text) => text.toLowerCase())
    .optional(),
  valueint: number,
  valueintmax: number,
  valuedate: day,
  valuedatemax: day,
  valuelist: number,
  valueuser: number,
  valuecontact: number,
  valuecompany: number,
};

const rows = field.list(rowFields, 200);

/** The field for a label filter. It gives the rows for `labelTest`. Saved filters have them in the member `labels`. */
export const labelFilter = new Field<Row[]>({
  ...rows.parts,
  // Rows come as a bare list or, from a saved filter, inside a record. Nothing sent is read as a
  // list too, and anything else must be a record.
  read: (sent, name) =>
    !sent || Array.isArray(sent) ? readPlain(rows, sent, name) : readPlain({ labels: rows }, sent, name).labels,
});

/**
 * The test for a filter, or undefined if it has no rows. "And" binds more strongly than "Or", and "NOT" holds for its row only.
 */
export function labelTest(rows: readonly Row[]): LabelTest | undefined {
  if (!rows.length) return undefined;
  const tokens = rows.flatMap((row, index) => tokensOf(row, index === 0));
  const test = readAlternatives(tokens);
  // The reader stops at a token that it can't use. What is left over, such as a closing bracket
  // without an opening one, makes the filter invalid.
  if (tokens.length) throw unbalanced();
  return test;
}

const unbalanced = () => new Refusal(400, 'The number of open and close brackets in the Label Filter must match');

/**
 * A second row with connector 2, one open bracket and negation gives `or`, `(` and the negated
 * test. The negation wraps the test itself, so it doesn't reach the rest of the bracket.
 * Connectors other than 2 mean "And", and the first row's connector is dropped.
 */
function tokensOf(row: Row, first: boolean): Token[] {
  const test = rowTest(row);
  return [
    ...(first ? [] : [row.connectorId === 2 ? ('or' as const) : ('and' as const)]),
    ...Array<Token>(row.numberOpenBrackets).fill('('),
    row.negation ? (values: readonly LabelValue[]) => !test(values) : test,
    ...Array<Token>(row.numberCloseBrackets).fill(')'),
  ];
}

/**
 * Reads the weakest level, "Or". In `A or B and C`, the first conjunction ends after A and the
 * second takes B and C together, which gives "And" its precedence.
 */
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

/**
 * Takes one test or a whole bracket, for which it starts again at the "Or" level. At the end of
 * the tokens, `shift` gives undefined, which is refused like a wrong bracket.
 */
function readOperand(tokens: Token[]): LabelTest {
  const token = tokens.shift();
  if (typeof token === 'function') return token;
  if (token !== '(') throw unbalanced();
  const test = readAlternatives(tokens);
  if (tokens.shift() !== ')') throw unbalanced();
  return test;
}

/**
 * The row is checked and its wanted value read once; the returned function then only looks up the
 * record's value. A record without this label is tested with undefined.
 */
function rowTest(row: Row): LabelTest {
  const { tagId, tagValueTypeId: valueType } = row;
  const test = valueTest(row, valueType);
  return (values) =>
    test(
      comparable(
        values.find((value) => value.tagId === tagId),
        valueType,
      ),
    );
}

/**
 * The order of the checks matters. A yes/no row ignores its operator and asks whether the switch
 * is on, and `emptycheck` takes precedence over the chosen operator.
 */
function valueTest(row: Row, valueType: number): (value: Comparable | undefined) => boolean {
  if (valueType === type.yesNo) return (value) => value !== undefined;
  const chosen = row.emptycheck ? operator.empty : row.valueOperatorId;
  if (chosen === operator.empty) return (value) => value === undefined;
  // A row about a file tests whether there is a file.
  if (valueType === type.image || valueType === type.document) return (value) => value !== undefined;

  const wanted = wantedValue(row, valueType);
  // This must come before the refusal below: an "equal" row without a wanted value finds the
  // records that have no value.
  if (chosen === operator.equal) return (value) => value === wanted;
  if (wanted === undefined) throw new Refusal(400, 'Label Filter: No value entered');
  // Records without a value fail these comparisons. Without this check, "like" would search in the
  // word "undefined".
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
    // Both ends belong to the range: 0 to 3 accepts 0 and 3. A missing upper end is refused.
    case operator.between: {
      const most = wantedValue(row, valueType, 'max');
      if (most === undefined) throw new Refusal(400, 'Label Filter: No value entered');
      return when((value) => value >= wanted && value <= most);
    }
    default:
      throw new Refusal(400, `The Label Filter has no operator ${chosen}`);
  }
}

/** The value that a row compares with. Dates are compared by their day, and texts in lower case. */
function wantedValue(row: Row, valueType: number, end: '' | 'max' = ''): Comparable | undefined {
  // The name of the member is put together, for example `valueint` and `max` to `valueintmax`. A
  // type without such a second member gives undefined, so "between" is refused for it.
  return row[(valueFieldOf(valueType) + end) as keyof Row] ?? undefined;
}

/** A stored value in the same form, or undefined if the label has no value. */
function comparable(value: LabelValue | undefined, valueType: number): Comparable | undefined {
  const stored = value?.[valueFieldOf(valueType)];
  // The number 0 isn't in this list, so it counts as a value and can be found.
  if (stored === undefined || stored === null || stored === '' || stored === false) return undefined;
  if (valueType === type.yesNo) return isOn(stored) ? 1 : undefined;
  // Days written as year, month and day sort correctly as texts, so the operators work on them
  // unchanged.
  if (valueType === type.date) return String(stored).slice(0, 10);
  return typeof stored === 'string' ? stored.trim().toLowerCase() : (stored as number);
}
