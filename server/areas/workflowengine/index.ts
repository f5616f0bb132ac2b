/*
 * Lists a customer's automation rules and takes requests to evaluate a transaction again. Such a
 * request is stored with its transaction, rule, user and time, and no rule is run here.
 */
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Area } from '../../platform/area.ts';
import { ownTransactions } from '../history/history.service.ts';
import { addSampleRules } from './sample.ts';
import { ownWorkflowRules, reevaluations } from './workflow-rule.service.ts';

const reevaluation = {
  transaction: field.record(ownTransactions).sentAs('transactionId'),
  /** Null stands for all rules. */
  rule: field.record(ownWorkflowRules).optional().ifSent().sentAs('transactionworkflowId'),
};

export const workflowEngineArea: Area = {
  name: 'workflowengine',
  setUp(server) {
    const { store } = server;
    // The stored `id` leaves under the name `transactionworkflowId`, the same name by which a
    // request refers to a rule.
    server.get('/workflowengine/getWorkflowengineRules', ['admin', 'superAdmin'], (call) =>
      ownWorkflowRules.list(call).map(({ id, ...rule }) => ({ ...rule, transactionworkflowId: id })),
    );
    // Rules run on the real application server; here the request is checked and kept.
    server.post('/workflowengine/reevaluateTransaction', 'superAdmin', reevaluation, ({ sent, user }) => {
      // Undefined and null differ here: a rule that was not sent is refused, while null passes and
      // is stored as a null `ruleId`.
      if (sent.rule === undefined) throw new Refusal(400, 'Choose an automation rule, or all of them');
      reevaluations(store).insert({
        transactionId: sent.transaction.id,
        ruleId: sent.rule?.id ?? null,
        userId: user.id,
        at: new Date().toISOString(),
      });
    });
  },
  sample: addSampleRules,
};
