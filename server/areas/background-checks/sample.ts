/*
 * Fills an empty collection with applications in several states, one for each waitlisted stay
 * whose contact has an email address. They are written straight to the store, so no invitation is
 * sent and no result is awaited.
 */
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { dayAfter } from '../core/sample/sample-values.service.ts';
import { contacts, stays } from '../records/records.service.ts';
import { applications, status } from './applications.service.ts';

/**
 * Used in turn: the fifth stay has index 4, and 4 % 4 is 0, so it is accepted again. A guest who
 * is skipped still uses up a turn.
 */
const outcomes = [status.accepted, status.invited, status.accepted, status.rejected];

/** Adds an application for each guest on the waitlist. */
export function addSampleApplications({ store }: Server, { today }: SampleStart): void {
  // With applications already present, a repeated run adds nothing.
  if (applications(store).size) return;
  stays(store)
    .by('statusFlag', StayStatus.waitlist)
    .forEach(({ id, customerId, contactId }, index) => {
      const { firstName, lastName, email } = contacts(store).get(contactId)!;
      if (!email) return;
      const application = applications(store).insert({
        customerId,
        stayId: id,
        groupId: 0,
        statusId: outcomes[index % outcomes.length]!,
        firstName,
        lastName,
        email,
        createdDate: `${dayAfter(today, -6)}T15:00:00.000Z`,
        lastModifiedDate: `${dayAfter(today, -2)}T17:30:00.000Z`,
        verdict: null,
      });
      // The id exists only after the insert. Each sample application forms its own group.
      applications(store).update(application.id, { groupId: application.id });
    });
}
