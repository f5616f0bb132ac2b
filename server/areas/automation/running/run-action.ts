import { targetOf } from '../../../../src/app/automation/rule-needs.model.ts';
import { shownDay } from '../../../platform/days.ts';
import { systemCall } from '../../../platform/house.ts';
import type { JobStep } from '../../../platform/jobs.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { runs } from '../runs.ts';
import { type StoredAction, workflowRules } from '../workflow-rule.service.ts';
import { hasQuery, type Queried, queryFor } from './action-query.ts';
import { kindOf, targetOfAction } from './action-target.ts';
import { NothingToDo } from './actions/action-call.ts';
import { performers } from './actions/performers.ts';
import { type DueAction, dueActions } from './due-actions.ts';
import { findRuleRecord, type RuleRecord } from './rule-record.ts';
import { settleUndone, tellLateMessage, tellUndone } from './undone-actions.ts';

const oneDay = 86_400_000;

const findAction = (store: Store, { ruleId, actionId }: DueAction): StoredAction | undefined =>
  workflowRules(store)
    .get(ruleId)
    ?.actions.find(({ workflowactionId }) => workflowactionId === actionId);

/** Runs an action. Its queries may take seconds, so they run before the transaction. */
export function runDue(server: Server, due: DueAction): ReturnType<JobStep> {
  const action = findAction(server.store, due);
  if (!action || !hasQuery(action)) return runAction(server, due);
  return queryFor(server.store, action, due).then((queried) => () => runAction(server, due, queried));
}

/** Runs an action and removes it from the queue, in the same transaction. A failed action is logged and not repeated. */
function runAction(server: Server, due: DueAction, { records, members, problem }: Queried = {}): void {
  const { store } = server;
  dueActions(store).remove(due.id);
  const rule = workflowRules(store).get(due.ruleId);
  const stored = findAction(store, due);
  const action = stored && { ...stored, ...members };
  const about = due.subject ? findRuleRecord(store, due.subject) : {};
  // The rule, the action or the record may have been deleted or switched off since the rule started.
  if (!rule?.active || !action?.active || !about) return;

  const { transactionworkflowname: name, customerId } = rule;
  const log = (why: string) =>
    console.warn(
      `The action "${action.workflowactionname}" of the rule "${name}" has not run for ${due.subject || 'the house'}: ${why}`,
    );
  const isMessage = targetOf(action.workflowactiontypeId) === 'customermessageId';
  if (isMessage && Date.now() - Date.parse(due.dueAt) > oneDay) {
    tellLateMessage(server, action, about);
    return log(`it was due on ${shownDay(due.dueAt)}`);
  }
  const perform = performers[action.workflowactiontypeId];
  if (!perform) return log('this server does not run this type of action');

  const refused = (record: RuleRecord, why: string) => {
    log(why);
    tellUndone(server, rule, action, { record, why });
  };
  if (problem) return refused(about, problem);

  const call = systemCall(store, customerId, {
    rule: name,
    action: action.workflowactionname,
    chainLength: due.chainLength,
    startsNoRules: Boolean(action.preventtriggerworkflows),
  });
  // If the action fails for one record, the changes to the others are kept.
  for (const chosen of records ?? [undefined]) {
    try {
      store.savepoint(() => {
        const record = chosen ?? targetOfAction(store, action, about);
        const affected = perform({ server, call, action, record, kind: kindOf(action) });
        const ran = {
          customerId,
          ruleId: rule.id,
          actionName: action.workflowactionname,
          subject: due.subject,
          dueAt: due.dueAt,
          at: new Date().toISOString(),
        };
        if (affected) runs(store).insert({ ...runFor(about), ...affected, ...ran });
      });
      settleUndone(server, action, chosen ?? about);
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      if (failure instanceof NothingToDo) log(failure.message);
      else refused(chosen ?? about, failure.message);
    }
  }
}

/** The record that started the rule, for a new history entry that lists no changed records yet. */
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
