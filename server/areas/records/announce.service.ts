import type { RecordReference } from '../../../src/app/records/open-record.model.ts';
import { users, type User } from '../../platform/accounts.ts';
import { isOn } from '../../platform/read.ts';
import type { Server } from '../../platform/server.ts';

/** Sends an event to the consoles of those of the customer's users who have one of these rights. */
export function tellStaff({ store, events }: Server, customerId: number, rights: string[], event: string, payload: unknown): void {
  for (const user of staffWith(rights, users(store).by('customerId', customerId))) events.toUser(user.id, event, payload);
}

interface Change {
  /** The change needs somebody's attention. */
  raisesAlert?: boolean;
  /** Who made it: that console isn't alerted to its own change. */
  by?: User;
}

/** Says that a record has changed: a stay is named by `guestId`, a contact by `guestMasterId`. */
export function announceChange(server: Server, customerId: number, record: RecordReference, { raisesAlert, by }: Change = {}): void {
  const staff = staffWith(['recordManager', 'dashboard'], users(server.store).by('customerId', customerId));
  for (const { id } of staff) {
    server.events.toUser(id, 'sendUpdatedGuestIds', [{ ...record, alertstatus: raisesAlert && id !== by?.id ? 1 : 0 }]);
  }
}

const staffWith = (rights: string[], all: User[]) => all.filter(({ security }) => rights.some((right) => isOn(security[right])));
