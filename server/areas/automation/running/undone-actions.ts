import { customers } from '../../../platform/accounts.ts';
import { asSentence } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { aboutRecord } from '../../guest-messages/render.service.ts';
import { tellTooLate } from '../../guest-messages/send.service.ts';
import { storedMessages } from '../../guest-messages/stored-messages.service.ts';
import { pointSettled, tellStaff } from '../../journey/open-points.service.ts';
import type { StoredAction, StoredWorkflowRule } from '../workflow-rule.service.ts';
import type { RuleRecord } from './rule-record.ts';

// A failed action becomes an open entry in the journey of the stay, or else of the contact.

const pointOf = ({ workflowactionId }: StoredAction) => `rule action ${workflowactionId}`;

function placeOf({ stay, contact }: RuleRecord): ['stay' | 'contact', number] | undefined {
  if (stay) return ['stay', stay.id];
  return contact && ['contact', contact.id];
}

export function tellUndone(
  server: Server,
  { transactionworkflowname: rule }: StoredWorkflowRule,
  action: StoredAction,
  { record, why }: { record: RuleRecord; why: string },
): void {
  const place = placeOf(record);
  const what = `The rule "${rule}" could not do "${action.workflowactionname}".`;
  const text = `${what} ${asSentence(why)} Please do it yourself, or correct the rule.`;
  if (place) tellStaff(server, ...place, { about: pointOf(action), text });
}

/** Resolves that entry after the action has worked for this record. */
export function settleUndone(server: Server, action: StoredAction, record: RuleRecord): void {
  const place = placeOf(record);
  if (place) pointSettled(server, ...place, pointOf(action));
}

/** Tells staff about a message that wasn't sent, because the server was off when it was due and it would be too late now. */
export function tellLateMessage(server: Server, action: StoredAction, { stay, contact }: RuleRecord): void {
  const { store } = server;
  const [message, record] = [storedMessages(store).get(action.customermessageId ?? 0), stay ?? contact];
  const customer = customers(store).get(record?.customerId ?? 0);
  if (message && record && customer) tellTooLate(server, message, aboutRecord(store, { customer }, record));
}
