/*
 * Describes the data of an automation rule field by field and checks it both in requests and in
 * the store. Small builders at the top are combined into nested groups: a rule holds time
 * triggers, value triggers and actions, and each of these can hold configurations that fill the
 * placeholders in its queries. Fixed choices are checked against the lists in the metadata, while
 * references to labels, contacts, messages and similar records go through the lists of the asker's
 * own records. The part that decides when a rule starts is also exported separately, so it can be
 * used without the name and the actions.
 */
import { ConfigurationType, type ConfigurationValue } from '../../../src/app/automation/workflow-rule.model.ts';
import { ownUsers } from '../../platform/accounts.ts';
import { field, read } from '../../platform/fields.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { ownMessages } from '../guest-messages/stored-messages.service.ts';
import { ownServiceItems } from '../guest-services/services.service.ts';
import { ownItemTemplates } from '../invoices/setup/setup.service.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { linkableContacts } from '../records/records.service.ts';
import { ownTaskTemplates } from '../tasks/templates.service.ts';
import { configurationTypes, metadata } from './metadata.ts';

/**
 * Limit in characters for each query text of a rule: the conditions, the selection of records and
 * the calculated values.
 */
export const longestQuery = 20_000;
/**
 * Limits both the options that a placeholder offers and the values chosen for it.
 */
export const mostOptions = 1000;

const id = () => field.id().optional();
const text = (longest: number) => field.exactText(longest).optional();
const number = () => field.number().optional();
const query = () => text(longestQuery);
/**
 * Negative numbers lie before the reference date: an arrival on 20 March with -7 days gives 13
 * March. The unit comes from a separate offset type field.
 */
const offset = () => field.wholeNumber(-100_000, 100_000).optional();
const addOrRemove = () => field.flag().optional();
/**
 * Turns a metadata list into the permitted values of a field, so a new entry there is accepted
 * here without further work. NoInfer makes TypeScript take K from the key argument alone, and the
 * entries must then have a number under that key.
 */
const among = <K extends string>(entries: Record<NoInfer<K>, number>[], key: K) =>
  field.oneOf(entries.map((entry) => entry[key]));

/**
 * Required as it stands. Fields that may stay empty add optional() where they use it.
 */
export const standardField = among(metadata.workflowenginefield, 'workflowenginefieldId');
const label = field.idOf(ownLabels).optional();
const contact = field.idOf(linkableContacts).optional();
const company = field.idOf(ownCompanies).optional();
const offsetType = among(metadata.refoffsettype, 'offsetTypeId').optional();
/**
 * Adds the seconds, so '16:00' is kept as '16:00:00'.
 */
const time = field
  .timeOfDay()
  .map((time) => `${time}:00`)
  .optional();

/** Keeps numbers as numbers and texts as texts. */
const plainValue = field
  .unread()
  .must('a number or a short text', (sent) => Number.isFinite(sent) || (typeof sent === 'string' && sent.length <= 500))
  .map((sent) => sent as ConfigurationValue);

/**
 * One placeholder of a query, with the values that replace it: configurationId 'marks' fills
 * [marks] in the SQL text. The values may be a list or a single value, and the check at the end
 * treats both alike by flattening them. For the type "labels", each value that isn't empty or 0
 * must be found among the asker's own labels; for other types this check passes at once.
 */
const configuration = field
  .group({
    transactionworkflowconfigurationId: id(),
    configurationId: field.exactText(100).titled('Placeholder'),
    configurationname: field.exactText(200).titled('Name'),
    configurationdescription: field.exactText(1000).titled('Description'),
    configurationtypeId: among(configurationTypes, 'configurationtypeId'),
    datasql: query(),
    dataOptions: field.list({ id: plainValue, value: plainValue.map(String) }, mostOptions),
    singleSelect: field.flag(),
    multiSelect: field.flag(),
    required: field.flag(),
    values: field
      .unread()
      .map((sent, asker) =>
        read(asker, Array.isArray(sent) ? field.list(plainValue, mostOptions) : plainValue.optional(), sent, 'values'),
      )
      .like(null),
    templateLabelName: text(200),
  })
  .must(
    'filled with your own labels',
    ({ configurationtypeId, values }, asker) =>
      configurationtypeId !== ConfigurationType.labels ||
      [values].flat().every((value) => !value || ownLabels.find(asker, value as number)),
  );
/**
 * Requests use another name than the rule itself: what is sent as timeTriggerConfig ends up in
 * configHintTimeTrigger. A query can have at most 50 placeholders.
 */
const configurations = (sentAs: string) => field.list(configuration, 50).sentAs(sentAs).titled('Configurations');

/**
 * The start and the end are built the same way: a fixed date, a standard field or a label, moved
 * by an offset with its own unit. The weekdays are sent by name and not by id, at most seven of
 * them.
 */
const timeTrigger = {
  workflowtimetriggerId: id(),
  workflowtimetriggername: field.exactText(200).titled('Name'),
  workflowtimetriggerdescription: text(1000),
  intervaltime: field.wholeNumber(1, 100_000).optional().titled('Interval Time'),
  intervaltimetypeId: among(metadata.refintervaltimetype, 'intervaltimetypeId').optional(),
  intervaldays: field.list(field.oneOf(metadata.refintervalday.map(({ intervaldayname }) => intervaldayname)), 7),
  norecordIds: field.flag(),
  triggersql: query(),
  startdatestatic: field.moment().optional(),
  enddatestatic: field.moment().optional(),
  starttimestatic: time,
  endtimestatic: time,
  startdatefieldId: standardField.optional(),
  startdatelabelId: label,
  startdatelabelName: text(200),
  startdateoffset: offset().titled('Start Date Offset'),
  startDateOffsetTypeId: offsetType,
  enddatefieldId: standardField.optional(),
  enddatelabelId: label,
  enddatelabelName: text(200),
  enddateoffset: offset().titled('End Date Offset'),
  endDateOffsetTypeId: offsetType,
  starttimeoffset: offset(),
  starttimeOffsetTypeId: offsetType,
  endtimeoffset: offset(),
  endtimeOffsetTypeId: offsetType,
  configHintTimeTrigger: configurations('timeTriggerConfig'),
};

/**
 * Every field is optional because a condition needs just the value that suits its operator and its
 * field. A condition that only watches for a change sends no value at all.
 */
const comparison = {
  valueoperatorId: among(metadata.refvalueoperator, 'valueoperatorId').optional(),
  valuebool: field.flag().optional(),
  valuestring: text(1000),
  valuenumber: number(),
  valuenumbermax: number(),
  valuelist: id(),
  valuedate: field.day().optional(),
  valuedatemax: field.day().optional(),
  valueuserId: field.idOf(ownUsers).optional(),
  valuecontact: contact,
  valuecompany: company,
  valueinsearch: text(1000),
};

/**
 * Repeats the comparison fields under a prefix, once for the value before a change and once for
 * the value after it: 'old' and valuenumber give oldvaluenumber. A field added to the comparison
 * therefore appears on both sides.
 */
const onSide = <S extends string>(side: S) =>
  Object.fromEntries(Object.entries(comparison).map(([name, field]) => [side + name, field])) as {
    /**
     * Object.fromEntries loses the exact names, so the cast restores them and keeps the type of
     * each field under its new name.
     */
    [Name in keyof typeof comparison as `${S}${Name}`]: (typeof comparison)[Name];
  };

/**
 * One condition of a rule. The connector joins it to the conditions before it, so the first one
 * can do without, and the order of the list matters. The brackets count how many open before and
 * close after the condition, with 0 if nothing is sent.
 */
const valueTrigger = {
  workflowvaluetriggerId: id(),
  numberopenbrackets: field.wholeNumber(0, 3).or(0),
  connectorId: among(metadata.refconnector, 'connectorId').optional(),
  negation: field.flag(),
  valuesql: query(),
  changedfieldId: standardField.optional(),
  changedlabelId: label.titled('Changed Label'),
  changedLabelName: text(200),
  groupId: id(),
  ...onSide('old'),
  ...onSide('new'),
  numberclosebrackets: field.wholeNumber(0, 3).or(0),
  configHintTrigger: configurations('valueTriggerConfig'),
};

/**
 * What a rule does, for all action types together. The type decides which reference is used, for
 * example customermessageId for a message or tasktemplateId for a task, so these stay optional and
 * only the type and the kind of target record are required.
 */
const action = {
  workflowactionId: id(),
  workflowactionname: field.exactText(200).titled('Action Name'),
  workflowactiondescription: text(1000).titled('Action Description'),
  active: field.flag(),
  preventtriggerworkflows: field.flag(),
  executiongroup: field.wholeNumber(0, 3).optional(),
  targetrecordtypeId: among(metadata.targetrecordtype, 'targetrecordtypeId'),
  recordsql: query(),
  staticrecordId: id().titled('Record Number'),
  moduleId: among(metadata.refmodule, 'moduleId').optional(),
  guestinstance: field.flag(),
  workflowactiontypeId: among(metadata.workflowactiontype, 'workflowactiontypeId'),
  datatypeId: among(metadata.refdatatype, 'datatypeId').optional(),
  datasql: query(),
  tagId: label.titled('Label'),
  addTag: addOrRemove(),
  templateLabelName: text(200).sentAs('labelName'),
  targetfieldId: standardField.optional(),
  tasktemplateId: field.idOf(ownTaskTemplates).optional().titled('Task Template'),
  ifNotExists: field.flag(),
  templatename: text(200),
  customermessageId: field.idOf(ownMessages).optional().titled('Message'),
  customermessageDescription: text(200),
  serviceitemId: field.idOf(ownServiceItems).optional().titled('Service Item'),
  invoiceitemtemplateId: field.idOf(ownItemTemplates).optional().titled('Invoice Item Template'),
  invoiceitemtemplatename: text(200),
  addinvoiceitemscheduler: addOrRemove(),
  addrateperiod: addOrRemove(),
  reporttemplateId: id(),
  broadcasteventId: among(metadata.broadcastevent, 'broadcasteventId').optional(),
  targetvaluebool: field.flag().optional(),
  targetvaluenumber: number(),
  targetvaluestring: text(1000),
  targetvaluelist: id(),
  targetvaluedate: field.day().optional(),
  targetvaluecontact: contact,
  targetvaluecompany: company,
  order: number(),
  configHintAction: configurations('actionConfig'),
};

/** The fields that define when a rule starts, and for which records. */
export const ruleStart = {
  workflowengineobjectId: among(metadata.workflowengineobject, 'workflowengineobjectId'),
  workflowtriggertypeId: among(metadata.refworkflowtriggertype, 'workflowtriggertypeId'),
  workflowenginerecordId: among(metadata.workflowenginerecord, 'workflowenginerecordId'),
  goalaactionId: among(metadata.refaction, 'actionId').optional(),
  singleexecution: field.flag(),
  timeTriggers: field.list(timeTrigger, 10),
  valueTriggers: field.list(valueTrigger, 100),
};

/** The fields of a rule in requests and in the store. Lists are processed in their order; line numbers are ignored. */
export const ruleFields = {
  workflowId: id(),
  transactionworkflowname: field.exactText(200).titled('Name'),
  description: field.exactText(1000).titled('Description'),
  ...ruleStart,
  transactionworkflowtypeId: among(metadata.reftransactionworkflowtype, 'transactionworkflowtypeId').or(2),
  active: field.flag(),
  executeimmediately: field.flag(),
  template: field.flag(),
  fieldscreenId: id(),
  actions: field.list(action, 100),
};
