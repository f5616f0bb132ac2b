import type { Call } from '../../../../platform/endpoint.ts';
import { Refusal } from '../../../../platform/refusal.ts';
import type { Server } from '../../../../platform/server.ts';
import type { Run } from '../../runs.ts';
import type { StoredAction } from '../../workflow-rule.service.ts';
import type { RecordKind, RuleRecord } from '../rule-record.ts';

/** What an action works with. */
export interface ActionCall {
  server: Server;
  call: Call;
  action: StoredAction;
  /** The record that it works on, with those around it. */
  record: RuleRecord;
  /** Which of them that is; nothing for an action without a record. */
  kind: RecordKind | undefined;
}

/**
 * Does what the console's button does, through the same functions. It gives what it has affected, for the history of the rule;
 * nothing when a note in the journey says already why it has not worked. It refuses where there was nothing to do.
 */
export type Perform = (of: ActionCall) => Partial<Run> | undefined;

/** Refuses an action that finds nothing to do. Nobody misses it, while any other refusal is told to staff. */
export class NothingToDo extends Refusal {
  constructor(message: string) {
    super(400, message);
  }
}

/** One of the records at hand. Refuses where there is none of this kind. */
export function needed<K extends RecordKind>(record: RuleRecord, kind: K): NonNullable<RuleRecord[K]> {
  const found = record[kind];
  if (!found) throw new NothingToDo(`The rule has no ${kind} to work on`);
  return found;
}

/** The record itself, for an action that changes it. */
export function affected({ record: { stay, contact, task, room, invoice }, kind }: ActionCall): Partial<Run> {
  const idOf = (one: RecordKind, of: { id: number } | undefined) => (kind === one && of ? [of.id] : []);
  return {
    stayIds: idOf('stay', stay),
    contactIds: idOf('contact', contact),
    taskIds: idOf('task', task),
    roomIds: idOf('room', room),
    invoiceIds: idOf('invoice', invoice),
  };
}
