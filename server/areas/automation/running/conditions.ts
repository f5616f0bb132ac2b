import { valueKind } from '../../../../src/app/automation/rule-needs.model.ts';
import { Connector, type Side } from '../../../../src/app/automation/workflow-rule.model.ts';
import { isOn } from '../../../../src/app/core/stored-values.model.ts';
import { LabelValueType } from '../../../../src/app/labels/label.model.ts';
import { ConditionOperator as operator } from '../../../../src/app/posts/surveys/survey.model.ts';
import type { StoredCondition } from '../workflow-rule.service.ts';

/** A value in the format for comparison: list entries as ids, days as "YYYY-MM-DD", "Yes" as 1. Null means empty. */
export type ComparedValue = string | number | null;

/** The value of a field or label before and after a change. */
export interface WatchedValue {
  type: number | null;
  old: ComparedValue;
  new: ComparedValue;
  /** The list entry that means the same as an empty value. */
  none?: number | undefined;
}

type Row = Partial<StoredCondition>;

/**
 * Evaluates a rule's conditions from top to bottom. "And" binds more strongly than "Or", and "NOT" applies to its own row only.
 * A row about a different record, e.g. another question of a survey, is false. Brackets may close before they open, because the
 * editor only counts them.
 */
export function conditionsHold<R extends Row>(
  rows: readonly R[],
  valueOf: (row: R) => WatchedValue | undefined,
): boolean {
  // For each open bracket: `earlier` is true if an alternative before the last "Or" is true, `present` if all rows since then
  // are.
  const levels = [{ earlier: false, present: true }];
  const close = () => {
    const { earlier, present } = levels.pop()!;
    levels.at(-1)!.present &&= earlier || present;
  };
  for (const [index, row] of rows.entries()) {
    const level = levels.at(-1)!;
    if (index && row.connectorId === Connector.or) {
      level.earlier ||= level.present;
      level.present = true;
    }
    for (let open = row.numberopenbrackets ?? 0; open > 0; open--) levels.push({ earlier: false, present: true });
    const value = valueOf(row);
    levels.at(-1)!.present &&= Boolean(value) && rowHolds(row, value!) !== isOn(row.negation);
    for (let closed = row.numberclosebrackets ?? 0; closed > 0 && levels.length > 1; closed--) close();
  }
  while (levels.length > 1) close();
  return levels[0]!.earlier || levels[0]!.present;
}

const rowHolds = (row: Row, value: WatchedValue): boolean =>
  sideHolds(row, 'old', value) && sideHolds(row, 'new', value);

function sideHolds(row: Row, side: Side, watched: WatchedValue): boolean {
  const kind = valueKind(watched.type);
  const isChanged = watched.old !== watched.new;
  const value = folded(watched[side]);
  const compared = kind ? folded(comparedValue(row[`${side}value${kind}`], watched.type)) : null;
  const wanted = compared === watched.none ? null : compared;
  const most = kind === 'number' || kind === 'date' ? (row[`${side}value${kind}max`] ?? null) : null;
  const isAbove = (limit: ComparedValue) => value !== null && limit !== null && value > limit;
  const isBelow = (limit: ComparedValue) => value !== null && limit !== null && value < limit;
  const isIt = value === wanted;
  switch (row[`${side}valueoperatorId`]) {
    case operator.changed:
      return isChanged;
    case operator.unchanged:
      return !isChanged && isIt;
    case operator.equal:
      return isIt;
    case operator.notEqual:
      return !isIt;
    case operator.greater:
      return isAbove(wanted);
    case operator.atLeast:
      return isAbove(wanted) || (isIt && value !== null);
    case operator.less:
      return isBelow(wanted);
    case operator.atMost:
      return isBelow(wanted) || (isIt && value !== null);
    case operator.between:
      return (isAbove(wanted) || (isIt && value !== null)) && (isBelow(most) || (value !== null && value === most));
    case operator.empty:
      return value === null;
    case operator.in:
      return (row[`${side}valueinsearch`] ?? '')
        .split(',')
        .some((word) => word.trim().toLowerCase() === String(value ?? watched.none));
    case operator.like:
      return value !== null && String(value).includes(String(wanted ?? ''));
    default:
      return true;
  }
}

/** Ignores upper and lower case, and spaces around the text. */
const folded = (value: ComparedValue): ComparedValue =>
  typeof value === 'string' ? value.trim().toLowerCase() : value;

/** Converts a stored value to the format for comparison. "No" counts as empty, like a yes/no label that was never set. */
export function comparedValue(value: unknown, type: number | null): ComparedValue {
  if (value === undefined || value === null || value === '') return null;
  if (type === LabelValueType.yesNo) return isOn(value) ? 1 : null;
  if (type === LabelValueType.date) return String(value).slice(0, 10);
  return typeof value === 'number' ? value : String(value);
}
