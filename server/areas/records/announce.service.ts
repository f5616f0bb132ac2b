import { may, type Access } from '../../../src/app/core/session/rights.model.ts';
import type { RecordNotification, UpdatedRecord } from '../../../src/app/records/open-record.model.ts';
import type { User } from '../../platform/accounts.ts';
import type { Caller } from '../../platform/credentials.ts';
import type { Server } from '../../platform/server.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { contactRights, isStay, ownContacts, ownStays, stays, type Contact, type Stay } from './records.service.ts';

interface Change {
  /** Whether the change needs somebody's attention. */
  raisesAlert?: boolean;
  /** The user who made the change. They don't get an alert about it. */
  by?: User;
  /** The contact's former company. Users who are limited to it are told too, because they can't see the contact any more. */
  formerCompanyId?: number | null;
}

/** Sends an event about a stay to those who have the right and may see that stay. */
export function tellAboutStay(
  { store, events }: Server,
  stay: Stay,
  access: Access,
  event: string,
  payload: unknown,
): void {
  events.toCustomer(
    stay.customerId,
    event,
    payload,
    ({ user }) => may(user, access) && ownStays.reachedBy({ store, user })(stay),
  );
}

/** Opens the "Results" dialog in the browser in which the user has made the change. */
export function tellResults(
  { events }: Server,
  caller: Caller,
  access: Access,
  guestId: number | undefined,
  notifications: RecordNotification[],
): void {
  if (notifications.length) events.toBrowser(caller, access, 'sendGuestDetails', { guestId, notifications });
}

/** Opens the "Results" dialog with these warnings, like `tellResults`. */
export function tellWarnings(
  server: Server,
  caller: Caller,
  access: Access,
  guestId: number | null | undefined,
  icon: string,
  texts: string[],
): void {
  const warnings = texts.map((text) => ({ notificationtypeId: 2, icon, text }));
  tellResults(server, caller, access, guestId ?? undefined, warnings);
}

/** Tells all open consoles that stays or contacts have changed. Each user is told only of records that they may see. */
export function announceChange({ store, events }: Server, changed: (Stay | Contact)[], change: Change = {}): void {
  if (!changed[0]) return;
  const { customerId } = changed[0];
  events.together(`changed records ${customerId}`, { changed, ...change }, (all) =>
    events.toEach(customerId, 'sendUpdatedGuestIds', ({ user }): UpdatedRecord[] | undefined => {
      const asker = { store, user };
      const reaches = ownStays.reachedBy(asker);
      const [stayAlerts, contactAlerts] = [new Map<number, number>(), new Map<number, number>()];
      for (const { changed, raisesAlert, by, formerCompanyId } of all) {
        const saw = Boolean(formerCompanyId) && companyLimit(asker) === formerCompanyId && may(user, contactRights);
        const alert = raisesAlert && user.id !== by?.id ? 1 : 0;
        const note = (alerts: typeof stayAlerts, id: number) => alerts.set(id, Math.max(alert, alerts.get(id) ?? 0));
        for (const record of changed) {
          if (!isStay(record)) {
            if (saw || ownContacts.find(asker, record.id)) note(contactAlerts, record.id);
          } else if (saw || reaches(record)) {
            note(stayAlerts, record.id);
            // The page of a contact also shows the journeys of all its stays.
            note(contactAlerts, record.contactId);
          }
        }
      }
      const records = [
        ...[...stayAlerts].map(([guestId, alertstatus]) => ({ guestId, alertstatus })),
        ...[...contactAlerts].map(([guestMasterId, alertstatus]) => ({ guestMasterId, alertstatus })),
      ];
      return records.length ? records : undefined;
    }),
  );
}

/**
 * Tells all open consoles that a contact has changed. Its stays count as changed too. `before` is the contact before the
 * change.
 */
export function announceContact(server: Server, before: Contact, by?: User): void {
  const changed = [before, ...stays(server.store).by('contactId', before.id)];
  announceChange(server, changed, { by, formerCompanyId: before.companyId });
}
