import { loopRefusal, targetOf } from '../../../src/app/automation/rule-needs.model.ts';
import type { NextRun } from '../../../src/app/automation/workflow-lists.model.ts';
import { WorkflowTriggerType } from '../../../src/app/automation/workflow-rule.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { nextPosition } from '../../platform/positions.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { ownMessages, storedMessages } from '../guest-messages/stored-messages.service.ts';
import { mayLoop, otherRules } from './loops.ts';
import { checkQueries, checkRule, checkStart } from './rule-checks.ts';
import { ruleFields, ruleStart } from './rule-fields.ts';
import { nextRun } from './running/next-run.ts';
import { clockIn } from './running/schedule.ts';
import { onWallClock } from './wall-clock.ts';
import {
  activeFrom,
  configurationsOf,
  orderedRules,
  ownWorkflowRules,
  type RuleForm,
  type RuleStart,
  type StoredWorkflowRule,
  workflowRules,
} from './workflow-rule.service.ts';

const edited = { transactionworkflowId: field.id().optional(), usingTemplate: field.flag() };
export const saveFields = { ...edited, ...ruleFields };
export const startFields = { ...edited, ...ruleStart };

/** Finds the stored rule that is being changed. A rule from a template contains the template's ids, but is new. */
function editedRule<Rule extends RuleStart>(call: Call, sent: Sent<typeof edited> & Rule) {
  const { transactionworkflowId: id, usingTemplate, ...rule } = sent;
  const before = id && !usingTemplate ? ownWorkflowRules.get(call, id) : undefined;
  if (rule.workflowtriggertypeId !== WorkflowTriggerType.time) rule.timeTriggers = [];
  for (const trigger of rule.timeTriggers) Object.assign(trigger, onWallClock(trigger, call.customer.timeZone));
  return { rule, before };
}

/** Says before the save when a time rule would start next, and for whom. */
export function nextRunOfEdited(call: Call<typeof startFields>): Promise<NextRun[]> {
  const { rule, before } = editedRule(call, call.sent);
  checkQueries(call, { ...rule, actions: [] });
  return nextRunOf(call, rule, before);
}

/** When a time rule would start next, and for whom, if it were switched on now. `before` is its stored version. */
export function nextRunOf(call: Call, rule: RuleStart, before?: StoredWorkflowRule): Promise<NextRun[]> {
  checkStart(call, rule);
  const zone = call.customer.timeZone;
  const on = clockIn(zone, Date.parse(activeFrom({ ...rule, active: 1 }, before)!));
  return nextRun(call, { ...rule, id: before?.id ?? 0 }, { now: clockIn(zone, Date.now()), on, zone });
}

export function saveRule(call: Call<typeof saveFields>): StoredWorkflowRule {
  const { rule, before } = editedRule(call, call.sent);
  // The editor also sends the label's name, which it received only for display. It is needed only if there is no label.
  for (const row of rule.valueTriggers) if (row.changedlabelId) row.changedLabelName = null;
  checkQueries(call, rule);
  demandRunnable(call, rule, before?.id);

  const saved = storeRule(call.store, call.customer.id, rule, before);
  markSentMessages(call);
  return saved;
}

/**
 * Refuses a rule that can't run or may cause an endless loop. Call it before saving, and before switching on a rule or an
 * action.
 */
export function demandRunnable(asker: Asker, rule: RuleForm, id?: number): void {
  checkRule(asker, rule);
  const others = otherRules(asker, (other) => other.id === id);
  if (!asker.user.superAdmin && mayLoop(rule, others)) throw new Refusal(403, loopRefusal);
}

export function storeRule(store: Store, customerId: number, sent: RuleForm, before?: StoredWorkflowRule) {
  const rule = structuredClone(sent);
  const number = <K extends string>(member: K, partsOf: (of: RuleForm) => Record<NoInfer<K>, number | null>[]) => {
    // A schedule, condition or action keeps its id if that belongs to this rule and isn't used twice.
    const free = new Set(before && partsOf(before).map((part) => part[member]));
    for (const part of partsOf(rule)) if (!free.delete(part[member])) part[member] = newPartId(store);
  };
  number('workflowtimetriggerId', ({ timeTriggers }) => timeTriggers);
  number('workflowvaluetriggerId', ({ valueTriggers }) => valueTriggers);
  number('workflowactionId', ({ actions }) => actions);
  number('transactionworkflowconfigurationId', configurationsOf);
  const activeSince = activeFrom(rule, before);
  if (before) return workflowRules(store).update(before.id, { ...rule, activeSince });

  const position = nextPosition(workflowRules(store).by('customerId', customerId));
  return workflowRules(store).insert({ ...rule, customerId, position, activeSince });
}

/** Creates an id that was never used before. The collection remembers the last id even when it is empty. */
function newPartId(store: Store): number {
  const ids = store.collection<Stored>('workflowPartIds');
  const { id } = ids.insert({});
  ids.remove(id);
  return id;
}

/** Marks the messages that rules send, for the list of messages. */
export function markSentMessages(asker: Asker): void {
  const rules = orderedRules(asker);
  for (const message of ownMessages.list(asker)) {
    const sender = rules.find(({ actions }) =>
      actions.some(
        (action) =>
          action.customermessageId === message.id && targetOf(action.workflowactiontypeId) === 'customermessageId',
      ),
    );
    const transactionworkflowname = sender?.transactionworkflowname ?? null;
    if (transactionworkflowname === (message.transactionworkflowname ?? null)) continue;
    storedMessages(asker.store).update(message.id, { transactionworkflowname });
  }
}
