/*
 * Finds automation rules that could start one another in a circle. The core test compares the
 * label or field that an action writes with the one that a condition watches. It is used in both
 * directions: which active actions would start a condition, and which rules an action would start.
 * mayLoop joins the two for one rule.
 */
import { ActionType, type LoopRisk, WorkflowTriggerType } from '../../../src/app/automation/workflow-rule.model.ts';
import type { Asker } from '../../platform/owned.ts';
import { orderedRules, type RuleForm, type StoredCondition, type StoredWorkflowRule } from './workflow-rule.service.ts';

type Watching = Pick<StoredCondition, 'changedfieldId' | 'changedlabelId'>;

interface Setting {
  workflowactiontypeId: number | null;
  tagId: number | null;
  targetfieldId: number | null;
  preventtriggerworkflows: 0 | 1;
}

function starts(action: Setting, row: Watching): boolean {
  if (action.preventtriggerworkflows) return false;
  // Without the check for a missing id, an action without a label would match a condition that
  // watches a field, because null === null.
  if (action.workflowactiontypeId === ActionType.label) return !!action.tagId && action.tagId === row.changedlabelId;
  if (action.workflowactiontypeId !== ActionType.field) return false;
  return !!action.targetfieldId && action.targetfieldId === row.changedfieldId;
}

/** The conditions whose values can start the rule. A time rule isn't started by changes; its conditions only filter records. */
const watchedBy = (rule: RuleForm) =>
  rule.workflowtriggertypeId === WorkflowTriggerType.valueChange ? rule.valueTriggers : [];

const named = ({ id, transactionworkflowname }: StoredWorkflowRule) => ({
  transactionworkflowId: id,
  transactionworkflowname,
});

/** All active rules except the one that is being edited. */
export const otherRules = (asker: Asker, isEdited: (rule: StoredWorkflowRule) => boolean) =>
  orderedRules(asker).filter((rule) => rule.active && !isEdited(rule));

export const actionsThatSet = (row: Watching, rules: StoredWorkflowRule[]): LoopRisk[] =>
  rules.flatMap((rule) =>
    rule.actions
      .filter((action) => action.active && starts(action, row))
      .map(({ workflowactionname }) => ({ ...named(rule), workflowactionname })),
  );

/**
 * Setting has no active flag, so mayLoop tests that before it calls this.
 */
export const rulesStartedBy = (action: Setting, rules: StoredWorkflowRule[]): LoopRisk[] =>
  rules.filter((rule) => watchedBy(rule).some((row) => starts(action, row))).map(named);

/**
 * The two halves may be met by different rules: A starts this rule and this rule starts B. Whether
 * B leads back to A isn't followed, so true means a possible loop, not a proven one.
 */
export const mayLoop = (rule: RuleForm, others: StoredWorkflowRule[]): boolean =>
  watchedBy(rule).some((row) => actionsThatSet(row, others).length) &&
  rule.actions.some((action) => action.active && rulesStartedBy(action, others).length);
