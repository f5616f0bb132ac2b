// Which fields a rule must have. The editor asks for them, and the server checks them.
import { isOn } from '../core/stored-values.model.ts';
import { LabelValueType, ModuleId } from '../labels/label.model.ts';
import { ConditionOperator } from '../posts/surveys/survey.model.ts';
import {
  ActionType,
  DataType,
  RecordSet,
  type Side,
  TargetRecordType,
  type WorkflowAction,
  type WorkflowTimeTrigger,
  WorkflowTriggerType,
  type WorkflowValueTrigger,
} from './workflow-rule.model.ts';

type ValueKind = 'bool' | 'string' | 'number' | 'list' | 'date' | 'userId' | 'contact' | 'company';

const valueKinds: Record<number, ValueKind | undefined> = {
  [LabelValueType.yesNo]: 'bool',
  [LabelValueType.text]: 'string',
  [LabelValueType.email]: 'string',
  [LabelValueType.phone]: 'string',
  [LabelValueType.number]: 'number',
  [LabelValueType.list]: 'list',
  [LabelValueType.buildingList]: 'list',
  [LabelValueType.date]: 'date',
  [LabelValueType.user]: 'userId',
  [LabelValueType.contact]: 'contact',
  [LabelValueType.company]: 'company',
};

/** The ending of the field names that hold a value of this type. Undefined for pictures and documents. */
export const valueKind = (valueType: number | null) => valueKinds[valueType ?? 0];

const { any, changed, empty, between } = ConditionOperator;
const withoutValue: (number | null)[] = [any, changed, empty, ConditionOperator.in];

/** The fields that hold the values to compare with: none, one value, or a lower and an upper limit. */
export function comparedMembers(side: Side, operator: number | null, valueType: number | null) {
  const kind = valueKind(valueType);
  if (!kind || withoutValue.includes(operator)) return [];
  const isRange = operator === between && (kind === 'number' || kind === 'date');
  return isRange ? ([`${side}value${kind}`, `${side}value${kind}max`] as const) : ([`${side}value${kind}`] as const);
}

/** The values that a condition can check. A time rule has no old value, because nothing has changed. */
export const sidesOf = (triggerType: number | null): Side[] =>
  triggerType === WorkflowTriggerType.time ? ['new'] : ['old', 'new'];

type Watching = Pick<WorkflowValueTrigger, 'valuesql' | 'changedfieldId' | 'changedlabelId' | `${Side}valueoperatorId`>;

export function conditionNeeds(row: Watching, valueType: number | null, triggerType: number | null) {
  if (row.valuesql) return ['valuesql'] as const;
  if (!row.changedfieldId && !row.changedlabelId) return ['changedfieldId', 'changedlabelId', 'valuesql'] as const;
  return sidesOf(triggerType).flatMap((side) => [
    `${side}valueoperatorId` as const,
    ...comparedMembers(side, row[`${side}valueoperatorId`], valueType),
  ]);
}

const recordCreated = 1;

/** Errors that concern all conditions together. Brackets are only counted; their order isn't checked. */
export function conditionListErrors(
  rows: readonly Record<'numberopenbrackets' | 'numberclosebrackets' | 'newvalueoperatorId', number | null>[],
  triggerType: number | null,
  goalAction: number | null,
) {
  const needsChange =
    triggerType === null || (triggerType === WorkflowTriggerType.valueChange && goalAction !== recordCreated);
  return {
    bracketCountMismatch:
      rows.reduce((open, row) => open + Number(row.numberopenbrackets) - Number(row.numberclosebrackets), 0) !== 0,
    missingChangedOperator: needsChange && !rows.some((row) => row.newvalueoperatorId === changed),
  };
}

/** Whether conditions make sense. They don't if the schedule has its own query, or runs without records. */
export const showConditionsTab = (
  [first]: readonly Pick<WorkflowTimeTrigger, 'norecordIds' | 'triggersql'>[],
  triggerType: number | null,
): boolean => triggerType !== WorkflowTriggerType.time || !first || !(isOn(first.norecordIds) || first.triggersql);

/** The module whose labels and records are used in a rule about this object. */
export const moduleOfObject: Record<number, number | undefined> = {
  1: ModuleId.stay,
  2: ModuleId.task,
  4: ModuleId.room,
  5: ModuleId.invoice,
  6: ModuleId.building,
  7: ModuleId.company,
  8: ModuleId.option,
};

const around: Record<number, number[] | undefined> = {
  [ModuleId.stay]: [ModuleId.room, ModuleId.label, ModuleId.building],
  [ModuleId.room]: [ModuleId.label, ModuleId.building],
};

/** A module, and the modules that contain its records: a stay belongs to a room, and a room to a building. */
export const modulesAround = (module: number | null | undefined): number[] =>
  module ? [module, ...(around[module] ?? [])] : [];

/** The record sets whose standard fields a record has. A stay also has the fields of its contact. */
export const setsAround = (recordSet: number | null): (number | null)[] =>
  recordSet === RecordSet.stay ? [RecordSet.contact, RecordSet.stay] : [recordSet];

const targets = {
  tagId: [ActionType.label],
  tasktemplateId: [ActionType.task],
  targetfieldId: [ActionType.field],
  broadcasteventId: [4],
  customermessageId: [ActionType.message, 8, 13, 14],
  serviceitemId: [9],
  invoiceitemtemplateId: [10],
  addinvoiceitemscheduler: [ActionType.defaultSchedule, ActionType.schedule],
};

/** The field that names what an action of this type uses, e.g. its task template. */
export const targetOf = (actionType: number | null) =>
  (Object.keys(targets) as (keyof typeof targets)[]).find((name) => targets[name].some((type) => type === actionType));

/** The field that holds the value which an action writes. */
export function writtenMember(valueType: number | null) {
  const kind = valueKind(valueType);
  return kind && kind !== 'userId' ? (`targetvalue${kind}` as const) : undefined;
}

type Acting = Pick<
  WorkflowAction,
  'targetrecordtypeId' | 'workflowactiontypeId' | 'datatypeId' | 'tagId' | 'addTag' | 'targetfieldId'
>;

/** The field or label that an action changes. It defines the type of the value. */
export const writtenTo = ({
  workflowactiontypeId: type,
  tagId,
  targetfieldId,
}: Pick<Acting, 'workflowactiontypeId' | 'tagId' | 'targetfieldId'>) =>
  type === ActionType.field || (type !== ActionType.label && !tagId)
    ? { fieldId: targetfieldId, labelId: null }
    : { fieldId: null, labelId: tagId };

export function actionNeeds(action: Acting, valueType: number | null) {
  const type = action.workflowactiontypeId;
  const isEntered = action.datatypeId !== DataType.query || type === ActionType.withoutData;
  const writes = isEntered && action.addTag === 1 && (type === ActionType.label || type === ActionType.field);
  return [
    action.targetrecordtypeId === TargetRecordType.fixed ? ('staticrecordId' as const) : undefined,
    action.targetrecordtypeId === TargetRecordType.query ? ('recordsql' as const) : undefined,
    isEntered ? targetOf(type) : ('datasql' as const),
    action.tagId ? ('addTag' as const) : undefined,
    writes ? writtenMember(valueType) : undefined,
  ].filter((name) => name !== undefined);
}

export const loopRefusal =
  "This rule, as configured, could both be triggered and trigger another rule. This may result in a never ending loop. Please contact customer support if you believe this isn't the case, and we will override this safeguard!";
