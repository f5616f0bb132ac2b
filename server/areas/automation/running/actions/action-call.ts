import type { Call } from '../../../../platform/endpoint.ts';
import { Refusal } from '../../../../platform/refusal.ts';
import type { Server } from '../../../../platform/server.ts';
import type { Run } from '../../runs.ts';
import type { StoredAction } from '../../workflow-rule.service.ts';
import type { RecordKind, RuleRecord } from '../rule-record.ts';

/** The data that an action needs to run. */
export interface ActionCall {
  server: Server;
  call: Call;
  action: StoredAction;
  /** The record that the action changes, with related records. */
  record: RuleRecord;
  /** The kind of the record to change. Undefined for an action without a record. */
  kind: RecordKind | undefined;
}

/**
 * Runs an action with the same functions as the console's buttons. Returns the changed records for the history. Undefined if it
 * failed and the journey already contains a note. Throws `NothingToDo` if there is nothing to change.
 */
export type Perform = (of: ActionCall) => Partial<Run> | undefined;

/** Thrown by an action that finds nothing to change. Staff aren't informed about it, unlike about any other refusal. */
export class NothingToDo extends Refusal {
  constructor(message: string) {
    super(400, message);
  }
}

/** Returns a related record of this kind, or refuses if there is none. */
export function needed<K extends RecordKind>(record: RuleRecord, kind: K): NonNullable<RuleRecord[K]> {
  const found = record[kind];
  if (!found) throw new NothingToDo(`The rule has no ${kind} to work on`);
  return found;
}

/** The history entry for an action that changes the record itself. */
export function affected({ record: { stay, contact, task, room, invoice }, kind }: ActionCall): Partial<Run> {
  const idOf = (recordKind: RecordKind, of: { id: number } | undefined) => (kind === recordKind && of ? [of.id] : []);
  return {
    stayIds: idOf('stay', stay),
    contactIds: idOf('contact', contact),
    taskIds: idOf('task', task),
    roomIds: idOf('room', room),
    invoiceIds: idOf('invoice', invoice),
  };
}
