import { ActionType, Connector, WorkflowTriggerType } from '../../../src/app/automation/workflow-rule.model.ts';
import { ConditionOperator } from '../../../src/app/posts/surveys/survey.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers } from '../../platform/accounts.ts';
import { read } from '../../platform/fields.ts';
import { systemCall } from '../../platform/house.ts';
import type { Store } from '../../platform/store.ts';
import { ruleFields } from './rule-fields.ts';
import { action, changes, Field, stayRule } from './rule-parts.ts';
import { storeRule } from './saving.ts';
import { type StoredAction, type StoredWorkflowRule, workflowRules } from './workflow-rule.service.ts';

const wasNot = (oldvaluelist: number, more = {}) =>
  changes({
    changedfieldId: Field.status,
    oldvalueoperatorId: ConditionOperator.notEqual,
    oldvaluelist,
    ...more,
  });
const and = { connectorId: Connector.and, newvalueoperatorId: ConditionOperator.any };

/** Starts when a stay is booked or gets another room, but not at a check-in. */
export const roomRule = stayRule(
  'Status or Room changed',
  'Guests who are booked, or get another room, are billed by the schedules that the rates of their room name.',
  {
    valueTriggers: [
      wasNot(StayStatus.reserved),
      wasNot(StayStatus.checkedIn, and),
      wasNot(StayStatus.checkedOut, and),
      changes({ connectorId: Connector.or, changedfieldId: Field.room }),
    ],
    actions: [action('Bill by the rates of the room', 'defaultSchedule', { addinvoiceitemscheduler: 1 })],
  },
);

const systemRule = 1;
const isSystemRule = ({ transactionworkflowtypeId }: StoredWorkflowRule) => transactionworkflowtypeId === systemRule;

export const customersWithoutRoomRule = (store: Store): number[] =>
  customers(store)
    .all()
    .map(({ id }) => id)
    .filter((id) => !workflowRules(store).by('customerId', id).some(isSystemRule))
    .toArray();

/** Gives this rule to each customer. Users can change it or switch it off. */
export function addRoomRules(store: Store): void {
  const rule = { ...roomRule, transactionworkflowtypeId: systemRule };
  for (const id of customersWithoutRoomRule(store)) storeRule(store, id, read(systemCall(store, id), ruleFields, rule));
}

/** Tells users who link a schedule to a rate whether this rule will bill guests by it automatically. */
export function roomRuleInWords(store: Store, customerId: number): string {
  const bills = (action: StoredAction) => action.active && action.workflowactiontypeId === ActionType.defaultSchedule;
  const found = workflowRules(store)
    .by('customerId', customerId)
    // A time rule may bill guests later, but not when they are booked.
    .filter((rule) => rule.workflowtriggertypeId === WorkflowTriggerType.valueChange && rule.actions.some(bills));
  const running = found.find(({ active }) => active);
  if (running)
    return `Guests get this schedule when they are booked, by the rule "${running.transactionworkflowname}".`;
  const name = found[0]?.transactionworkflowname ?? roomRule.transactionworkflowname;
  return `Guests don't get this schedule by themselves: the rule "${name}" is off.`;
}
