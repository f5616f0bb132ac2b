import { TargetRecordType } from '../../../../src/app/automation/workflow-rule.model.ts';
import { ModuleId } from '../../../../src/app/labels/label.model.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import type { StoredAction } from '../workflow-rule.service.ts';
import { findRuleRecord, type RecordKind, type RuleRecord } from './rule-record.ts';

const kindOfModule: Record<number, RecordKind | undefined> = {
  [ModuleId.task]: 'task',
  [ModuleId.room]: 'room',
  [ModuleId.invoice]: 'invoice',
  [ModuleId.company]: 'company',
  [ModuleId.building]: 'building',
  [ModuleId.contact]: 'contact',
  [ModuleId.option]: 'option',
};

/** The kind of record that an action changes. Undefined for an action without a record. */
export const kindOf = ({ targetrecordtypeId, moduleId, guestinstance }: StoredAction): RecordKind | undefined => {
  if (targetrecordtypeId === TargetRecordType.none) return undefined;
  return moduleId === ModuleId.stay ? (guestinstance ? 'stay' : 'contact') : kindOfModule[moduleId!];
};

/** The record that an action changes, with related records: the one that started the rule, or a fixed one. */
export function targetOfAction(store: Store, action: StoredAction, about: RuleRecord): RuleRecord {
  if (action.targetrecordtypeId === TargetRecordType.none) return {};
  if (action.targetrecordtypeId !== TargetRecordType.fixed) return about;
  const record = findRuleRecord(store, `${kindOf(action)} ${action.staticrecordId}`);
  if (!record) throw new Refusal(400, 'its fixed record does not exist any more');
  return record;
}
