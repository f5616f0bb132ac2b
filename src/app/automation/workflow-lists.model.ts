import type { Flag } from '../labels/label.model';

/** A list entry with two fields: `<stem>Id` and `<stem>name`. */
export type Named<Stem extends string> = Record<`${Stem}Id`, number> & Record<`${Stem}name`, string>;

/** A standard field, e.g. the arrival date, that conditions, schedules and actions can use. */
export interface WorkflowField extends Named<'workflowenginefield'> {
  workflowengineobjectId: number | null;
  workflowenginerecordId: number;
  fieldvaluetypeId: number;
  /** Only in rules that already use the field. It isn't offered any more. */
  isRetired?: boolean;
}

/** The lists of everything that a rule can consist of. */
export interface WorkflowMetadata {
  refworkflowtriggertype: Named<'workflowtriggertype'>[];
  workflowengineobject: Named<'workflowengineobject'>[];
  workflowenginerecord: (Named<'workflowenginerecord'> & { workflowengineobjectId: number })[];
  refaction: Named<'action'>[];
  reftransactionworkflowtype: Named<'transactionworkflowtype'>[];
  workflowenginefield: WorkflowField[];
  refvalueoperator: Named<'valueoperator'>[];
  refconnector: Named<'connector'>[];
  refintervaltimetype: Named<'intervaltimetype'>[];
  refintervalday: Named<'intervalday'>[];
  refoffsettype: { offsetTypeId: number; offsetTypeName: string }[];
  /** Some types have a description. */
  workflowactiontype: (Named<'workflowactiontype'> & { workflowactiontypedescription?: string })[];
  refmodule: Named<'module'>[];
  targetrecordtype: (Named<'targetrecordtype'> & { targetrecordtypedescription: string })[];
  refdatatype: Named<'datatype'>[];
  broadcastevent: Named<'broadcastevent'>[];
}

/** The customer's own records, e.g. task templates, that actions and conditions can use. */
export interface WorkflowCustomerValues {
  tasktemplates: { tasktemplateId: number; templatename: string }[];
  customermessages: { customermessageId: number; description: string }[];
  serviceitems: Named<'serviceitem'>[];
  invoiceitemtemplates: Named<'invoiceitemtemplate'>[];
  customerquestions: { customerquestionId: number; description: string }[];
}

export interface WorkflowReportRow {
  transactionworkflowId: number;
  transactionworkflowname: string;
  workflowactionname: string;
  runCount: number;
}

/** An entry for each run of an action, with the record that started it and the records that it changed. */
export interface WorkflowHistoryEntry {
  workflowactionname: string;
  createdDate: string;
  customerguestinstanceId?: number | null;
  guestName?: string | null;
  guestmasterId?: number | null;
  contactName?: string | null;
  maintenanceId?: number | null;
  taskDescription?: string | null;
  customermessageId?: number | null;
  messageName?: string | null;
  invoiceId?: number | null;
  invoiceDescription?: string | null;
  moduleId?: number | null;
  guestRecord?: Flag;
  contactRecord?: Flag;
  records?: { id: number; details: string }[] | null;
}

/** The next run of a time rule, in the property's time zone, with the number of records. */
export interface NextRun {
  /** "YYYY-MM-DD" */
  day: string;
  /** "HH:mm" */
  time: string;
  count: number;
  /**
   * The names of some of these records, as examples, for a stay with its status: "Nina Fontaine (Reserved)". Records that the
   * user may not see are left out.
   */
  names: string[];
}
