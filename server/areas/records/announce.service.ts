import type { RecordReference } from '../../../src/app/records/open-record.model.ts';
import { users, type User } from '../../platform/accounts.ts';
import { isOn } from '../../platform/read.ts';
import type { Server } from '../../platform/server.ts';
import { stays, type Contact } from './records.service.ts';

/** Sends an event to the consoles of those of the customer's users who have one of these rights. */
export function tellStaff(
  { store, events }: Server,
  customerId: number,
  rights: string[],
  event: string,
  payload: unknown,
): void {
  for (const user of staffWith(rights, users(store).by('customerId', customerId)))
    events.toUser(user.id, event, payload);
}

interface Change {
  /** The change needs somebody's attention. */
  raisesAlert?: boolean;
  /** Who made it: that console isn't alerted to its own change. */
  by?: User;
}

/** Says that records have changed: a stay is named by `guestId`, a contact by `guestMasterId`. */
export function announceChange(
  server: Server,
  customerId: number,
  changed: RecordReference[],
  { raisesAlert, by }: Change = {},
): void {
  // A contact's page shows what happens on all of its stays.
  const contactIds = changed.flatMap(({ guestId }) => stays(server.store).get(Number(guestId))?.contactId ?? []);
  const named = new Set(changed.map(({ guestMasterId }) => guestMasterId));
  const records = [
    ...changed,
    ...[...new Set(contactIds)].filter((id) => !named.has(id)).map((id) => ({ guestMasterId: id })),
  ];
  for (const { id } of staffWith(['recordManager', 'dashboard'], users(server.store).by('customerId', customerId))) {
    const alertstatus = raisesAlert && id !== by?.id ? 1 : 0;
    server.events.toUser(
      id,
      'sendUpdatedGuestIds',
      records.map((record) => ({ ...record, alertstatus })),
    );
  }
}

/** A contact's data stands on every one of its stays. */
export function announceContact(server: Server, { id, customerId }: Contact, by?: User): void {
  const ofStays = stays(server.store)
    .by('contactId', id)
    .map((stay) => ({ guestId: stay.id }));
  announceChange(server, customerId, [{ guestMasterId: id }, ...ofStays], { by });
}

const staffWith = (rights: string[], all: User[]) =>
  all.filter(({ security }) => rights.some((right) => isOn(security[right])));
