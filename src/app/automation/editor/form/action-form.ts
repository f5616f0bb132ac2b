/*
 * Builds the form group of one action and keeps its rules in step with its values.
 * createActionGroup makes the controls from a record. Because the required fields depend on other
 * fields, settleAction has to run again after a change: it reads the raw values once, then
 * switches controls and validators to match. A separate table tells which action types a module
 * offers.
 */
import { FormControl, FormGroup, Validators } from '@angular/forms';

import { ModuleId } from '../../../labels/label.model';
import { wholeNumber } from '../../../shared/fields/whole-number';
import { actionNeeds } from '../../rule-needs.model';
import { ActionType, TargetRecordType, type WorkflowAction } from '../../workflow-rule.model';
import { applyRules, configurationList, controlsFrom, dropMistakes, requireOnly, setEnabled } from './part-form';

/**
 * Two members change their names here: templateLabelName goes into labelName and configHintAction
 * into actionConfig. The group's value therefore doesn't have the exact shape of the record.
 */
export function createActionGroup(given: Partial<WorkflowAction>) {
  const make = controlsFrom(given);
  const group = new FormGroup({
    ...make.plain('workflowactionId', 'workflowactionname', 'workflowactiondescription', 'executiongroup', 'order'),
    ...make.flags('active', 'preventtriggerworkflows', 'guestinstance', 'ifNotExists'),
    ...make.plain('targetrecordtypeId', 'recordsql', 'staticrecordId', 'moduleId', 'workflowactiontypeId'),
    ...make.plain('datatypeId', 'datasql', 'tagId', 'addTag', 'targetfieldId', 'tasktemplateId', 'templatename'),
    ...make.plain('customermessageId', 'customermessageDescription', 'serviceitemId', 'invoiceitemtemplateId'),
    ...make.plain('invoiceitemtemplatename', 'addinvoiceitemscheduler', 'addrateperiod', 'reporttemplateId'),
    ...make.plain('broadcasteventId', 'targetvaluenumber', 'targetvaluestring', 'targetvaluelist'),
    ...make.plain('targetvaluecontact', 'targetvaluecompany'),
    ...make.answers('targetvaluebool'),
    ...make.days('targetvaluedate'),
    labelName: new FormControl(given.templateLabelName ?? null),
    actionConfig: configurationList(given.configHintAction),
  });
  // These rules stay on even while the field is hidden, so settleAction has to clear a wrong
  // number then.
  group.controls.staticrecordId.addValidators([Validators.min(1), wholeNumber]);
  return group;
}

export type ActionGroup = ReturnType<typeof createActionGroup>;

/** Copies an action without its ids, so that it is saved as a new action. */
export function unlinked(group: ActionGroup): ActionGroup {
  // The configuration rows must exist before patchValue, which fills the rows of a form array but
  // adds none. Raw values are used so that disabled controls are copied too. The copy doesn't have
  // the required fields that settleAction adds.
  const copy = createActionGroup({});
  const { actionConfig, ...values } = group.getRawValue();
  const configurations = actionConfig.map((row) => ({ ...row, dataOptions: row.dataOptions ?? [] }));
  copy.setControl('actionConfig', configurationList(configurations));
  copy.patchValue({
    ...values,
    workflowactionId: null,
    actionConfig: actionConfig.map(() => ({ transactionworkflowconfigurationId: null })),
  });
  return copy;
}

const foreignMembers = ['workflowactiontypeId', 'tagId', 'targetfieldId'] as const;
export type ForeignMember = (typeof foreignMembers)[number];

const behindDataType = /^(tasktemplateId|customermessageId|serviceitemId|invoiceitemtemplateId|targetvalue)/;

/**
 * These arrays are created once because applyRules recognizes a rule by its function object. A new
 * function on each call would be added again and never be removed.
 */
const ofAnotherModule = [() => ({ foreign: "The chosen module doesn't have this field" })];
const ofNoRecord = [() => ({ foreign: 'Choose a record' })];

/** Updates an action's required fields. `foreign` are values for another module that don't exist for this action's records. */
export function settleAction(group: ActionGroup, valueType: number | null, foreign: ForeignMember[] = []): void {
  const action = group.getRawValue();
  const hasModule = action.targetrecordtypeId !== TargetRecordType.none;
  setEnabled(group.controls.moduleId, hasModule);
  // A hidden number such as 0 would keep the form invalid without a field in which to correct it.
  if (action.targetrecordtypeId !== TargetRecordType.fixed) dropMistakes(group.controls.staticrecordId);
  for (const name of foreignMembers) {
    // Both calls run for each name, since they also remove a rule that no longer applies. At most
    // one of the two errors can be on at a time.
    applyRules(group.controls[name], ofAnotherModule, hasModule && foreign.includes(name));
    applyRules(group.controls[name], ofNoRecord, !hasModule && foreign.includes(name));
    if (!foreign.includes(name)) continue;
    // Another field has made this one invalid. The user may never visit it, so the error is shown immediately.
    group.controls[name].markAsTouched({ onlySelf: true });
    group.controls[name].markAsDirty({ onlySelf: true });
  }
  const needs = actionNeeds(action, valueType);
  // Until a data type is chosen, the fields that depend on it are hidden.
  const isHidden = needs.some((name) => behindDataType.test(name) && action[name] === null);
  // The list has to be complete, because requireOnly takes the rule away from every control that
  // isn't named. Example: a task without data type and template needs tasktemplateId, which is
  // still hidden, so datatypeId becomes required as well.
  requireOnly(group, [
    ...(['workflowactionname', 'targetrecordtypeId', 'workflowactiontypeId'] as const),
    ...(hasModule ? (['moduleId'] as const) : []),
    ...(isHidden && action.workflowactiontypeId !== ActionType.withoutData ? (['datatypeId'] as const) : []),
    ...needs,
  ]);
}

const labelOrField = [1, 3];
const actionTypes: Record<number, number[] | undefined> = {
  [ModuleId.stay]: [1, 2, 3, 5, 13],
  [ModuleId.task]: [1, 3, 8],
  [ModuleId.room]: [1, 2, 3, 5, 19, 22],
  [ModuleId.post]: [],
  [ModuleId.invoice]: [3, 12, 13, 21],
  [ModuleId.company]: labelOrField,
  [ModuleId.label]: [],
  [ModuleId.building]: labelOrField,
  [ModuleId.contact]: labelOrField,
  10: [22],
  [ModuleId.option]: labelOrField,
};

/**
 * Only a missing entry leads to the last list. An empty one is kept, so ModuleId.post offers no
 * action type at all.
 */
export function getActionTypeFromModuleAndGuestInstanceFlag(moduleId: number | null, isStay: boolean | null): number[] {
  if (moduleId === ModuleId.stay && isStay) return [1, 2, 3, 5, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 22];
  return actionTypes[moduleId ?? 0] ?? [12, 13, 14, 20, 22];
}
