/*
 * Turns filter rows into one line of text. A row gives its connector, opening brackets, negation,
 * label, test and closing brackets, in this order; empty parts are dropped before joining, so that
 * they leave no extra space.
 */
import { isOn } from '../core/stored-values.model';
import { ValueOperator } from '../labels/label.model';
import { shownDate } from '../shared/dates/shown-date.model';
import { type LabelFilterRow, neededValues, operatorTexts, type ValueField } from './label-filter.model';

/** Finds the name of a user, contact or company by its id. Undefined while the names aren't loaded. */
type Names = (field: ValueField, id: number) => string | undefined;

/** Describes a label filter as text, for example "( Floor > 3 And Parking ) Or NOT VIP". */
export function labelFilterText(rows: LabelFilterRow[], names: Names): string {
  return rows
    .flatMap((row, index) => [
      index ? (Number(row.connectorId) === 2 ? 'Or' : 'And') : '',
      '('.repeat(row.numberOpenBrackets ?? 0),
      isOn(row.negation) ? 'NOT' : '',
      row.tag?.tagName ?? 'a label',
      testText(row, names),
      ')'.repeat(row.numberCloseBrackets ?? 0),
    ])
    .filter(Boolean)
    .join(' ');
}

/**
 * Returns an empty text for a row with neither operator nor values, such as VIP in the example
 * above, where the label is the whole test.
 */
function testText(row: LabelFilterRow, names: Names): string {
  const operator = operatorTexts.find(({ id }) => id === row.valueOperatorId)?.text ?? '';
  const values = neededValues(row).map((field) => valueText(row, field, names));
  return row.valueOperatorId === ValueOperator.between
    ? `between ${values.join(' and ')}`
    : [operator, ...values].join(' ');
}

function valueText(row: LabelFilterRow, field: ValueField, names: Names): string {
  const value = row[field];
  if (field === 'valuedate' || field === 'valuedatemax') return shownDate(value as string);
  if (field === 'valuestring') return `"${value}"`;
  if (field === 'valueint' || field === 'valueintmax') return String(value);
  // The label's own choices come first, then the names of users, contacts and companies. Until a
  // name is known, "…" stands in its place.
  const choice = row.tag?.values?.find(({ tagvalueId }) => tagvalueId === value)?.valuename;
  return choice ?? names(field, Number(value)) ?? '…';
}
