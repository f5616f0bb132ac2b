import { DateTime } from 'luxon';

import { foreignKey, inSubject } from '../../../platform/dependents.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Store, Stored } from '../../../platform/store.ts';
import type { StoredWorkflowRule } from '../workflow-rule.service.ts';

/** An action that is waiting to run, because its rule has started. It is deleted after it has run. */
export interface DueAction extends OwnedRecord {
  ruleId: number;
  actionId: number;
  /** The kind and id of the record that started the rule, e.g. "stay 42". Empty if there is none. */
  subject: string;
  /** The planned time. The action may run later if the server was off. */
  dueAt: string;
  runsFrom: string;
  /** The number of rules that have started one another, including this one. It limits endless loops. */
  chainLength: number;
}

export const dueActions = (store: Store) => store.collection<DueAction>('dueRuleActions');

/** For rules that run once per record: the records for which they have run. */
const pastRecords = (store: Store) => store.collection<Stored & { ruleId: number; subject: string }>('pastRuleRecords');

for (const anchor of ['stay', 'contact', 'room'] as const) {
  foreignKey(anchor, dueActions, inSubject(), 'remove');
  foreignKey(anchor, pastRecords, inSubject(), 'remove');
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

/** Adds a rule's actions to the queue, sorted by execution group and then by their order in the rule. */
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
  for (const action of active.toSorted((a, b) => (a.executiongroup ?? 0) - (b.executiongroup ?? 0))) {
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
