/*
 * Stores an edit of a contact, then updates the tasks of each of the person's stays and announces
 * the contact. The history comes first and decides whether anything else happens: without a
 * transaction, nothing is stored or announced.
 */
import type { Call } from '../../platform/endpoint.ts';
import type { Server } from '../../platform/server.ts';
import { type Transaction, writeChanges } from '../history/history.service.ts';
import { announceContact } from '../records/announce.service.ts';
import { type Contact, contacts, stays } from '../records/records.service.ts';
import { updateTasks } from '../tasks/planning/following.service.ts';
import { contactFields, contactStatus, phoneFields } from './record-fields.ts';

/** Changes a contact, with everything that follows from it for all of the person's stays. Works like `changeStay`. */
export function changeContact(
  server: Server,
  call: Call,
  before: Contact,
  edited: Partial<Contact>,
): Transaction | undefined {
  const { store, user } = call;
  // The full contact, so that a phone field missing from `edited` compares as unchanged and keeps
  // its verification.
  const after = { ...before, ...edited };
  const transaction = writeChanges(call, 'contact', { ...contactFields, statusId: contactStatus }, before, after);
  if (!transaction) return undefined;
  // A new phone number isn't verified yet.
  const unverified = phoneFields
    .filter(([phone]) => after[phone] !== before[phone])
    .map(([, status]) => [status, null]);
  // The reset statuses are spread last, so they win over a status in `edited`.
  contacts(store).update(before.id, { ...edited, ...Object.fromEntries(unverified) });

  // Runs after the contact is stored, because `updateTasks` is handed only the stay and not the
  // new values.
  for (const stay of stays(store).by('contactId', before.id)) updateTasks(server, call, stay);
  announceContact(server, before, user);
  return transaction;
}
