import { DateTime } from 'luxon';

import { hangsOn, inSubject } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store, Stored } from '../../../platform/store.ts';
import type { StoredWorkflowRule } from '../workflow-rule.service.ts';

/** An action of a rule that has started. It stays here until it has run. */
export interface DueAction extends OwnedRecord {
  ruleId: number;
  actionId: number;
  /** The record that the rule runs for: kind and id, as in "stay 42". Empty when there is none. */
  subject: string;
  /** When it should have run, had the server been on. */
  dueAt: string;
  runsFrom: string;
  /** How many rules have started one another, this one included. */
  chainLength: number;
}

export const dueActions = (store: Store) => store.collection<DueAction>('dueRuleActions');

/** For rules that run once for each record: those that had it. */
const pastRecords = (store: Store) => store.collection<Stored & { ruleId: number; subject: string }>('pastRuleRecords');

for (const anchor of ['stay', 'contact', 'room'] as const) {
  hangsOn(anchor, dueActions, inSubject(), 'remove');
  hangsOn(anchor, pastRecords, inSubject(), 'remove');
}

export const hasRunFor = (
  store: Store,
  { id, singleexecution }: Pick<StoredWorkflowRule, 'id' | 'singleexecution'>,
  subject: string,
): boolean =>
  Boolean(singleexecution) &&
  pastRecords(store)
    .by('subject', subject)
    .some(({ ruleId }) => ruleId === id);

const longestChain = 10;

/** Puts the actions of a rule in line: by their execution group, and in a group as they are listed. */
export function startRule(
  store: Store,
  rule: StoredWorkflowRule,
  subject: string,
  { chainLength = 1, dueAt }: { chainLength?: number; dueAt?: string },
): void {
  if (chainLength > longestChain) {
    const { transactionworkflowname } = rule;
    console.warn(
      `The rule "${transactionworkflowname}" did not start for ${subject}: ${longestChain} rules have started one another.`,
    );
    return;
  }
  if (rule.singleexecution) pastRecords(store).insert({ ruleId: rule.id, subject });
  const now = DateTime.utc();
  const runsFrom = rule.executeimmediately ? now : now.startOf('minute').plus({ minutes: 1 });
  const active = rule.actions.filter((action) => action.active);
  for (const action of active.toSorted((one, other) => (one.executiongroup ?? 0) - (other.executiongroup ?? 0))) {
    dueActions(store).insert({
      customerId: rule.customerId,
      ruleId: rule.id,
      actionId: action.workflowactionId!,
      subject,
      dueAt: dueAt ?? now.toISO(),
      runsFrom: runsFrom.toISO(),
      chainLength,
    });
  }
}
