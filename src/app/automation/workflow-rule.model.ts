import type { Flag } from '../labels/label.model';

type Id = number | null;
type Text = string | null;

export const WorkflowTriggerType = { valueChange: 1, time: 2 } as const;

export const Connector = { and: 1, or: 2 } as const;
export const RecordSet = { contact: 1, stay: 2, surveyAnswer: 5, serviceOrder: 6 } as const;
export const TargetRecordType = { none: 1, own: 2, query: 3, fixed: 4 } as const;
export const DataType = { entered: 1, query: 2 } as const;
export const ConfigurationType = { labels: 1, texts: 2, options: 3 } as const;

/** The action types that the console handles specially. */
export const ActionType = {
  label: 1,
  task: 2,
  field: 3,
  message: 5,
  defaultSchedule: 17,
  schedule: 18,
  ratePeriod: 19,
  withoutData: 21,
} as const;

/** An option of a list: the stored id and the shown text. */
export interface ListOption {
  id: number | string;
  value: string;
}

export type ConfigurationValue = number | string;

/** A placeholder in a query, with the value that the customer has chosen. */
export interface WorkflowConfiguration {
  transactionworkflowconfigurationId: Id;
  configurationId: Text;
  configurationname: Text;
  configurationdescription: Text;
  configurationtypeId: Id;
  datasql: Text;
  dataOptions: ListOption[];
  singleSelect: Flag;
  multiSelect: Flag;
  required: Flag;
  /** A list, or a single value if the field allows only one. */
  values: ConfigurationValue[] | ConfigurationValue | null;
  templateLabelName: Text;
}

/**
 * When a time rule runs. Requests and lists contain fixed dates and times in UTC; a single loaded rule has the user's time
 * zone.
 */
export interface WorkflowTimeTrigger {
  workflowtimetriggerId: Id;
  workflowtimetriggername: Text;
  workflowtimetriggerdescription: Text;
  transactionworkflowId: Id;
  intervaltime: number | null;
  intervaltimetypeId: Id;
  intervaldays: string[] | null;
  norecordIds: Flag;
  triggersql: Text;
  startdatestatic: Text;
  enddatestatic: Text;
  starttimestatic: Text;
  endtimestatic: Text;
  startdatefieldId: Id;
  startdatelabelId: Id;
  startdatelabelName: Text;
  startdateoffset: number | null;
  startDateOffsetTypeId: Id;
  enddatefieldId: Id;
  enddatelabelId: Id;
  enddatelabelName: Text;
  enddateoffset: number | null;
  endDateOffsetTypeId: Id;
  starttimeoffset: number | null;
  starttimeOffsetTypeId: Id;
  endtimeoffset: number | null;
  endtimeOffsetTypeId: Id;
  configurations?: unknown;
  configHintTimeTrigger?: WorkflowConfiguration[];
  /** Names for the rule list, in place of ids. */
  intervaltimetypename?: Text;
  startdatename?: Text;
  enddatename?: Text;
}

/** Which value a condition checks: the one before the change, or the one after it. */
export type Side = 'old' | 'new';

interface Comparison {
  valueoperatorId: Id;
  valuebool: Flag;
  valuestring: Text;
  valuenumber: number | null;
  valuenumbermax: number | null;
  valuelist: Id;
  valuedate: Text;
  valuedatemax: Text;
  valueuserId: Id;
  valuecontact: Id;
  valuecompany: Id;
  valueinsearch: Text;
}

type Comparisons = { [Name in keyof Comparison as `${Side}${Name}`]: Comparison[Name] };

/** One condition of a rule. */
export interface WorkflowValueTrigger extends Comparisons {
  workflowvaluetriggerId: Id;
  linenumber: number | null;
  numberopenbrackets: number;
  connectorId: Id;
  negation: Flag;
  valuesql: Text;
  changedfieldId: Id;
  changedlabelId: Id;
  changedLabelName: Text;
  groupId: Id;
  numberclosebrackets: number;
  configHintTrigger?: WorkflowConfiguration[];
  changedFieldName?: Text;
  oldValue?: Text;
  newValue?: Text;
}

export interface WorkflowAction {
  workflowactionId: Id;
  workflowactionname: Text;
  workflowactiondescription: Text;
  active: Flag;
  preventtriggerworkflows: Flag;
  executiongroup: number | null;
  targetrecordtypeId: Id;
  recordsql: Text;
  staticrecordId: Id;
  moduleId: Id;
  guestinstance: Flag;
  workflowactiontypeId: Id;
  datatypeId: Id;
  datasql: Text;
  tagId: Id;
  addTag: number | null;
  targetfieldId: Id;
  tasktemplateId: Id;
  ifNotExists: Flag;
  templatename: Text;
  customermessageId: Id;
  customermessageDescription: Text;
  serviceitemId: Id;
  invoiceitemtemplateId: Id;
  invoiceitemtemplatename: Text;
  addinvoiceitemscheduler: number | null;
  addrateperiod: number | null;
  reporttemplateId: Id;
  broadcasteventId: Id;
  targetvaluebool: Flag;
  targetvaluenumber: number | null;
  targetvaluestring: Text;
  targetvaluelist: Id;
  targetvaluedate: Text;
  targetvaluecontact: Id;
  targetvaluecompany: Id;
  order: number | null;
  templateLabelName?: Text;
  configHintAction?: WorkflowConfiguration[];
  workflowactiontypename?: Text;
}

/** An automation rule of the customer, or a template for one. */
export interface WorkflowRule {
  transactionworkflowId: number;
  workflowId: Id;
  transactionworkflowname: string;
  description: string;
  workflowengineobjectId: number;
  workflowtriggertypeId: number;
  workflowenginerecordId: number;
  goalaactionId: Id;
  transactionworkflowtypeId: number;
  singleexecution: Flag;
  active: Flag;
  executeimmediately: Flag;
  template: Flag;
  fieldscreenId: Id;
  timeTriggers: WorkflowTimeTrigger[];
  valueTriggers: WorkflowValueTrigger[];
  actions: WorkflowAction[];
  /** For templates only: the ids of the component types, separated by commas. */
  componentType?: Text;
}

/** The values in the rule editor that decide when a rule runs, and for which records. */
export interface RuleStart {
  transactionworkflowId: Id;
  usingTemplate: boolean;
  workflowengineobjectId: Id;
  workflowenginerecordId: Id;
  workflowtriggertypeId: Id;
  goalaactionId: Id;
  singleexecution: Flag;
  timeTriggers: object[] | null;
  valueTriggers: object[];
}

/** Another rule that can start this rule, or that this rule can start. Together they may run in an endless loop. */
export interface LoopRisk {
  transactionworkflowId: number;
  transactionworkflowname: string;
  workflowactionname?: Text;
}
