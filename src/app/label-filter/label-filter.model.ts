import { isOn } from '../core/stored-values.model';
import {
  type Flag,
  type Label,
  LabelValueType as type,
  ModuleId,
  valueFieldOf,
  ValueOperator,
} from '../labels/label.model';

/** An expression with brackets over label values. Each row is one test. The server evaluates it. */
export interface LabelFilter {
  labels?: LabelFilterRow[];
}

/** A row of the filter. It tests the value of one label. */
export interface LabelFilterRow {
  /** How the row is joined to the one before it. 1: And, 2: Or. */
  connectorId?: number | null;
  numberOpenBrackets?: number | null;
  /** 1: the row's test is negated. */
  negation?: number | null;
  tagId?: number | null;
  /** The tested label, with the values that it offers. */
  tag?: Label;
  tagValueTypeId?: number | null;
  moduleId?: number;
  isguestinstance?: Flag;
  valueOperatorId?: number | null;
  valuestring?: string | null;
  valueint?: number | null;
  valueintmax?: number | null;
  valuelist?: number | null;
  valuedate?: string | null;
  valuedatemax?: string | null;
  valueuser?: number | null;
  valuecontact?: number | null;
  valuecompany?: number | null;
  numberCloseBrackets?: number | null;
  /** Only in rows that are stored in a record on the server. */
  valuebool?: boolean | null;
  linenumber?: number;
  /** Set by the server on a row that tests for an empty value. */
  emptycheck?: Flag;
}

/** The operators with their texts, in the order in which they are offered. */
export const operatorTexts = [
  { id: ValueOperator.equal, text: '=' },
  { id: ValueOperator.greater, text: '>' },
  { id: ValueOperator.atLeast, text: '>=' },
  { id: ValueOperator.less, text: '<' },
  { id: ValueOperator.atMost, text: '<=' },
  { id: ValueOperator.between, text: '><' },
  { id: ValueOperator.empty, text: 'Empty' },
  { id: ValueOperator.like, text: 'LIKE' },
];

const withoutComparison: number[] = [
  type.text,
  type.list,
  type.buildingList,
  type.email,
  type.phone,
  type.user,
  type.company,
];

const isFinancial = ({ tag }: LabelFilterRow) =>
  isOn(tag?.isFunctionalLabel) && Number(tag?.functionallabeltypeId) === 1;

/** The operators for a row. A label with yes or no has none: the row tests for yes. */
export function offeredOperators(row: LabelFilterRow): typeof operatorTexts {
  const valueType = row.tagValueTypeId;
  if (valueType === type.yesNo || (!valueType && !isFinancial(row))) return [];
  return operatorTexts.filter(({ id }) => {
    if (id === ValueOperator.equal || id === ValueOperator.empty) return true;
    return id === ValueOperator.like ? valueType === type.text : !withoutComparison.includes(valueType ?? 0);
  });
}

export type ValueField =
  | 'valuestring'
  | 'valueint'
  | 'valueintmax'
  | 'valuelist'
  | 'valuedate'
  | 'valuedatemax'
  | 'valueuser'
  | 'valuecontact'
  | 'valuecompany';

/** The fields with the row's value and, for a range, its upper limit. Rows about yes or no, or about a file, have none. */
function comparedFields(valueType: number): [value?: ValueField, most?: ValueField] {
  const value = valueFieldOf(valueType);
  if (!valueType || value === 'valuebool' || valueType === type.image || valueType === type.document) return [];
  return value === 'valueint' || value === 'valuedate' ? [value, `${value}max`] : [value];
}

/** The fields that must have a value in this row. */
export function neededValues(row: LabelFilterRow): ValueField[] {
  if (row.valueOperatorId === ValueOperator.empty) return [];
  const types = [row.tagValueTypeId ?? 0, ...(isFinancial(row) ? [type.number] : [])];
  const fields = types.flatMap((valueType) => {
    const [value, most] = comparedFields(valueType);
    return [value, row.valueOperatorId === ValueOperator.between ? most : undefined].filter(
      (field) => field !== undefined,
    );
  });
  return [...new Set(fields)];
}

const mayBeEmpty: ValueField[] = ['valueuser', 'valuecontact', 'valuecompany'];

/** Whether every row has the values that its label and operator need. Forms call it before they save the filter. */
export function labelFilterValidation(rows: LabelFilterRow[]): { status: boolean; message: string | null } {
  const missing = (value: unknown) => value === undefined || value === null || String(value).trim() === '';
  const failing = rows.some(
    (row) =>
      !row.tagValueTypeId ||
      neededValues({ ...row, tag: undefined }).some((field) => !mayBeEmpty.includes(field) && missing(row[field])),
  );
  return failing ? { status: false, message: 'Label Filter: No value entered' } : { status: true, message: null };
}

/** Compares only the numbers of opening and closing brackets, not their order. See `bracketsNest`. */
export function bracketValidation(rows: LabelFilterRow[]): { status: boolean; message: string | null } {
  const total = (field: 'numberOpenBrackets' | 'numberCloseBrackets') =>
    rows.reduce((sum, row) => sum + Number(row[field] ?? 0), 0);
  return total('numberOpenBrackets') === total('numberCloseBrackets')
    ? { status: true, message: null }
    : { status: false, message: 'The number of open and close brackets in the Label Filter must match' };
}

/** Whether each closing bracket has an opening one before it. */
export function bracketsNest(rows: LabelFilterRow[]): boolean {
  let open = 0;
  return rows.every((row) => (open += Number(row.numberOpenBrackets ?? 0) - Number(row.numberCloseBrackets ?? 0)) >= 0);
}

/** An error text about the brackets. Empty if they are correct. */
export const bracketProblem = (rows: LabelFilterRow[]): string =>
  bracketValidation(rows).message ?? (bracketsNest(rows) ? '' : 'Labels: a bracket closes before it opens');

/** The rows in the form in which a record on the server stores them. */
export const filterLines = (rows: LabelFilterRow[]): LabelFilterRow[] =>
  rows.map((row, index) => ({
    ...row,
    linenumber: index + 1,
    connectorId: row.connectorId ?? 0,
    negation: row.negation ?? 0,
    numberOpenBrackets: row.numberOpenBrackets ?? 0,
    numberCloseBrackets: row.numberCloseBrackets ?? 0,
    valuebool: row.tagValueTypeId === type.yesNo ? true : null,
  }));

/** The rows with only their relevant members, in a fixed order, so that two filters can be compared as JSON. */
export const plainRows = (rows?: LabelFilterRow[] | null): LabelFilterRow[] =>
  (rows ?? []).map((given) => {
    const row = isOn(given.emptycheck) ? { ...given, valueOperatorId: ValueOperator.empty } : given;
    const names = [
      ...(['connectorId', 'numberOpenBrackets', 'negation', 'tagId', 'tagValueTypeId', 'valueOperatorId'] as const),
      ...neededValues(row),
      'numberCloseBrackets' as const,
    ];
    return Object.fromEntries(names.map((name) => [name, row[name]]).filter(([, value]) => (value ?? '') !== ''));
  });

/** Adds to each plain row the label that it tests, as requests need it. */
export const withLabels = (
  rows: LabelFilterRow[],
  labels: readonly Label[],
  moduleId: number = ModuleId.stay,
): LabelFilterRow[] =>
  rows.map((row) => {
    const tag = labels.find(({ tagId }) => Number(tagId) === Number(row.tagId));
    return { ...row, tag, moduleId, isguestinstance: tag?.isguestinstance };
  });
