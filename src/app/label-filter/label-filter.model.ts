import { isOn } from '../core/stored-values.model';
import {
  type Flag,
  type Label,
  LabelValueType as type,
  ModuleId,
  valueFieldOf,
  ValueOperator,
} from '../labels/label.model';

/** A bracketed expression over label values, told row by row. The server evaluates it. */
export interface LabelFilter {
  labels?: LabelFilterRow[];
}

/** One test of the expression. */
export interface LabelFilterRow {
  /** 1 And, 2 Or: joins the row to the one before it. */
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
  /** Only of a row that is part of a server record. */
  valuebool?: boolean | null;
  linenumber?: number;
  /** Set by the server on a row that tests for an empty value. */
  emptycheck?: Flag;
}

/** In the order in which they are offered. */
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

/** What a row can ask of its label; a yes/no row asks whether it is yes and has no operator. */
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

/** The field that a row compares with, and that of a range's upper end. A row about a switch or a file has none. */
function comparedFields(valueType: number): [value?: ValueField, most?: ValueField] {
  const value = valueFieldOf(valueType);
  if (!valueType || value === 'valuebool' || valueType === type.image || valueType === type.document) return [];
  return value === 'valueint' || value === 'valuedate' ? [value, `${value}max`] : [value];
}

/** The fields that hold what the row compares with. */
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

/** Whether every row has what its label and operator need; a form asks before it saves the filter. */
export function labelFilterValidation(rows: LabelFilterRow[]): { status: boolean; message: string | null } {
  const missing = (value: unknown) => value === undefined || value === null || String(value).trim() === '';
  const failing = rows.some(
    (row) =>
      !row.tagValueTypeId ||
      neededValues({ ...row, tag: undefined }).some((field) => !mayBeEmpty.includes(field) && missing(row[field])),
  );
  return failing ? { status: false, message: 'Label Filter: No value entered' } : { status: true, message: null };
}

/** Only the totals are compared, not their order. */
export function bracketValidation(rows: LabelFilterRow[]): { status: boolean; message: string | null } {
  const total = (field: 'numberOpenBrackets' | 'numberCloseBrackets') =>
    rows.reduce((sum, row) => sum + Number(row[field] ?? 0), 0);
  return total('numberOpenBrackets') === total('numberCloseBrackets')
    ? { status: true, message: null }
    : { status: false, message: 'The number of open and close brackets in the Label Filter must match' };
}

/** Whether each bracket that closes has been opened before; the totals don't say. */
export function bracketsNest(rows: LabelFilterRow[]): boolean {
  let open = 0;
  return rows.every((row) => (open += Number(row.numberOpenBrackets ?? 0) - Number(row.numberCloseBrackets ?? 0)) >= 0);
}

/** What is wrong with the brackets, as a sentence; empty when nothing is. */
export const bracketProblem = (rows: LabelFilterRow[]): string =>
  bracketValidation(rows).message ?? (bracketsNest(rows) ? '' : 'Labels: a bracket closes before it opens');

/** The rows as a part of a server record. */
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

/** Label rows with just what they ask, always in the same order, so that two lists can be compared as texts. */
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

/** Plain rows as requests carry them: each with the label that it tests. */
export const withLabels = (
  rows: LabelFilterRow[],
  labels: readonly Label[],
  moduleId: number = ModuleId.stay,
): LabelFilterRow[] =>
  rows.map((row) => {
    const tag = labels.find(({ tagId }) => Number(tagId) === Number(row.tagId));
    return { ...row, tag, moduleId, isguestinstance: tag?.isguestinstance };
  });
