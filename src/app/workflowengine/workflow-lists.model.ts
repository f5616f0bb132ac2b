import type { Flag } from '../labels/label.model';

/** An entry `{ <stem>Id, <stem>name }`. */
export type Named<Stem extends string> = Record<`${Stem}Id`, number> & Record<`${Stem}name`, string>;

/** A standard field that conditions, time windows and actions can name. */
export interface WorkflowField extends Named<'workflowenginefield'> {
  workflowengineobjectId: number | null;
  workflowenginerecordId: number;
  fieldvaluetypeId: number;
}

/** The server's description of what a rule can be made of. */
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
  /** With a sentence where the server has something to say about the type. */
  workflowactiontype: (Named<'workflowactiontype'> & { workflowactiontypedescription?: string })[];
  refmodule: Named<'module'>[];
  targetrecordtype: (Named<'targetrecordtype'> & { targetrecordtypedescription: string })[];
  refdatatype: Named<'datatype'>[];
  broadcastevent: Named<'broadcastevent'>[];
}

/** The customer's own records that an action or a condition can point at. */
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

/** One run of one action: the record that it was for, and those that it affected. */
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

/** When a time rule starts next, on the property's clock, and for how many records. */
export interface NextRun {
  /** "YYYY-MM-DD" */
  day: string;
  /** "HH:mm" */
  time: string;
  count: number;
  /** The first of these records, as far as the user may see them. */
  names: string[];
}
