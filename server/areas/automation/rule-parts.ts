// Building blocks for sample rules and templates, in the format that the editor sends.
import {
  ActionType,
  Connector,
  DataType,
  RecordSet,
  TargetRecordType,
  WorkflowTriggerType,
} from '../../../src/app/automation/workflow-rule.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import { ConditionOperator } from '../../../src/app/posts/surveys/survey.model.ts';

/**
 * Ids of standard fields. They must also occur in the metadata, because a condition or an action
 * with an unknown field id is refused on saving.
 */
export const Field = {
  status: 201,
  arrival: 202,
  departure: 203,
  nights: 204,
  room: 205,
  score: 501,
  invoiceStatus: 701,
  dueDate: 703,
};
export const daily = { intervaltime: 1, intervaltimetypeId: 3 };
export const days = 3;

/**
 * The mere presence of timeTriggers makes it a time rule, even if valueTriggers are given too;
 * these then act as conditions. Parts come last and can replace any default.
 */
export const stayRule = (transactionworkflowname: string, description: string, parts: object) => ({
  transactionworkflowname,
  description,
  workflowengineobjectId: 1,
  workflowenginerecordId: RecordSet.stay,
  workflowtriggertypeId: 'timeTriggers' in parts ? WorkflowTriggerType.time : WorkflowTriggerType.valueChange,
  executeimmediately: 1,
  active: 1,
  ...parts,
});

export const changes = (watched: object) => ({
  oldvalueoperatorId: ConditionOperator.any,
  newvalueoperatorId: ConditionOperator.changed,
  ...watched,
});

/**
 * Replaces "changed" with "equal". The first condition in a list passes connectorId null, and 2
 * means "Or".
 */
export const andIs = (compared: object) =>
  changes({ connectorId: Connector.and, newvalueoperatorId: ConditionOperator.equal, ...compared });

/**
 * Needs both conditions: the second alone would also hold when something else changes on a stay
 * with this status.
 */
export const statusBecomes = (newvaluelist: number) => [
  changes({ changedfieldId: Field.status }),
  andIs({ changedfieldId: Field.status, newvaluelist }),
];

export const action = (workflowactionname: string, type: keyof typeof ActionType | number, more: object) => ({
  workflowactionname,
  workflowactiontypeId: typeof type === 'number' ? type : ActionType[type],
  active: 1,
  executiongroup: 0,
  targetrecordtypeId: TargetRecordType.own,
  moduleId: ModuleId.stay,
  guestinstance: 1,
  datatypeId: DataType.entered,
  ...more,
});
