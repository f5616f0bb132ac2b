/*
 * Builds the form group of one condition row and derives its required fields and range errors from
 * the current values. The validators don't follow the values by themselves, so settleCondition has
 * to run again after a change of the row, its position, the value type or the trigger type. When
 * another field or label is chosen, dropComparedValues first removes what no longer fits.
 */
import { FormGroup } from '@angular/forms';

import { conditionNeeds } from '../../rule-needs.model';
import type { WorkflowValueTrigger } from '../../workflow-rule.model';
import { applyRules, configurationList, controlsFrom, requireOnly, setEnabled } from './part-form';

export function createValueTriggerGroup(given: Partial<WorkflowValueTrigger>) {
  // The bracket counts start at 0, while other missing numbers become null.
  const brackets = {
    numberopenbrackets: given.numberopenbrackets ?? 0,
    numberclosebrackets: given.numberclosebrackets ?? 0,
  };
  const make = controlsFrom<WorkflowValueTrigger>({ ...given, ...brackets });
  return new FormGroup({
    ...make.plain('workflowvaluetriggerId', 'linenumber', 'connectorId', 'numberopenbrackets', 'numberclosebrackets'),
    ...make.flags('negation'),
    ...make.plain('valuesql', 'changedfieldId', 'changedlabelId', 'changedLabelName', 'groupId'),
    ...make.plain('oldvalueoperatorId', 'oldvaluestring', 'oldvaluenumber', 'oldvaluenumbermax', 'oldvaluelist'),
    ...make.plain('newvalueoperatorId', 'newvaluestring', 'newvaluenumber', 'newvaluenumbermax', 'newvaluelist'),
    ...make.plain('oldvalueuserId', 'oldvaluecontact', 'oldvaluecompany', 'oldvalueinsearch'),
    ...make.plain('newvalueuserId', 'newvaluecontact', 'newvaluecompany', 'newvalueinsearch'),
    ...make.answers('oldvaluebool', 'newvaluebool'),
    ...make.days('oldvaluedate', 'oldvaluedatemax', 'newvaluedate', 'newvaluedatemax'),
    valueTriggerConfig: configurationList(given.configHintTrigger),
  });
}

export type ConditionGroup = ReturnType<typeof createValueTriggerGroup>;
export type ConditionValues = ReturnType<ConditionGroup['getRawValue']>;

export const watchedBy = ({ changedfieldId, changedlabelId }: ConditionValues) => ({
  fieldId: changedfieldId,
  labelId: changedlabelId,
});

/**
 * Shared by all rows, because applyRules finds the rule again by this very function.
 */
const belowItsStart = [() => ({ reversed: 'This value is below the first value' })];

export function settleCondition(
  group: ConditionGroup,
  isFirst: boolean,
  valueType: number | null,
  triggerType: number | null,
) {
  // The first row has nothing before it to be connected to. The disabled connector is left out of
  // the group's value.
  setEnabled(group.controls.connectorId, !isFirst);
  const row = group.getRawValue();
  const needs = conditionNeeds(row, valueType, triggerType);
  for (const name of ['oldvaluenumber', 'newvaluenumber', 'oldvaluedate', 'newvaluedate'] as const) {
    const [start, end] = [row[name], row[`${name}max`]];
    // An upper value counts only if the operator needs it. Between 5 and 3 is an error and between
    // 5 and 5 is not, while a leftover 3 is ignored for an operator with one value.
    const isReversed = [...needs].includes(`${name}max`) && start !== null && end !== null && end < start;
    applyRules(group.controls[`${name}max`], belowItsStart, isReversed);
  }
  requireOnly(group, isFirst ? needs : ['connectorId', ...needs]);
}

/**
 * Call it after the user has chosen another field or label. It removes list entries, which belong to the former field, and all
 * values if no field is chosen.
 */
export function dropComparedValues(group: ConditionGroup): void {
  const { changedfieldId, changedlabelId } = group.getRawValue();
  // The second pattern spares the operators and the two insearch members. Each reset also emits a
  // change event.
  const stale = changedfieldId || changedlabelId ? /^(old|new)valuelist$/ : /^(old|new)value(?!operatorId|insearch)/;
  for (const [name, control] of Object.entries(group.controls)) if (stale.test(name)) control.reset();
}
