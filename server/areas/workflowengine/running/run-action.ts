/*
 * Carries out one waiting action of a rule. An action with a query has it answered first; then the
 * entry leaves the list, rule and record are read afresh, and the performer for the action's type
 * is called for each record. What it affected is written to the history. A refusal is logged and
 * ends there, while other failures are thrown on.
 */
import { targetOf } from '../../../../src/app/workflowengine/rule-needs.model.ts';
import { customers } from '../../../platform/accounts.ts';
import { shownDay } from '../../../platform/days.ts';
import { houseCall } from '../../../platform/house.ts';
import type { JobStep } from '../../../platform/jobs.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { aboutRecord } from '../../messages/render.service.ts';
import { tellTooLate } from '../../messages/send.service.ts';
import { storedMessages } from '../../messages/stored-messages.service.ts';
import { runs } from '../runs.ts';
import { type StoredAction, workflowRules } from '../workflow-rule.service.ts';
import { hasQuery, type Queried, queryFor } from './action-query.ts';
import { kindOf, targetOfAction } from './action-target.ts';
import { performers } from './actions/performers.ts';
import { type DueAction, dueActions } from './due-actions.ts';
import { findRuleRecord, type RuleRecord } from './rule-record.ts';

const oneDay = 86_400_000;

const findAction = (store: Store, { ruleId, actionId }: DueAction): StoredAction | undefined =>
  workflowRules(store)
    .get(ruleId)
    ?.actions.find(({ workflowactionId }) => workflowactionId === actionId);

/** Queries may take seconds: they run before the transaction. */
export function runDue(server: Server, due: DueAction): ReturnType<JobStep> {
  // Without a query the action runs right here. With one, the caller gets a promise of a function
  // and must call it, or the action stays on the list.
  const action = findAction(server.store, due);
  if (!action || !hasQuery(action)) return runAction(server, due);
  return queryFor(server.store, action, due).then((queried) => () => runAction(server, due, queried));
}

/** Runs an action and strikes it off the list, both in one transaction. What can't be done is logged and not tried again. */
function runAction(server: Server, due: DueAction, { records, members, problem }: Queried = {}): void {
  const { store } = server;
  // Removal comes before all checks, so the early returns below also use up the entry.
  dueActions(store).remove(due.id);
  const rule = workflowRules(store).get(due.ruleId);
  // Looked up again, since the rule may have changed while the query ran. The query's `members`
  // then replace stored fields of the same name.
  const stored = findAction(store, due);
  const action = stored && { ...stored, ...members };
  // No subject gives an empty object, which passes the check below; a subject whose record can't
  // be found does not.
  const about = due.subject ? findRuleRecord(store, due.subject) : {};
  // Somebody has deleted or switched off what it needs.
  if (!rule?.active || !action?.active || !about) return;

  const { transactionworkflowname: name, customerId } = rule;
  const log = (why: string) =>
    console.warn(
      `The action "${action.workflowactionname}" of the rule "${name}" has not run for ${due.subject || 'the house'}: ${why}`,
    );
  const isMessage = targetOf(action.workflowactiontypeId) === 'customermessageId';
  // Only messages expire: one due at 10:00 is dropped from just after 10:00 the next day, while
  // other actions run however late they are.
  if (isMessage && Date.now() - Date.parse(due.dueAt) > oneDay) {
    const [message, record] = [storedMessages(store).get(action.customermessageId ?? 0), about.stay ?? about.contact];
    const customer = customers(store).get(customerId)!;
    // Without the message or a person to name, the delay is only logged.
    if (message && record) tellTooLate(server, message, aboutRecord(store, { customer }, record));
    return log(`it was due on ${shownDay(due.dueAt)}`);
  }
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
      // The single target stands in only when there is no list from a query. An empty list runs
      // nothing and leaves no trace in the history.
      for (const record of records ?? [targetOfAction(store, action, about)]) {
        const affected = perform({ server, call, action, record, kind: kindOf(action) });
        const ran = {
          customerId,
          ruleId: rule.id,
          actionName: action.workflowactionname,
          at: new Date().toISOString(),
        };
        // Later spreads win: the blank lists of `runFor` give way to what was affected, and `ran`
        // has the last word. Without a result no run is written.
        if (affected) runs(store).insert({ ...runFor(about), ...affected, ...ran });
      }
    });
  } catch (failure) {
    // The catch is outside the savepoint, so a refusal at the second of three records also ends
    // the work on the third.
    if (!(failure instanceof Refusal)) throw failure;
    log(failure.message);
  }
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
