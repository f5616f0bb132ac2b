import type { Named, WorkflowMetadata } from '../../../src/app/automation/workflow-lists.model.ts';
import type { ListOption } from '../../../src/app/automation/workflow-rule.model.ts';
import { LabelValueType } from '../../../src/app/labels/label.model.ts';
import { statusNames } from '../../../src/app/tasks/task.model.ts';
import type { Asker } from '../../platform/owned.ts';
import { companyTypes } from '../companies/companies.service.ts';
import { invoiceStatuses } from '../invoices/invoices.service.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { optionStatuses } from '../records/options.service.ts';
import { stayStatuses } from '../records/records.service.ts';
import { ownRooms, ownRoomTypes } from '../rooms/rooms.service.ts';
import { ownDepartments } from '../staff/staff.service.ts';

/** Entries with ids from 1 in the given order. Add new entries at the end, because stored rules contain the ids. */
const named = <Stem extends string>(stem: Stem, names: string[]) =>
  names.map((name, index) => ({ [`${stem}Id`]: index + 1, [`${stem}name`]: name }) as Named<Stem>);

const options = <T>(rows: readonly T[], id: keyof T, text: keyof T): ListOption[] =>
  rows.map((row) => ({ id: Number(row[id]), value: String(row[text]) }));

const objects = { 1: 'Guest', 2: 'Task', 4: 'Room', 5: 'Invoice', 6: 'Building', 7: 'Company', 8: 'Option' };

const recordSets: [name: string, object: keyof typeof objects][] = [
  ['Contact', 1],
  ['Stay', 1],
  ['Task', 2],
  ['Room', 4],
  ['Survey answer', 1],
  ['Service order', 1],
  ['Invoice', 5],
  ['Building', 6],
  ['Company', 7],
  ['Option', 8],
];

type Choices = (asker: Asker) => ListOption[];
const { yesNo, text, number, email, phone, date, user, contact, company } = LabelValueType;

/** The ids of fields that the rules treat specially. */
export const [birthday, roomOfStay] = [105, 205];
/** Arrival, departure and nights. */
export const datesOfStay = [202, 203, 204];

/** The standard fields by id. The hundreds of an id are the record set. A list field has its options in place of a type. */
const fields: Record<number, [name: string, type: number | Choices]> = {
  101: ['First Name', text],
  102: ['Last Name', text],
  103: ['E-mail', email],
  104: ['Mobile Phone', phone],
  105: ['Birthday', date],
  106: ['Company', company],
  107: ['Send Messages', yesNo],
  201: ['Status', () => options(stayStatuses, 'statusflag', 'statusFlagDesc')],
  202: ['Arrival', date],
  203: ['Departure', date],
  204: ['Nights', number],
  205: ['Room', (asker) => options(ownRooms.list(asker), 'id', 'LocationNumber')],
  206: ['Room Type', (asker) => options(ownRoomTypes.list(asker), 'id', 'roomTypeName')],
  207: ['Rate Code', text],
  208: ['Payee', contact],
  209: ['Alert', yesNo],
  301: ['Task Status', () => Object.entries(statusNames).map(([id, value]) => ({ id: Number(id), value }))],
  302: ['Description', text],
  303: ['Department', (asker) => options(ownDepartments.list(asker), 'id', 'departmentName')],
  304: ['Due Date', date],
  305: ['Responsible', user],
  401: ['Room Number', text],
  402: ['Room Type', (asker) => options(ownRoomTypes.list(asker), 'id', 'roomTypeName')],
  403: ['Room Alert', yesNo],
  501: ['Score', number],
  502: ['Answer', text],
  503: ['Answered On', date],
  601: ['Quantity', number],
  602: ['Ordered For', date],
  701: ['Invoice Status', () => options(invoiceStatuses, 'invoicestatusId', 'invoicestatusName')],
  702: ['Total', number],
  703: ['Due Date', date],
  704: ['Auto Charge', yesNo],
  801: ['Building Name', text],
  802: ['City', text],
  901: ['Company Name', text],
  902: ['Company Type', () => options(companyTypes, 'companytypeId', 'companytypeName')],
  903: ['Active', yesNo],
  1001: ['Option Status', () => options(optionStatuses, 'dealStatusId', 'dealStatusName')],
  1002: ['Expiration Date', date],
};

/** Stored rules may contain this field, but nothing sets the alert of a room. */
const roomAlert = 403;

/**
 * Action types that this server can't run, because nothing in such an action tells which event, report, export, schedule or
 * rate is meant.
 */
const notRun = [4, 6, 7, 18, 19, 22];

export const metadata: WorkflowMetadata = {
  refworkflowtriggertype: named('workflowtriggertype', ['Value change', 'Time']),
  workflowengineobject: Object.entries(objects).map(([id, workflowengineobjectname]) => ({
    workflowengineobjectId: Number(id),
    workflowengineobjectname,
  })),
  workflowenginerecord: recordSets.map(([workflowenginerecordname, workflowengineobjectId], index) => ({
    workflowenginerecordId: index + 1,
    workflowenginerecordname,
    workflowengineobjectId,
  })),
  refaction: named('action', ['Record is created', 'Record is changed']),
  reftransactionworkflowtype: named('transactionworkflowtype', ['System', 'Customer']),
  workflowenginefield: Object.entries(fields).map(([id, [workflowenginefieldname, type]]) => {
    const workflowenginerecordId = Math.floor(Number(id) / 100);
    return {
      workflowenginefieldId: Number(id),
      workflowenginefieldname,
      workflowenginerecordId,
      workflowengineobjectId: recordSets[workflowenginerecordId - 1]![1],
      fieldvaluetypeId: typeof type === 'number' ? type : LabelValueType.list,
      ...(Number(id) === roomAlert && { isRetired: true }),
    };
  }),
  refvalueoperator: named('valueoperator', [
    ...['Any', 'Changed', 'Equal to', 'Not equal to', 'Greater than', 'At least', 'Less than', 'At most'],
    ...['Between', 'Empty', 'Did not change', 'IN', 'LIKE'],
  ]),
  refconnector: named('connector', ['And', 'Or']),
  refintervaltimetype: named('intervaltimetype', ['Minutes', 'Hours', 'Days', 'Weeks', 'Months']),
  refintervalday: named('intervalday', ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']),
  refoffsettype: ['Minute', 'Hour', 'Day', 'Week', 'Month'].map((offsetTypeName, index) => ({
    offsetTypeId: index + 1,
    offsetTypeName,
  })),
  workflowactiontype: named('workflowactiontype', [
    ...['Set Label', 'Create Task', 'Set Field', 'Broadcast Event', 'Send Message', 'Send Report', 'Export Record'],
    ...['Send Task Message', 'Order Service', 'Add Invoice Item', 'Create Invoice', 'Charge Card', 'Send Invoice'],
    ...['Send Payment Request', 'Remove Unbilled Items', 'Reprice Items', 'Default Item Schedule'],
    ...['Invoice Item Schedule', 'Rate Period', 'Create Due Invoices', 'Sync Invoice', 'Refresh Rates'],
  ]).map((type) =>
    notRun.includes(type.workflowactiontypeId)
      ? { ...type, workflowactiontypedescription: 'The server does not run this type of action.' }
      : type,
  ),
  refmodule: named('module', [
    ...['Guest', 'Task', 'Room', 'Post', 'Invoice', 'Company', 'Label', 'Building', 'Contact', 'Rate', 'Option'],
  ]),
  targetrecordtype: Object.entries({
    'No record': 'runs by itself',
    'This record': 'the one that started the rule',
    Query: 'the records that it selects',
    'Fixed record': 'always the same one',
  }).map(([targetrecordtypename, targetrecordtypedescription], index) => ({
    targetrecordtypeId: index + 1,
    targetrecordtypename,
    targetrecordtypedescription,
  })),
  refdatatype: named('datatype', ['Entered here', 'From a query']),
  broadcastevent: named('broadcastevent', ['Record changed']),
};

export const configurationTypes = named('configurationtype', ['Labels', 'Texts', 'Options from a query']);
export const componentTypes = named('componenttype', ['Stays and contacts', 'Tasks', 'Rooms', 'Messages', 'Billing']);

export const findField = (id: number | null) =>
  metadata.workflowenginefield.find(({ workflowenginefieldId }) => workflowenginefieldId === id);

export function fieldListValues(asker: Asker, fieldId: number): ListOption[] {
  const type = fields[fieldId]?.[1];
  return typeof type === 'function' ? type(asker) : [];
}

export const valueTypeOf = (asker: Asker, fieldId: number | null, labelId: number | null): number | null =>
  findField(fieldId)?.fieldvaluetypeId ?? ownLabels.find(asker, labelId)?.tagValueTypeId ?? null;
