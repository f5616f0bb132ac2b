/*
 * Holds the automation rules and the wishes for a second look at a change, each in a collection of
 * the store.
 */
import type { WorkflowRule } from '../../../src/app/workflowengine/workflow-rule.model.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

/**
 * Leaves out `transactionworkflowId` and adds the customer, since the rules of all customers share
 * one collection.
 */
export interface StoredWorkflowRule extends Stored, Omit<WorkflowRule, 'transactionworkflowId'> {
  customerId: number;
}

/** A wish that the rules look at a change again. */
export interface Reevaluation extends Stored {
  transactionId: number;
  /** Null for all rules. */
  ruleId: number | null;
  userId: number;
  at: string;
}

export const workflowRules = (store: Store) => store.collection<StoredWorkflowRule>('workflowRules');
export const ownWorkflowRules = new Owned('automation rule', workflowRules);
export const reevaluations = (store: Store) => store.collection<Reevaluation>('reevaluations');
