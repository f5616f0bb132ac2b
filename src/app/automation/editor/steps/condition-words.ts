/*
 * Turns conditions into readable text and works out how their brackets nest. The wording follows
 * the same helpers as the form, comparedMembers and sidesOf, so a sentence mentions the values
 * that the form asks for. Names come from the lookups, and an ellipsis marks what is not chosen or
 * not known yet. Both functions only read the rows and keep no state between calls.
 */
import { ConditionOperator } from '../../../posts/surveys/survey.model';
import { dayText } from '../../../shared/dates/days';
import { shownDate } from '../../../shared/dates/shown-date.model';
import { comparedMembers, sidesOf, valueKind } from '../../rule-needs.model';
import type { Side } from '../../workflow-rule.model';
import { type ConditionValues, watchedBy } from '../form/condition-form';
import type { RuleLookups } from '../form/rule-lookups';

/**
 * The operators "any" and "changed" are absent because they are handled before this table is read.
 * The empty text for "equal" is filtered out later, which gives "is 5" and not "is equal 5".
 */
const comparisons: Record<number, string | undefined> = {
  [ConditionOperator.equal]: '',
  [ConditionOperator.notEqual]: 'not',
  [ConditionOperator.greater]: 'more than',
  [ConditionOperator.atLeast]: 'at least',
  [ConditionOperator.less]: 'less than',
  [ConditionOperator.atMost]: 'at most',
  [ConditionOperator.between]: 'between',
  [ConditionOperator.empty]: 'empty',
  [ConditionOperator.unchanged]: 'still',
  [ConditionOperator.in]: 'in its list',
  [ConditionOperator.like]: 'like',
};

/** Describes a condition in two parts: the subject ("Status") and the rest ("was Reserved and is Checked In"). */
export function conditionWords(row: ConditionValues, lookups: RuleLookups, triggerType: number | null) {
  // A query replaces the whole comparison, so the subject, the operators and the sides are
  // ignored.
  if (row.valuesql) return { subject: 'the query', says: 'holds' };
  const watched = watchedBy(row);
  const type = lookups.valueType(watched);

  const shown = (value: ConditionValues[ReturnType<typeof comparedMembers>[number]]) => {
    // Null must be tested first, because its typeof is also "object" and it would be taken for a
    // date. The numbers 0 and the value false get past this line and are shown.
    if (value === null || value === '') return '…';
    if (typeof value === 'boolean') return value ? 'Yes' : 'No';
    if (typeof value === 'object') return shownDate(dayText(value));
    if (typeof value === 'string') return `“${value}”`;
    const kind = valueKind(type);
    if (kind === 'number') return String(value);
    // A number can also be the id of a picked record. Its name is stored under the kind and the
    // id, separated by a space.
    if (kind !== 'list') return lookups.pickedNames()[`${kind} ${value}`] ?? '…';
    return (
      lookups
        .listValues(watched)
        ?.rows()
        .find(({ id }) => id === value)?.value ?? '…'
    );
  };
  const about = (side: Side) => {
    const operator = row[`${side}valueoperatorId`];
    if (operator === ConditionOperator.any) return '';
    if (operator === ConditionOperator.changed) return 'changes';
    // With two compared members of 5 and 10 and the operator "between", this gives "between 5 and
    // 10", and the side reads "is between 5 and 10".
    const values = [...comparedMembers(side, operator, type)].map((member) => shown(row[member])).join(' and ');
    const words = [comparisons[operator ?? 0], values].filter(Boolean).join(' ');
    return `${side === 'old' ? 'was' : 'is'} ${words || '…'}`;
  };

  // The Set removes equal texts: if both sides say "changes", the word appears once. Sides without
  // words are dropped, and if none is left the condition "is anything".
  return {
    subject: lookups.nameOf(watched) ?? row.changedLabelName ?? '…',
    says: [...new Set(sidesOf(triggerType).map(about))].filter(Boolean).join(' and ') || 'is anything',
  };
}

/** For each row, the brackets around it, outermost first, and whether each bracket opens or closes at this row. */
export function bracketsAround(rows: readonly Pick<ConditionValues, 'numberopenbrackets' | 'numberclosebrackets'>[]) {
  // The number of brackets still open from earlier rows. Take a row that opens 1, then a row that
  // opens 1 and closes 2. The first has depth 1 and leaves 1 open. The second has depth 2 and
  // leaves 0: its outer bracket only closes, and its inner one opens and closes.
  let before = 0;
  return rows.map((row) => {
    const depth = before + (row.numberopenbrackets ?? 0);
    // Surplus closing brackets stop at 0, so they can't give the following rows a negative depth.
    const after = Math.max(0, depth - (row.numberclosebrackets ?? 0));
    const brackets = Array.from({ length: depth }, (_, level) => ({ opens: level >= before, closes: level >= after }));
    before = after;
    return brackets;
  });
}
