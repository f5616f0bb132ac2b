import { ModuleId } from '../../../../src/app/labels/label.model.ts';
import { targetOf } from '../../../../src/app/workflowengine/rule-needs.model.ts';
import { TargetRecordType } from '../../../../src/app/workflowengine/workflow-rule.model.ts';
import { shownDay } from '../../../platform/days.ts';
import { houseCall } from '../../../platform/house.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { runs } from '../runs.ts';
import { type StoredAction, workflowRules } from '../workflow-rule.service.ts';
import { performers } from './actions/performers.ts';
import { type DueAction, dueActions } from './due-actions.ts';
import { findRuleRecord, type RecordKind, type RuleRecord } from './rule-record.ts';

const oneDay = 86_400_000;

/** Runs an action and strikes it off the list, both in one transaction. What can't be done is logged and not tried again. */
export function runAction(server: Server, due: DueAction): void {
  const { store } = server;
  dueActions(store).remove(due.id);
  const rule = workflowRules(store).get(due.ruleId);
  const action = rule?.actions.find(({ workflowactionId }) => workflowactionId === due.actionId);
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
      const affected = perform({ server, call, action, ...targetFor(store, action, about) });
      const ran = { customerId, ruleId: rule.id, actionName: action.workflowactionname, at: new Date().toISOString() };
      if (affected) runs(store).insert({ ...runFor(about), ...affected, ...ran });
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

/** The record that an action works on: the one that started the rule or one around it, or always the same one. */
function targetFor(
  store: Store,
  action: StoredAction,
  about: RuleRecord,
): { record: RuleRecord; kind: RecordKind | undefined } {
  const { targetrecordtypeId, moduleId, guestinstance, staticrecordId } = action;
  if (targetrecordtypeId === TargetRecordType.none) return { record: {}, kind: undefined };
  const kind = moduleId === ModuleId.stay ? (guestinstance ? 'stay' : 'contact') : kindOfModule[moduleId!];
  if (targetrecordtypeId !== TargetRecordType.fixed) return { record: about, kind };
  const record = kind && findRuleRecord(store, `${kind} ${staticrecordId}`);
  if (!record) throw new Refusal(400, 'its fixed record does not exist any more');
  return { record, kind };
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
