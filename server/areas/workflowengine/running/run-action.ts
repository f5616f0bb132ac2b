import { ModuleId } from '../../../../src/app/labels/label.model.ts';
import { targetOf, writtenMember, writtenTo } from '../../../../src/app/workflowengine/rule-needs.model.ts';
import { DataType, TargetRecordType } from '../../../../src/app/workflowengine/workflow-rule.model.ts';
import { shownDay } from '../../../platform/days.ts';
import { houseCall } from '../../../platform/house.ts';
import type { JobStep } from '../../../platform/jobs.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { valueTypeOf } from '../metadata.ts';
import { runs } from '../runs.ts';
import { type StoredAction, workflowRules } from '../workflow-rule.service.ts';
import { performers } from './actions/performers.ts';
import { type DueAction, dueActions } from './due-actions.ts';
import { findRuleRecord, type RecordKind, type RuleRecord } from './rule-record.ts';
import { queriedValues } from './rule-query.ts';

const oneDay = 86_400_000;

/** What the queries of an action have given. */
interface Queried {
  /** The records to work on, in place of the one that started the rule. */
  records?: RuleRecord[];
  /** The members of the action that a query fills. */
  members?: Partial<StoredAction>;
  /** Why a query failed. */
  problem?: string;
}

const findAction = (store: Store, { ruleId, actionId }: DueAction): StoredAction | undefined =>
  workflowRules(store)
    .get(ruleId)
    ?.actions.find(({ workflowactionId }) => workflowactionId === actionId);

/** Queries may take seconds: they run before the transaction. */
export function runDue(server: Server, due: DueAction): ReturnType<JobStep> {
  const action = findAction(server.store, due);
  const hasQuery =
    action && (action.targetrecordtypeId === TargetRecordType.query || action.datatypeId === DataType.query);
  if (!hasQuery) return runAction(server, due);
  return query(server.store, action, due).then((queried) => () => runAction(server, due, queried));
}

async function query(store: Store, action: StoredAction, { customerId, subject }: DueAction): Promise<Queried> {
  const valuesOf = (sql: string) =>
    queriedValues(store, { sql, customerId, configurations: action.configHintAction, subject });
  const queried: Queried = {};
  try {
    if (action.targetrecordtypeId === TargetRecordType.query) {
      const [kind, ids] = [kindOf(action), await valuesOf(action.recordsql!)];
      queried.records = ids.flatMap((id) => (kind && findOwn(store, customerId, kind, id)) || []);
    }
    if (action.datatypeId === DataType.query) {
      const { fieldId, labelId } = writtenTo(action);
      const type = valueTypeOf(houseCall(store, customerId), fieldId, labelId);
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

/** A query may give any number: it leads to the customer's own records only. */
function findOwn(store: Store, customerId: number, kind: RecordKind, id: number | string): RuleRecord | undefined {
  const record = findRuleRecord(store, `${kind} ${id}`);
  return (record?.[kind] as { customerId: number } | undefined)?.customerId === customerId ? record : undefined;
}

/** Runs an action and strikes it off the list, both in one transaction. What can't be done is logged and not tried again. */
function runAction(server: Server, due: DueAction, { records, members, problem }: Queried = {}): void {
  const { store } = server;
  dueActions(store).remove(due.id);
  const rule = workflowRules(store).get(due.ruleId);
  const stored = findAction(store, due);
  const action = stored && { ...stored, ...members };
  const about = due.subject ? findRuleRecord(store, due.subject) : {};
  // Somebody has deleted or switched off what it needs.
  if (!rule?.active || !action?.active || !about) return;

  const { transactionworkflowname: name, customerId } = rule;
  const log = (why: string) =>
    console.warn(
      `The action "${action.workflowactionname}" of the rule "${name}" has not run for ${due.subject || 'the house'}: ${why}`,
    );
  const isMessage = targetOf(action.workflowactiontypeId) === 'customermessageId';
  if (isMessage && Date.now() - Date.parse(due.dueAt) > oneDay) return log(`it was due on ${shownDay(due.dueAt)}`);
  if (problem) return log(problem);
  const perform = performers[action.workflowactiontypeId];
  if (!perform) return log('this server does not run this type of action');

  const call = houseCall(store, customerId, {
    rule: name,
    action: action.workflowactionname,
    chainLength: due.chainLength,
    startsNoRules: Boolean(action.preventtriggerworkflows),
  });
  try {
    store.savepoint(() => {
      for (const record of records ?? [targetOfAction(store, action, about)]) {
        const affected = perform({ server, call, action, record, kind: kindOf(action) });
        const ran = {
          customerId,
          ruleId: rule.id,
          actionName: action.workflowactionname,
          at: new Date().toISOString(),
        };
        if (affected) runs(store).insert({ ...runFor(about), ...affected, ...ran });
      }
    });
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure;
    log(failure.message);
  }
}

const kindOfModule: Record<number, RecordKind | undefined> = {
  [ModuleId.task]: 'task',
  [ModuleId.room]: 'room',
  [ModuleId.invoice]: 'invoice',
  [ModuleId.company]: 'company',
  [ModuleId.building]: 'building',
  [ModuleId.contact]: 'contact',
  [ModuleId.option]: 'option',
};

/** Nothing for an action without a record. */
const kindOf = ({ targetrecordtypeId, moduleId, guestinstance }: StoredAction): RecordKind | undefined => {
  if (targetrecordtypeId === TargetRecordType.none) return undefined;
  return moduleId === ModuleId.stay ? (guestinstance ? 'stay' : 'contact') : kindOfModule[moduleId!];
};

/** The record that started the rule, with those around it; or always the same one. */
function targetOfAction(store: Store, action: StoredAction, about: RuleRecord): RuleRecord {
  if (action.targetrecordtypeId === TargetRecordType.none) return {};
  if (action.targetrecordtypeId !== TargetRecordType.fixed) return about;
  const record = findRuleRecord(store, `${kindOf(action)} ${action.staticrecordId}`);
  if (!record) throw new Refusal(400, 'its fixed record does not exist any more');
  return record;
}

/** For the history: what the rule ran for, and nothing affected yet. */
const runFor = ({ stay, contact, task, invoice }: RuleRecord) => ({
  stayId: stay?.id ?? null,
  contactId: stay ? null : (contact?.id ?? null),
  taskId: task?.id ?? null,
  messageId: null,
  invoiceId: invoice?.id ?? null,
  stayIds: [],
  contactIds: [],
  taskIds: [],
  roomIds: [],
  invoiceIds: [],
});
