/*
 * Turns stored automation rules into what the console shows, without changing the stored ones.
 * `sentRule` rebuilds a rule part by part: schedules get names and, for lists, UTC times,
 * conditions get a readable text for each side, and actions lose references that no longer
 * resolve. Names are looked up on each call, so a renamed label or field shows its present name.
 * `listText` supports both conditions and actions, as a check that a list entry still exists and
 * as the source of its text. `componentTypeOf` stands apart and sorts templates into numbered
 * groups.
 */
import { comparedMembers, targetOf, valueKind } from '../../../src/app/automation/rule-needs.model.ts';
import {
  ActionType,
  type Side,
  type WorkflowAction,
  type WorkflowRule,
} from '../../../src/app/automation/workflow-rule.model.ts';
import { ConditionOperator } from '../../../src/app/posts/surveys/survey.model.ts';
import { ownUsers } from '../../platform/accounts.ts';
import type { Asker } from '../../platform/owned.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { ownMessages } from '../guest-messages/stored-messages.service.ts';
import { ownServiceItems } from '../guest-services/services.service.ts';
import { ownItemTemplates } from '../invoices/setup/setup.service.ts';
import { ownLabels, ownListValues } from '../labels/labels.service.ts';
import { linkableContacts, personName } from '../records/records.service.ts';
import { ownTaskTemplates } from '../tasks/templates.service.ts';
import { fieldListValues, findField, metadata, valueTypeOf } from './metadata.ts';
import { inUtc } from './wall-clock.ts';
import type { StoredAction, StoredCondition, StoredTimeTrigger, StoredWorkflowRule } from './workflow-rule.service.ts';

/**
 * A rule as the console receives it, with names for lists. Without `zone`, dates and times are those of the property, for the
 * editor. With the property's `zone`, they are converted to UTC, for lists.
 */
export function sentRule(asker: Asker, stored: StoredWorkflowRule, zone?: string): WorkflowRule {
  // The underscored members are taken out only to keep them from the console. `id` is sent as
  // `transactionworkflowId` instead.
  const { id, customerId: _customer, position: _position, activeSince: _since, ...rule } = stored;
  // Computed members come after the spread, so that they replace stored ones of the same name.
  // Without `zone`, the conditional spread adds nothing and the local times remain. Interval type
  // ids count from 1 and the metadata from 0: id 1 reads entry 0, and a missing id reads entry -1,
  // which gives no name.
  return {
    ...rule,
    transactionworkflowId: id,
    timeTriggers: rule.timeTriggers.map((trigger) => ({
      ...trigger,
      ...(zone && { ...inUtc(trigger, zone), ...dayNames(asker, trigger) }),
      transactionworkflowId: id,
      intervaltimetypename: metadata.refintervaltimetype[(trigger.intervaltimetypeId ?? 0) - 1]?.intervaltimetypename,
    })),
    valueTriggers: rule.valueTriggers.map((row, index) => {
      // Drops the id of an entry that no longer exists or belongs to another label.
      const listed = (value: number | null) =>
        listText(asker, row.changedfieldId, row.changedlabelId, value) ? value : null;
      // A label's present name wins over the stored one. The stored name is the fallback for
      // templates, which contain a label's name but no id.
      return {
        ...row,
        linenumber: index + 1,
        oldvaluelist: listed(row.oldvaluelist),
        newvaluelist: listed(row.newvaluelist),
        changedFieldName: findField(row.changedfieldId)?.workflowenginefieldname ?? null,
        changedLabelName: ownLabels.find(asker, row.changedlabelId)?.tagName ?? row.changedLabelName,
        oldValue: comparisonText(asker, row, 'old'),
        newValue: comparisonText(asker, row, 'new'),
      };
    }),
    actions: rule.actions.map((action) => sentAction(asker, action)),
  };
}

/** The names of the fields or labels that contain a schedule's start and end. */
function dayNames(asker: Asker, trigger: StoredTimeTrigger) {
  // A field takes precedence over a label. The result is undefined if neither is found.
  const nameOf = (fieldId: number | null, labelId: number | null) =>
    findField(fieldId)?.workflowenginefieldname ?? ownLabels.find(asker, labelId)?.tagName;
  return {
    startdatename: nameOf(trigger.startdatefieldId, trigger.startdatelabelId),
    enddatename: nameOf(trigger.enddatefieldId, trigger.enddatelabelId),
  };
}

/** Leaves out references to deleted records, so that the editor asks for new ones. */
function sentAction(asker: Asker, action: StoredAction): WorkflowAction {
  // Checked against the action's own field or label, because an entry's id means nothing without
  // its list.
  const isListed = listText(asker, action.targetfieldId, action.tagId, action.targetvaluelist);
  return {
    ...action,
    tasktemplateId: ownTaskTemplates.find(asker, action.tasktemplateId)?.id ?? null,
    customermessageId: ownMessages.find(asker, action.customermessageId)?.id ?? null,
    serviceitemId: ownServiceItems.find(asker, action.serviceitemId)?.id ?? null,
    invoiceitemtemplateId: ownItemTemplates.find(asker, action.invoiceitemtemplateId)?.id ?? null,
    targetvaluelist: isListed ? action.targetvaluelist : null,
    workflowactiontypename: metadata.workflowactiontype[action.workflowactiontypeId - 1]?.workflowactiontypename,
  };
}

/** The text of a list entry. Undefined if the field or label isn't a list. */
export function listText(asker: Asker, fieldId: number | null, labelId: number | null, id: number | null) {
  if (!id) return undefined;
  const ofLabel = ownListValues.find(asker, id);
  // An id found among label values counts only if it belongs to this very label. Otherwise it is
  // looked up among the options of the field: a value of label 3 is passed over when the condition
  // is about a field, where `labelId` is null.
  if (ofLabel && ofLabel.tagId === labelId) return ofLabel.valuename;
  return fieldListValues(asker, fieldId ?? 0).find((option) => option.id === id)?.value;
}

/**
 * An operator without an entry adds no word, so that the value stands alone: "30" rather than "at
 * least 30".
 */
const operatorWords: Record<number, string | undefined> = {
  [ConditionOperator.notEqual]: 'anything but',
  [ConditionOperator.greater]: 'more than',
  [ConditionOperator.atLeast]: 'at least',
  [ConditionOperator.less]: 'less than',
  [ConditionOperator.atMost]: 'at most',
  [ConditionOperator.between]: 'between',
  [ConditionOperator.empty]: 'empty',
  [ConditionOperator.unchanged]: 'still',
  [ConditionOperator.like]: 'like',
};

/**
 * Describes one side of a condition, such as "at least 30" for an operator `atLeast` with the
 * number 30. Null means that this side has nothing to show.
 */
function comparisonText(asker: Asker, row: StoredCondition, side: Side): string | null {
  const operator = row[`${side}valueoperatorId`];
  const type = valueTypeOf(asker, row.changedfieldId, row.changedlabelId);
  // Dates change from year-month-day to month/day/year. The pattern covers the whole text, so a
  // value with a time stays as it is. Records that are gone give undefined.
  const inWords = (value: string | number | null) => {
    switch (valueKind(type)) {
      case 'bool':
        return value ? 'Yes' : 'No';
      case 'list':
        return listText(asker, row.changedfieldId, row.changedlabelId, Number(value));
      case 'date':
        return String(value).replace(/^(\d+)-(\d+)-(\d+)$/, '$2/$3/$1');
      case 'userId':
        return ownUsers.nameOf(asker.store, Number(value));
      case 'company':
        return ownCompanies.find(asker, Number(value))?.companyname;
      case 'contact': {
        const contact = linkableContacts.find(asker, Number(value));
        return contact && personName(contact);
      }
      default:
        return value;
    }
  };
  const values = [...comparedMembers(side, operator, type)].map((member) => inWords(row[member]));
  // `join` turns a missing value into empty text, which the filter then removes, so "empty" can
  // stand without a value. The number 0 is kept, because it has become the text "0" by then.
  return [operatorWords[operator ?? 0], values.join(' and ')].filter(Boolean).join(' ') || null;
}

/** The component types of a template, by which the catalogue groups it. They follow from its records and its actions. */
export function componentTypeOf({ workflowengineobjectId: object, actions }: StoredWorkflowRule): string {
  const does = (test: (type: number) => boolean) => actions.some((action) => test(action.workflowactiontypeId));
  // The position in this list is the type's number, counted from 1, so the order must not change.
  // New types go at the end.
  const fits = [
    object === 1,
    object === 2 || does((type) => type === ActionType.task),
    object === 4 || object === 6,
    does((type) => targetOf(type) === 'customermessageId'),
    object === 5 || does((type) => targetOf(type) === 'invoiceitemtemplateId'),
  ];
  // If only the first two fit, the result is "1,2". If none fits, it is an empty string.
  return fits.flatMap((does, index) => (does ? index + 1 : [])).join(',');
}
