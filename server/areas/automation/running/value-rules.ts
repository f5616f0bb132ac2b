import { WorkflowTriggerType } from '../../../../src/app/automation/workflow-rule.model.ts';
import { ConditionOperator } from '../../../../src/app/posts/surveys/survey.model.ts';
import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';
import type { Store } from '../../../platform/store.ts';
import { replacedSince } from '../../history/history.service.ts';
import { contacts, stays } from '../../records/records.service.ts';
import { datesOfStay } from '../metadata.ts';
import { activeRules, type StoredCondition, type StoredWorkflowRule } from '../workflow-rule.service.ts';
import type { Change } from './changes.ts';
import { conditionsHold } from './conditions.ts';
import { hasRunFor, startRule } from './due-actions.ts';
import { watchedValue } from './field-values.ts';
import { aroundStay, findRuleRecord, kindOfSet, type RecordKind, type RuleRecord } from './rule-record.ts';

/** A record before and after a change. A new record has no values before. */
interface ChangedRecord {
  subject: string;
  before: RuleRecord | undefined;
  after: RuleRecord | undefined;
}

/** Starts all value-change rules whose conditions are true for this change, in their order. */
export function startValueRules(store: Store, change: Change): void {
  if (change.origin?.startsNoRules && !change.again) return;
  const rules = activeRules(store, change.customerId, WorkflowTriggerType.valueChange);
  const records = new Map<RecordKind, ChangedRecord[]>();
  for (const rule of rules) {
    const kind = kindOfSet[rule.workflowenginerecordId]!;
    if (!isMeant(rule, change)) continue;
    try {
      if (!records.has(kind)) records.set(kind, changedRecords(store, kind, change));
      for (const record of records.get(kind)!) {
        if (!hasRunFor(store, rule, record.subject) && isFulfilled(store, rule, record))
          startRule(store, rule, record.subject, { chainLength: (change.origin?.chainLength ?? 0) + 1 });
      }
    } catch (failure) {
      // An error in one rule must not stop the others.
      console.error(`The rule "${rule.transactionworkflowname}" failed for ${change.subject}:`, failure);
    }
  }
}

const goal = { created: 1, changed: 2 };

function isMeant({ id, goalaactionId, activeSince }: StoredWorkflowRule, { isNew, at, again }: Change): boolean {
  if (again?.ruleId && again.ruleId !== id) return false;
  if (!again && at < activeSince!) return false;
  return !goalaactionId || goalaactionId === (isNew ? goal.created : goal.changed);
}

/**
 * The records of this kind that a change concerns, with the values from right after the change. A change to a contact also
 * concerns the contact's stays.
 */
function changedRecords(store: Store, kind: RecordKind, change: Change): ChangedRecord[] {
  const { subject, isNew, before, after, transactionId = Infinity } = change;
  const [changedKind, id] = subject.split(' ');
  const then = replacedSince(store, subject, transactionId);
  if (changedKind === kind)
    return [
      {
        subject,
        before: isNew ? undefined : findRuleRecord(store, subject, { ...then, ...before }),
        after: findRuleRecord(store, subject, { ...then, ...after }),
      },
    ];
  const contact = contacts(store).get(Number(id));
  if (kind !== 'stay' || changedKind !== 'contact' || !contact || isNew) return [];
  return stays(store)
    .by('contactId', contact.id)
    .map((stay) => ({ ...stay, ...replacedSince(store, `stay ${stay.id}`, transactionId) }))
    .filter(({ statusFlag }) => !endedStatuses.includes(statusFlag))
    .map((stay) => ({
      subject: `stay ${stay.id}`,
      before: aroundStay(store, stay, { ...contact, ...then, ...before }),
      after: aroundStay(store, stay, { ...contact, ...then, ...after }),
    }));
}

/**
 * Whether a rule applies to a change. If it has "Changed" conditions, one of these values must have changed. Otherwise, with
 * "Or", any save would start it.
 */
function isFulfilled(store: Store, rule: StoredWorkflowRule, { before, after }: ChangedRecord): boolean {
  if (!after) return false;
  const { valueTriggers: rows } = rule;
  const valueOf = (row: StoredCondition) =>
    watchedValue(store, row, before ?? (isAboutMoving(rule, row) ? after : undefined), after);
  const watching = rows.filter((row) => row.newvalueoperatorId === ConditionOperator.changed);
  const hasChanged = watching.some((row) => {
    const value = valueOf(row);
    return value && value.old !== value.new;
  });
  return (hasChanged || !watching.length) && conditionsHold(rows, valueOf);
}

/**
 * Whether a condition is only about stays that are moved, like "Departure changed". A new stay counts as unchanged there, unless
 * the rule also compares the departure, or has a goal action.
 */
function isAboutMoving(
  { goalaactionId, valueTriggers }: StoredWorkflowRule,
  { changedfieldId }: StoredCondition,
): boolean {
  const { any, changed } = ConditionOperator;
  const isCompared = valueTriggers
    .filter((row) => row.changedfieldId === changedfieldId)
    .flatMap((row) => [row.oldvalueoperatorId, row.newvalueoperatorId])
    .some((operator) => operator !== any && operator !== changed);
  return !goalaactionId && !isCompared && datesOfStay.includes(changedfieldId!);
}
