import { wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Area } from '../../platform/area.ts';
import { transactions } from '../history/history.service.ts';
import { addSampleRules } from './sample.ts';
import { reevaluations, workflowRules } from './workflow-rule.service.ts';

export const workflowEngineArea: Area = {
  name: 'workflowengine',
  setUp(server) {
    const { store } = server;
    server.get('/workflowengine/getWorkflowengineRules', 'everyone', ({ customer }) =>
      workflowRules(store)
        .by('customerId', customer.id)
        .map(({ id, ...rule }) => ({ ...rule, transactionworkflowId: id })),
    );
    // Rules run on the real application server; here the request is checked and kept.
    server.post('/workflowengine/reevaluateTransaction', 'superAdmin', ({ body, customer, user }) => {
      const transaction = transactions(store).get(wholeNumber(body['transactionId'], 'transactionId'));
      if (transaction?.customerId !== customer.id) throw new Refusal(404, 'There is no such change');
      if (body['transactionworkflowId'] === undefined)
        throw new Refusal(400, 'Choose an automation rule, or all of them');
      const ruleId =
        body['transactionworkflowId'] === null
          ? null
          : wholeNumber(body['transactionworkflowId'], 'transactionworkflowId');
      if (ruleId !== null && workflowRules(store).get(ruleId)?.customerId !== customer.id) {
        throw new Refusal(404, 'There is no such automation rule');
      }
      reevaluations(store).insert({
        transactionId: transaction.id,
        ruleId,
        userId: user.id,
        at: new Date().toISOString(),
      });
    });
  },
  sample: addSampleRules,
};
