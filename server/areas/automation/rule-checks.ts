/*
 * Decides whether a rule can be accepted, and throws a Refusal with a sentence for the user at the
 * first problem. checkRule goes through the start of the rule and then its actions; checkStart
 * also works alone, for a rule whose actions don't matter yet. Both compare the rule with the
 * metadata and with the records that the asker can find. checkQueries is a separate permission
 * check that checkRule doesn't call, so a caller that needs both must call both.
 */
import {
  actionNeeds,
  conditionListErrors,
  conditionNeeds,
  moduleOfObject,
  modulesAround,
  setsAround,
  showConditionsTab,
  targetOf,
  writtenTo,
} from '../../../src/app/automation/rule-needs.model.ts';
import {
  ActionType,
  RecordSet,
  TargetRecordType,
  WorkflowTriggerType,
} from '../../../src/app/automation/workflow-rule.model.ts';
import { needsHand } from '../../../src/app/guest-messages/stored-message.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import type { Asker, Owned, OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { ownMessages } from '../guest-messages/stored-messages.service.ts';
import { ownServiceItems } from '../guest-services/services.service.ts';
import { ownInvoices } from '../invoices/invoices.service.ts';
import { ownLabels, ownListValues } from '../labels/labels.service.ts';
import { ownOptions } from '../records/options.service.ts';
import { linkableContacts, linkableStays } from '../records/records.service.ts';
import { ownRooms } from '../rooms/rooms.service.ts';
import { ownQuestions } from '../surveys/surveys.service.ts';
import { ownTasks } from '../tasks/tasks.service.ts';
import { findField, metadata, valueTypeOf } from './metadata.ts';
import { canBeSet } from './running/actions/change-record.ts';
import { listText } from './sent-rule.ts';
import {
  fixedModule,
  orderedRules,
  type RuleForm,
  type RuleStart,
  type StoredAction,
  type StoredCondition,
  type StoredTimeTrigger,
  templateRules,
} from './workflow-rule.service.ts';

type Kinds = Record<number, Pick<Owned<OwnedRecord>, 'find' | 'noun'> | undefined>;

/**
 * Where the fixed record of an action is looked up, by module. A module that has no entry here
 * gets no such check.
 */
const fixedKinds: Kinds = {
  [ModuleId.stay]: linkableStays,
  [ModuleId.task]: ownTasks,
  [ModuleId.room]: ownRooms,
  [ModuleId.invoice]: ownInvoices,
  [ModuleId.company]: ownCompanies,
  [ModuleId.label]: ownLabels,
  [ModuleId.building]: ownListValues,
  [ModuleId.contact]: linkableContacts,
  [ModuleId.option]: ownOptions,
};

/**
 * What a condition's groupId refers to, by record set: the question of a survey answer, or the
 * item of a service order.
 */
const groupKinds: Kinds = { [RecordSet.surveyAnswer]: ownQuestions, [RecordSet.serviceOrder]: ownServiceItems };

/**
 * Takes any truthy value as wrong, so callers can pass an id or a text as the condition. The
 * sentence is built before the call, even when nothing is wrong, so it must cope with missing
 * values.
 */
function refuseIf(isWrong: unknown, sentence: string): void {
  if (isWrong) throw new Refusal(400, sentence);
}

/** Refuses a rule that can't run, e.g. because a field is missing. */
export function checkRule(asker: Asker, rule: RuleForm): void {
  checkStart(asker, rule);
  refuseIf(!rule.actions.length, 'A rule needs an action');
  for (const action of rule.actions) checkAction(asker, action);
}

/** Refuses a rule whose start is incomplete: its schedule, its conditions or its records. */
export function checkStart(asker: Asker, rule: RuleStart): void {
  const recordSet = metadata.workflowenginerecord.find(
    (record) => record.workflowenginerecordId === rule.workflowenginerecordId,
  );
  // In the metadata, record set 3 (Task) belongs to object 2, so a rule with set 3 and object 1 is
  // refused. An unknown record set gives undefined and is refused too. The later checks rely on
  // this pair when they look up modules and sets.
  refuseIf(
    recordSet?.workflowengineobjectId !== rule.workflowengineobjectId,
    'The records do not belong to the object',
  );

  if (rule.workflowtriggertypeId === WorkflowTriggerType.time) {
    refuseIf(!rule.timeTriggers.length, 'A time rule needs a schedule');
    for (const trigger of rule.timeTriggers) checkTimeTrigger(asker, rule, trigger);
  }

  // Not an else branch: a time rule can have conditions too, which then filter its records.
  if (showConditionsTab(rule.timeTriggers, rule.workflowtriggertypeId)) {
    const errors = conditionListErrors(rule.valueTriggers, rule.workflowtriggertypeId, rule.goalaactionId);
    refuseIf(errors.bracketCountMismatch, 'Each opening bracket needs a closing bracket');
    refuseIf(errors.missingChangedOperator, 'One condition must have the new operator "Changed"');
    // Users count conditions from 1, hence index + 1 in the messages.
    for (const [index, row] of rule.valueTriggers.entries()) checkCondition(asker, rule, row, index + 1);
  }
}

/** Refuses a condition on a field or label that the rule's records don't have, because it would never change. */
function checkSubject(
  asker: Asker,
  rule: RuleStart,
  [fieldId, labelId]: [fieldId: number | null, labelId: number | null],
  part: string,
): void {
  const [field, label] = [findField(fieldId), ownLabels.find(asker, labelId)];
  const modules = modulesAround(moduleOfObject[rule.workflowengineobjectId]);
  // A field must come from a record set around that of the rule. A label must share a module with
  // the rule's object, unless it has an ownerTagId. An id that finds nothing is skipped, so
  // callers can pass both ids although one is null.
  const isForeign =
    (field && !setsAround(rule.workflowenginerecordId).includes(field.workflowenginerecordId)) ||
    (label && !label.ownerTagId && !label.moduleId.some((module) => modules.includes(module)));
  refuseIf(isForeign, `${part} names something that the records of this rule do not have`);
}

function checkTimeTrigger(asker: Asker, rule: RuleStart, trigger: StoredTimeTrigger): void {
  const { startdatestatic: start, enddatestatic: end } = trigger;
  checkSubject(asker, rule, [trigger.startdatefieldId, trigger.startdatelabelId], 'The schedule');
  checkSubject(asker, rule, [trigger.enddatefieldId, trigger.enddatelabelId], 'The schedule');
  // Chosen days are enough: neither an interval nor dates are needed then.
  if (trigger.intervaldays.length) return;
  refuseIf(!trigger.intervaltime || !trigger.intervaltimetypeId, 'The schedule needs an interval, or days');
  // Either both fixed dates are there, or the start comes from a field or label. A fixed start
  // without a fixed end is refused, and an end field doesn't make up for a missing start.
  refuseIf(!(start && end) && !trigger.startdatefieldId && !trigger.startdatelabelId, 'The schedule needs its dates');
}

function checkCondition(asker: Asker, rule: RuleStart, row: StoredCondition, line: number): void {
  const { changedfieldId: fieldId, changedlabelId: labelId } = row;
  // Exactly one of field, label and query must be set. A field together with a label counts 2 and
  // is refused, as is a row with none.
  refuseIf([fieldId, labelId, row.valuesql].filter(Boolean).length !== 1, `Condition ${line} must watch one thing`);
  checkSubject(asker, rule, [fieldId, labelId], `Condition ${line}`);
  const needs = conditionNeeds(row, valueTypeOf(asker, fieldId, labelId), rule.workflowtriggertypeId);
  // Null alone counts as missing here, so a value of 0 passes.
  refuseIf(
    [...needs].some((name) => row[name] === null),
    `Condition ${line} is not complete`,
  );
  const isStrange = (id: number | null) => id && !listText(asker, fieldId, labelId, id);
  refuseIf(
    [row.oldvaluelist, row.newvaluelist].some(isStrange),
    `Condition ${line} names a value that is not in its list`,
  );
  // Other record sets have no kind, so their groupId isn't looked at.
  const group = groupKinds[rule.workflowenginerecordId];
  refuseIf(
    group && row.groupId && !group.find(asker, row.groupId),
    `Condition ${line}: there is no such ${group?.noun}`,
  );
}

function checkAction(asker: Asker, action: StoredAction): void {
  const name = `"${action.workflowactionname}"`;
  const { fieldId, labelId } = writtenTo(action);
  // An action without a target record needs no module.
  const lacksModule = action.targetrecordtypeId !== TargetRecordType.none && !action.moduleId;
  const needs = actionNeeds(action, valueTypeOf(asker, fieldId, labelId));
  refuseIf(lacksModule || needs.some((member) => action[member] === null), `The action ${name} is not complete`);
  // The message counts only for action types whose target is a message, so an id left over from
  // another type isn't checked. needsHand gives the sentence itself, which is why problem is
  // passed twice below.
  const message = targetOf(action.workflowactiontypeId) === 'customermessageId' && action.customermessageId;
  const problem = needsHand(ownMessages.find(asker, message || null) ?? {});
  refuseIf(problem, problem);
  const { targetvaluelist: listed, staticrecordId: fixed } = action;
  refuseIf(
    listed && !listText(asker, action.targetfieldId, action.tagId, listed),
    `The action ${name} names a value that is not in its list`,
  );
  // False for other action types, which skips the check. The name in the sentence needs its own
  // guard for the same reason.
  const field = action.workflowactiontypeId === ActionType.field && findField(action.targetfieldId);
  refuseIf(
    field && !canBeSet(field.workflowenginefieldId),
    `The action ${name} can not set "${field && field.workflowenginefieldname}"`,
  );
  // Without a fixed module the lookup uses 0, and without a kind the record isn't checked.
  const kind = fixedKinds[fixedModule(action) ?? 0];
  refuseIf(kind && fixed && !kind.find(asker, fixed), `The action ${name} names a record that does not exist`);
}

type Queries = Pick<RuleForm, 'timeTriggers' | 'valueTriggers' | 'actions'>;

/**
 * All queries of a rule, each with its purpose. The purpose matters, because a query that selects records must not be reused to
 * calculate values.
 */
const queriesOf = ({ timeTriggers, valueTriggers, actions }: Queries): string[] =>
  [
    ...timeTriggers.map(({ triggersql }) => triggersql && `trigger ${triggersql}`),
    ...valueTriggers.map(({ valuesql }) => valuesql && `value ${valuesql}`),
    ...actions.flatMap(({ recordsql, datasql }) => [recordsql && `record ${recordsql}`, datasql && `data ${datasql}`]),
  ].filter((text) => text !== null);

/**
 * Only super-administrators may write queries. Others may keep, copy and import queries that already exist in their rules or
 * templates.
 */
export function checkQueries(asker: Asker, rule: Queries): void {
  // Compares whole texts including the purpose, so even an added space makes a query new. "record
  // SELECT 1" in a known rule doesn't permit "data SELECT 1". A rule without queries passes,
  // because every is true for an empty list.
  if (asker.user.superAdmin) return;
  const known = new Set([...orderedRules(asker), ...templateRules(asker)].flatMap(queriesOf));
  if (queriesOf(rule).every((text) => known.has(text))) return;
  throw new Refusal(403, 'Only super-administrators can change the queries of a rule');
}
