/*
 * Registers the operations of the automation rules, in three groups: the rules themselves, what
 * their editor needs, and the reports of their runs. Handlers check a request and pass it on to
 * the modules for saving, loops, queries and runs. Saving has its own module, while order and
 * active state are written here; whatever is switched on must first pass `demandRunnable`.
 * Evaluating the rules isn't done by a request: `addRuleJob` adds that to the server, and a
 * request to evaluate a change again is just stored for it.
 */
import type { WorkflowCustomerValues } from '../../../src/app/automation/workflow-lists.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { orderedMessages } from '../guest-messages/stored-messages.service.ts';
import { ownServiceItems } from '../guest-services/services.service.ts';
import { ownTransactions } from '../history/history.service.ts';
import { ownItemTemplates } from '../invoices/setup/setup.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { ownQuestions } from '../surveys/surveys.service.ts';
import { ownTaskTemplates } from '../tasks/templates.service.ts';
import { actionsThatSet, otherRules, rulesStartedBy } from './loops.ts';
import { componentTypes, configurationTypes, fieldListValues, metadata } from './metadata.ts';
import { runTypedQuery } from './query/typed-query.ts';
import { longestQuery, standardField } from './rule-fields.ts';
import { addRuleJob } from './run-rules.ts';
import { history, report } from './runs.ts';
import { addSampleRules } from './sample/rules.ts';
import { demandRunnable, nextRunOf, nextRunOfEdited, saveFields, saveRule, startFields } from './saving.ts';
import { componentTypeOf, sentRule } from './sent-rule.ts';
import {
  activeFrom,
  orderedRules,
  ownWorkflowRules,
  reevaluations,
  templateRules,
  workflowRules,
} from './workflow-rule.service.ts';

/**
 * Turns the id that was sent into the stored rule and looks only among the customer's own rules,
 * so the handlers below receive a rule and don't repeat that check.
 */
const rule = field.record(ownWorkflowRules).sentAs('transactionworkflowId');
const anyId = field.id().optional();
const period = { startdate: field.moment(), enddate: field.moment() };

export const automationArea: Area = {
  name: 'automation',
  setUp(server) {
    serveRules(server);
    serveEditor(server);
    serveRuns(server);
    addRuleJob(server);
  },
  sample: addSampleRules,
};

function serveRules(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);
  const which = { transactionworkflowId: anyId, isTemplate: field.flag() };
  server.get('/workflowengine/getWorkflowengineRules', ['admin', 'superAdmin'], which, (call) => {
    const { transactionworkflowId: id, isTemplate } = call.sent;
    // With the customer's time zone, `sentRule` gives schedules in UTC for lists. The call for a
    // single rule leaves it out, and the editor gets local time.
    if (!id) return orderedRules(call).map((rule) => sentRule(call, rule, call.customer.timeZone));
    // Templates aren't found among the customer's own rules, so the flag decides where to look. An
    // id that isn't among the templates offered to this user gives undefined, and so the 404
    // below.
    const found = isTemplate ? templateRules(call).find((rule) => rule.id === id) : ownWorkflowRules.get(call, id);
    if (!found) throw new Refusal(404, "This template doesn't exist");
    return [sentRule(call, found)];
  });

  unlimited.post('/workflowengine/saveWorkflowEngineRule', 'admin', saveFields, (call) => ({
    transactionworkflowId: saveRule(call).id,
  }));

  // Takes the schedule as it stands in the editor, saved or not. The operation after this one
  // starts from the stored rule.
  unlimited.post('/workflowengine/getNextRun', 'admin', startFields, async (call) => {
    const next = await nextRunOfEdited(call);
    return () => next;
  });
  unlimited.post('/workflowengine/getNextRunOfRule', 'admin', { rule }, async (call) => {
    const next = await nextRunOf(call, call.sent.rule, call.sent.rule);
    return () => next;
  });

  const places = { orderedRules: field.list({ rule, displayorder: field.wholeNumber() }, 1000) };
  unlimited.post('/workflowengine/reorderWorkflowRule', 'admin', places, (call) => {
    // If a rule is sent twice, its last place counts.
    const moved = new Map(call.sent.orderedRules.map((entry) => [entry.rule.id, entry.displayorder]));
    // The rules that weren't sent, in their present order.
    const ids = orderedRules(call).flatMap(({ id }) => (moved.has(id) ? [] : id));
    // Inserts from the lowest place up, so that a later insert doesn't push an earlier one from
    // its place. With rules 1 to 4 and the places 3→0, 1→1, 2→2, the list grows from `[4]` over
    // `[3, 4]` and `[3, 1, 4]` to `[3, 1, 2, 4]`. A place beyond the end appends.
    for (const [id, place] of [...moved].sort((a, b) => a[1] - b[1])) ids.splice(place, 0, id);
    // Numbers the whole list anew from 0, so positions have no gaps or duplicates afterwards.
    for (const [position, id] of ids.entries()) workflowRules(store).update(id, { position });
  });

  unlimited.post('/workflowengine/toggleWorkflowRuleActive', 'admin', { rule, active: field.flag() }, (call) => {
    const { sent } = call;
    // Switching off needs no check, so a rule that could no longer be switched on can still be
    // stopped.
    if (sent.active) demandRunnable(call, sent.rule, sent.rule.id);
    const { active, rule } = sent;
    // `activeFrom` gets the rule with its new state and as it was, since the start of the active
    // time depends on both.
    workflowRules(store).update(rule.id, { active, activeSince: activeFrom({ ...rule, active }, rule) });
  });

  const switched = { workflowactionId: field.id(), active: field.flag() };
  unlimited.post('/workflowengine/toggleWorkflowActionActive', 'admin', switched, (call) => {
    const { workflowactionId, active } = call.sent;
    const isIt = (action: { workflowactionId: number | null }) => action.workflowactionId === workflowactionId;
    // Actions are stored inside their rules, so the rule is found by searching the customer's
    // rules for the action's id. A foreign action therefore isn't found.
    const holder = ownWorkflowRules.list(call).find(({ actions }) => actions.some(isIt));
    if (!holder) throw new Refusal(404, "This action doesn't exist");
    // Builds a new list and leaves the stored rule as it is, because the check below may still
    // refuse the change.
    const actions = holder.actions.map((action) => (isIt(action) ? { ...action, active } : action));
    // The check must see the action as active already: a loop that runs through this action exists
    // only with it switched on.
    if (active) demandRunnable(call, { ...holder, actions }, holder.id);
    workflowRules(store).update(holder.id, { actions });
  });

  server.post('/workflowengine/getComponentType', 'admin', () => componentTypes);
  server.post('/workflowengine/getTemplateRules', 'admin', (call) =>
    templateRules(call).map((rule) => ({ ...sentRule(call, rule), componentType: componentTypeOf(rule) })),
  );
}

function serveEditor(server: Server): void {
  server.get('/workflowengine/getMetadata', 'admin', () => metadata);
  server.get('/workflowengine/getCustomerValues', 'admin', customerValues);
  server.get('/workflowengine/getworkflowconfigurationtypes', 'admin', () => configurationTypes);
  server.post('/workflowengine/getFieldListValues', 'admin', { workflowenginefieldId: standardField }, (call) =>
    fieldListValues(call, call.sent.workflowenginefieldId),
  );

  const watching = { workflowvaluetriggerId: anyId, changedfieldId: anyId, changedlabelId: anyId };
  server.post('/workflowengine/checkValueTrigger', 'admin', watching, (call) => {
    const { workflowvaluetriggerId: id } = call.sent;
    // The id of the condition tells which rule is being edited. That rule is left out, or it could
    // be reported as a risk to itself.
    const others = otherRules(call, (rule) => rule.valueTriggers.some((row) => row.workflowvaluetriggerId === id));
    // Looks backwards, for actions that set what this condition watches. `checkAction` looks
    // forwards, for rules that the action would start.
    return actionsThatSet(call.sent, others);
  });

  const setting = {
    workflowactionId: anyId,
    workflowactiontypeId: anyId,
    tagId: anyId,
    targetfieldId: anyId,
    preventtriggerworkflows: field.flag(),
  };
  server.post('/workflowengine/checkAction', 'admin', setting, (call) => {
    const { workflowactionId: id } = call.sent;
    const others = otherRules(call, (rule) => rule.actions.some((action) => action.workflowactionId === id));
    return rulesStartedBy(call.sent, others);
  });

  const typed = { datasql: field.text(longestQuery) };
  server.post('/workflowengine/executeworkflowconfigurationsql', 'admin', typed, async (call) => {
    // Awaited outside the returned function, because a typed query can take long and must not hold
    // up other requests.
    const options = await runTypedQuery(call, call.sent.datasql);
    return () => options;
  });
}

function serveRuns(server: Server): void {
  server.post('/workflowengine/getMainReport', 'admin', period, (call) => report(call, call.sent));
  server.post('/workflowengine/getDetailedReport', 'admin', { rule, ...period }, (call) =>
    history(call, call.sent.rule, call.sent),
  );

  // `rule` has three states: a rule, null for all rules, and undefined if nothing was sent.
  const reevaluation = {
    transaction: field.record(ownTransactions).sentAs('transactionId'),
    /** Null means all rules. */
    rule: rule.optional().ifSent(),
  };
  // Only stores the request. The rule job (`run-rules.ts`) then evaluates the rules for that change.
  server.post('/workflowengine/reevaluateTransaction', 'superAdmin', reevaluation, ({ store, sent, user }) => {
    // Compares with undefined exactly. A test for a falsy value would also refuse null, which is
    // the valid choice of all rules.
    if (sent.rule === undefined) throw new Refusal(400, 'Choose an automation rule, or all of them');
    reevaluations(store).insert({
      transactionId: sent.transaction.id,
      ruleId: sent.rule?.id ?? null,
      userId: user.id,
      at: new Date().toISOString(),
    });
  });
}

/**
 * The customer's own records that the editor offers for choice, reduced to ids and names under the
 * keys that the editor uses. `serveEditor` refers to this constant from further up, which works
 * because it is called only after the module has loaded.
 */
const customerValues = (asker: Asker): WorkflowCustomerValues => ({
  tasktemplates: ownTaskTemplates.list(asker).map(({ id, templatename }) => ({ tasktemplateId: id, templatename })),
  customermessages: orderedMessages(asker).map((message) => ({
    customermessageId: message.id,
    description: message.Description,
  })),
  serviceitems: ownServiceItems
    .list(asker)
    .map((item) => ({ serviceitemId: item.id, serviceitemname: item.ServiceName })),
  invoiceitemtemplates: ownItemTemplates
    .list(asker)
    .map(({ id, invoiceitemtemplatename }) => ({ invoiceitemtemplateId: id, invoiceitemtemplatename })),
  customerquestions: ownQuestions
    .list(asker)
    .map((question) => ({ customerquestionId: question.id, description: question.Description })),
});
