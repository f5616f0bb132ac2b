/*
 * Decides which conditions a sub-question can have and converts them between their stored and
 * their form shape. A stored condition has one `value` and one `maxvalue`, while a form row has
 * separate controls for numbers, text and days, and the parent question's type decides which of
 * them is used. `subQuestionValues` spreads the stored values over these controls, and
 * `sentSubQuestion` merges them again. In between, `fitConditions` has to run after each change of
 * the operator, the parent type or the order of rows, because `sentSubQuestion` and
 * `conditionProblem` read `value`, which omits disabled controls.
 */
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { pickedDay } from '../../../shared/dates/days';
import { applyIf, optional, required } from '../../../shared/forms/controls';
import { RowList } from '../../../shared/forms/row-list';
import { filledIn } from '../../../shared/forms/sent-values';
import {
  ConditionOperator as operator,
  hasScale,
  QuestionType as type,
  type SubQuestion,
  type SubQuestionCondition,
} from '../survey.model';

const operatorTexts: Record<number, string> = {
  [operator.any]: 'Any',
  [operator.equal]: '=',
  [operator.notEqual]: '!=',
  [operator.greater]: '>',
  [operator.atLeast]: '>=',
  [operator.less]: '<',
  [operator.atMost]: '<=',
  [operator.between]: 'Between',
  [operator.empty]: 'Empty',
};

const { any, equal, notEqual, greater, atLeast, less, atMost, between, empty } = operator;
const ordered = [equal, notEqual, greater, atLeast, less, atMost, between, empty];
/**
 * A type without an entry, such as `label`, can't be the parent of a sub-question: `operatorsFor`
 * offers nothing for it and `conditionProblem` reports it.
 */
const operatorsByType: Record<number, number[] | undefined> = {
  [type.scale]: ordered,
  [type.date]: ordered,
  [type.number]: ordered,
  [type.longText]: [any, equal, empty],
  [type.shortText]: [any, equal, empty],
  [type.multipleChoice]: [equal],
  [type.singleChoice]: [equal],
  [type.file]: [any, empty],
};

/**
 * Without a type, the key 0 is looked up. No question type has that number, so the list is empty.
 */
export const operatorsFor = (parentType: number | null) =>
  (operatorsByType[parentType ?? 0] ?? []).map((value) => ({ value, text: operatorTexts[value] }));

/** The type of field for the value of a condition. The levels of a scale are numbers. */
function operandKind(parentType: number | null): 'number' | 'text' | 'day' | undefined {
  // The choice types count as scales too, so their conditions compare the number of a level, not
  // its description.
  if (hasScale(parentType) || parentType === type.number) return 'number';
  if (parentType === type.date) return 'day';
  return parentType === type.longText || parentType === type.shortText ? 'text' : undefined;
}

const conditionRow = () =>
  new FormGroup({
    combinator: required<number>(),
    openBrackets: optional<number>(),
    operatorId: required<number>(),
    number: required<number>(),
    maxNumber: required<number>(),
    text: required(),
    day: required<DateTime>(),
    maxDay: required<DateTime>(),
    closeBrackets: optional<number>(),
  });

export const subQuestionRow = () =>
  new FormGroup({ customerQuestionId: required<number>(), condition: new RowList(conditionRow) });

export type SubQuestionRow = ReturnType<typeof subQuestionRow>;
type ConditionValues = ReturnType<ReturnType<typeof conditionRow>['getRawValue']>;

/** Enables the controls that each condition needs, by its position, its operator and the type of the parent question. */
export function fitConditions({ controls: { condition } }: SubQuestionRow, parentType: number | null): void {
  // For example, a date parent with `between` enables `day` and `maxDay` and turns the number and
  // text controls off. With `empty`, all five value controls are off.
  for (const [place, { controls }] of condition.controls.entries()) {
    const chosen = controls.operatorId.value;
    // `any` and `empty` compare with nothing, so a required value control left enabled would keep
    // the row invalid.
    const kind = chosen === any || chosen === empty ? undefined : operandKind(parentType);
    // The first row has nothing before it to be joined to. The position is checked on each run,
    // because another row becomes the first when row 0 is removed.
    applyIf(place > 0, controls.combinator);
    applyIf(kind === 'number', controls.number);
    applyIf(kind === 'number' && chosen === between, controls.maxNumber);
    applyIf(kind === 'text', controls.text);
    applyIf(kind === 'day', controls.day);
    applyIf(kind === 'day' && chosen === between, controls.maxDay);
  }
}

/** An error text if the condition can never be met, although it is complete. `levels` are the values of the parent's scale. */
export function conditionProblem(row: SubQuestionRow, parentType: number | null, levels: number[] | undefined): string {
  const rows = row.controls.condition.value;
  if (!rows.length) return 'A sub-question needs a condition';
  const offered = operatorsByType[parentType ?? 0];
  // While no type is chosen there is no error text here, because the type's own control is
  // required.
  if (!offered) return parentType ? "A label question can't have sub-questions" : '';
  // An operator can stop fitting when the parent's type changes after the condition was made, for
  // example `greater` after a change from number to short text. Rows without an operator are
  // skipped, since that control is required.
  if (rows.some(({ operatorId }) => operatorId && !offered.includes(operatorId))) {
    return "The operator of a condition doesn't fit the response type";
  }
  const compared = rows.flatMap(({ number, maxNumber }) => [number, maxNumber]);
  // With the levels 1, 2 and 3, "between 2 and 5" is rejected because of the 5. Empty values are
  // skipped, and so is the whole check while the levels are unknown.
  const isForeign = hasScale(parentType) && compared.some((value) => value && levels && !levels.includes(value));
  return isForeign ? "The value of a condition isn't on the scale" : '';
}

/**
 * Fills only the controls that suit the parent's type and sets the others to null. For a scale, a
 * stored "3" becomes `number` 3, with `text` and `day` null.
 */
export function subQuestionValues({ customerQuestionId, condition }: SubQuestion, parentType: number) {
  const kind = operandKind(parentType);
  // Null, undefined and an empty text must be caught before the conversion, because `Number('')`
  // is 0 and would look like a real value. A stored 0 is kept.
  const number = (value: unknown) => (kind === 'number' && (value ?? '') !== '' ? Number(value) : null);
  const day = (value: unknown) => (kind === 'day' ? pickedDay(value as string | null) : null);
  return {
    customerQuestionId,
    condition: condition.map((row): ConditionValues => ({
      combinator: row.combinator ?? null,
      openBrackets: row.openBrackets || null,
      operatorId: row.operatorId,
      number: number(row.value),
      maxNumber: number(row.maxvalue),
      text: kind === 'text' ? (row.value?.toString() ?? null) : null,
      day: day(row.value),
      maxDay: day(row.maxvalue),
      closeBrackets: row.closeBrackets || null,
    })),
  };
}

/** Converts a sub-question for a request. Values of hidden fields are left out. */
export const sentSubQuestion = ({ controls }: SubQuestionRow): SubQuestion => ({
  customerQuestionId: controls.customerQuestionId.value!,
  condition: controls.condition.value.map(
    ({ number, maxNumber, text, day, maxDay, ...row }) =>
      filledIn({
        ...row,
        value: number ?? text ?? day?.toISO(),
        maxvalue: maxNumber ?? maxDay?.toISO(),
      }) as SubQuestionCondition,
  ),
});
