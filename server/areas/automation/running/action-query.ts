import { targetOf, writtenMember, writtenTo } from '../../../../src/app/automation/rule-needs.model.ts';
import { DataType, TargetRecordType } from '../../../../src/app/automation/workflow-rule.model.ts';
import { systemCall } from '../../../platform/house.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Store } from '../../../platform/store.ts';
import { valueTypeOf } from '../metadata.ts';
import type { StoredAction } from '../workflow-rule.service.ts';
import { kindOf } from './action-target.ts';
import type { DueAction } from './due-actions.ts';
import { findRuleRecord, type RecordKind, type RuleRecord } from './rule-record.ts';
import { queriedValues } from './rule-query.ts';

/** The results of an action's queries. */
export interface Queried {
  /** The records to change, in place of the record that started the rule. */
  records?: RuleRecord[];
  /** The fields of the action whose values come from a query. */
  members?: Partial<StoredAction>;
  /** The error if a query has failed. */
  problem?: string;
}

export const hasQuery = ({ targetrecordtypeId, datatypeId }: StoredAction): boolean =>
  targetrecordtypeId === TargetRecordType.query || datatypeId === DataType.query;

export async function queryFor(
  store: Store,
  action: StoredAction,
  { customerId, subject }: DueAction,
): Promise<Queried> {
  const valuesOf = (sql: string) =>
    queriedValues(systemCall(store, customerId), { sql, configurations: action.configHintAction, subject });
  const queried: Queried = {};
  try {
    if (action.targetrecordtypeId === TargetRecordType.query) {
      const [kind, ids] = [kindOf(action), await valuesOf(action.recordsql!)];
      queried.records = ids.flatMap((id) => (kind && findOwn(store, customerId, kind, id)) || []);
    }
    if (action.datatypeId === DataType.query) {
      const { fieldId, labelId } = writtenTo(action);
      const type = valueTypeOf(systemCall(store, customerId), fieldId, labelId);
      const target = targetOf(action.workflowactiontypeId);
      const member = target === 'tagId' || target === 'targetfieldId' ? writtenMember(type) : target;
      const [value = null] = await valuesOf(action.datasql!);
      if (member) queried.members = { [member]: value };
    }
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure;
    queried.problem = failure.message;
  }
  return queried;
}

/** Finds a record by an id from a query. The query can return any number, so the record must belong to the customer. */
function findOwn(store: Store, customerId: number, kind: RecordKind, id: number | string): RuleRecord | undefined {
  const record = findRuleRecord(store, `${kind} ${id}`);
  return (record?.[kind] as { customerId: number } | undefined)?.customerId === customerId ? record : undefined;
}
