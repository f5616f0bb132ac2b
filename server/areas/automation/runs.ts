/*
 * Stores a log entry for each run of a rule's action and builds two lists from it: the number of
 * runs per rule and action, and the detailed history of one rule. Both lists read the log through
 * the same filter for user, rule and period. Runs hold only ids of the records involved, so the
 * history looks these up when it is read, while the action's name stays as it was stored.
 */
import type { WorkflowHistoryEntry, WorkflowReportRow } from '../../../src/app/automation/workflow-lists.model.ts';
import { ModuleId } from '../../../src/app/labels/label.model.ts';
import { foreignKey, inField, inList, inSubject } from '../../platform/dependents.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { ownMessages } from '../guest-messages/stored-messages.service.ts';
import { ownInvoices } from '../invoices/invoices.service.ts';
import { contactOf, linkableContacts, linkableStays, personName } from '../records/records.service.ts';
import { ownRooms } from '../rooms/rooms.service.ts';
import { ownTasks } from '../tasks/tasks.service.ts';
import { orderedRules, type StoredWorkflowRule } from './workflow-rule.service.ts';

/** An entry for each run of an action. It stores the action's name, which may change later. */
export interface Run extends OwnedRecord {
  ruleId: number;
  actionName: string;
  at: string;
  /** The record that started the rule, e.g. "stay 42", and the time for which the run was planned. */
  subject: string;
  /**
   * Time rules convert this to the property's local day, to leave out days on which a record was
   * already reached.
   */
  dueAt: string;
  /** The same record, for the report. */
  stayId: number | null;
  contactId: number | null;
  taskId: number | null;
  messageId: number | null;
  invoiceId: number | null;
  /** The records that the action changed. */
  stayIds: number[];
  contactIds: number[];
  taskIds: number[];
  roomIds: number[];
  invoiceIds: number[];
}

export const runs = (store: Store) => store.collection<Run>('workflowRuns');
// The registration depends on how a run stores the link: one id in a field, several in a list, or
// as text in the subject.
foreignKey('stay', runs, inField('stayId'), 'set null');
foreignKey('stay', runs, inList('stayIds'), 'set null');
foreignKey('contact', runs, inField('contactId'), 'set null');
foreignKey('contact', runs, inList('contactIds'), 'set null');
foreignKey('room', runs, inList('roomIds'), 'set null');
for (const anchor of ['stay', 'contact', 'room'] as const) foreignKey(anchor, runs, inSubject(), 'set null');
const ownRuns = new Owned('run', runs);

interface Period {
  startdate: string;
  enddate: string;
}

/**
 * Both ends are included. The values are compared as text, so the period needs the same format as
 * `at`: an end of "2030-01-31" sorts before "2030-01-31T09:00" and would leave out that day.
 */
const runsOf = (asker: Asker, rule: StoredWorkflowRule, { startdate, enddate }: Period) =>
  ownRuns.by(asker, 'ruleId', rule.id).filter(({ at }) => at >= startdate && at <= enddate);

/**
 * Groups by the stored name, so an action renamed after three of its four runs gives two rows,
 * with 3 and 1. A rule without runs in the period gets no row.
 */
export const report = (asker: Asker, period: Period): WorkflowReportRow[] =>
  orderedRules(asker).flatMap((rule) =>
    [...Map.groupBy(runsOf(asker, rule, period), ({ actionName }) => actionName)].map(([workflowactionname, all]) => ({
      transactionworkflowId: rule.id,
      transactionworkflowname: rule.transactionworkflowname,
      workflowactionname,
      runCount: all.length,
    })),
  );

/** The runs of a rule, newest first. Records that the user may not see are listed without a name. */
export function history(asker: Asker, rule: StoredWorkflowRule, period: Period): WorkflowHistoryEntry[] {
  // Makes a lookup for one kind of record. It passes on undefined if the asker can't find the id,
  // so `text` only gets records that exist.
  const reached =
    <T extends OwnedRecord>(kind: Owned<T>, text: (record: T) => string) =>
    (id: number | null) => {
      const record = kind.find(asker, id);
      return record && { id: record.id, details: text(record) };
    };
  const stay = reached(linkableStays, (stay) => personName(contactOf(asker.store, stay)));
  const contact = reached(linkableContacts, personName);
  const task = reached(ownTasks, ({ issueDesc }) => issueDesc);
  const message = reached(ownMessages, ({ Description }) => Description);
  const invoice = reached(ownInvoices, ({ id }) => `No. ${id}`);
  const room = reached(ownRooms, ({ LocationNumber }) => LocationNumber);

  // Runs with the same time are ordered by id, highest first. Sorting in place is fine because the
  // filter has already made a new array.
  return runsOf(asker, rule, period)
    .sort((a, b) => b.at.localeCompare(a.at) || b.id - a.id)
    .map((run) => {
      // The first list with ids wins: a run that changed one stay and two tasks shows only the
      // stay. If all are empty, moduleId stays undefined and records becomes an empty list.
      const [moduleId, records] =
        (
          [
            [ModuleId.stay, [...run.stayIds.map(stay), ...run.contactIds.map(contact)]],
            [ModuleId.task, run.taskIds.map(task)],
            [ModuleId.room, run.roomIds.map(room)],
            [ModuleId.invoice, run.invoiceIds.map(invoice)],
          ] as const
        ).find(([, affected]) => affected.length) ?? [];
      const about = {
        stay: stay(run.stayId),
        contact: contact(run.contactId),
        task: task(run.taskId),
        message: message(run.messageId),
        invoice: invoice(run.invoiceId),
      };
      // The two flags check the stored ids, so they can be true even if `records` is empty because
      // none of the records was found.
      return {
        workflowactionname: run.actionName,
        createdDate: run.at,
        customerguestinstanceId: about.stay?.id,
        guestName: about.stay?.details,
        guestmasterId: about.contact?.id,
        contactName: about.contact?.details,
        maintenanceId: about.task?.id,
        taskDescription: about.task?.details,
        customermessageId: about.message?.id,
        messageName: about.message?.details,
        invoiceId: about.invoice?.id,
        invoiceDescription: about.invoice?.details,
        moduleId,
        guestRecord: run.stayIds.length > 0,
        contactRecord: run.contactIds.length > 0,
        records: [...(records ?? [])].filter((record) => record !== undefined),
      };
    });
}
