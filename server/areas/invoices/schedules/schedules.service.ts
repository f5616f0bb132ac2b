import type { InvoiceItemSchedule } from '../../../../src/app/invoices/schedule.model.ts';
import { hangsOn, inField } from '../../../platform/dependents.ts';
import { type Asker, Owned, type OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { linkableContacts, linkableStays } from '../../records/records.service.ts';
import { servedStay } from '../invoices.service.ts';
import { oncePerSchedule, type Replacing } from './replaced-links.service.ts';

export type StoredSchedule = OwnedRecord & Omit<InvoiceItemSchedule, 'invoiceitemscheduleId'>;

export const schedules = (store: Store) => store.collection<StoredSchedule>('financialSchedules');
export const ownSchedules = new Owned('financial schedule', schedules);
for (const label of ['proratelabelId', 'startdatelabelId', 'enddatelabelId'] as const)
  hangsOn('label value', schedules, inField(label), { refuse: 'A financial schedule uses this label' });

/** A template on a schedule, kept at one record. Which charges it counts is told in `billed-days.ts`. */
export interface ScheduleLink extends OwnedRecord, Replacing {
  stayId: number | null;
  contactId: number | null;
  assignedguestinstanceId: number | null;
  invoiceitemtemplateId: number;
  invoiceitemscheduleId: number;
  /** "YYYY-MM-DD" */
  linkedOn: string;
  /** What "Start After Previous Invoice Item" starts after. */
  previousItemIds: number[];
}

export const scheduleLinks = (store: Store) => store.collection<ScheduleLink>('scheduleLinks');
type Linked = Pick<
  ScheduleLink,
  'stayId' | 'assignedguestinstanceId' | 'invoiceitemtemplateId' | 'invoiceitemscheduleId'
>;
/** The same schedule for somebody else is another one. */
export const isSameSchedule = (one: Linked, other: Linked): boolean =>
  one.invoiceitemtemplateId === other.invoiceitemtemplateId &&
  one.invoiceitemscheduleId === other.invoiceitemscheduleId &&
  servedStay(one) === servedStay(other);
// First, so that two for the same stay are known as such.
hangsOn('stay', scheduleLinks, inField('assignedguestinstanceId'), 'let go');
hangsOn('stay', scheduleLinks, oncePerSchedule<ScheduleLink>('stayId', isSameSchedule), 'remove');
hangsOn('contact', scheduleLinks, oncePerSchedule<ScheduleLink>('contactId', isSameSchedule), 'remove');

export const ownLinks = new Owned('scheduled template', scheduleLinks, {
  reach: (asker) => (link) =>
    Boolean(link.stayId ? linkableStays.find(asker, link.stayId) : linkableContacts.find(asker, link.contactId)),
});

export const linksOf = (asker: Asker, { stayId, contactId }: Pick<ScheduleLink, 'stayId' | 'contactId'>) =>
  stayId ? ownLinks.by(asker, 'stayId', stayId) : ownLinks.by(asker, 'contactId', contactId);

/** The schedules for the same stay, whoever pays; without one, for the same contact. */
export function linksBeside(store: Store, of: Pick<ScheduleLink, 'stayId' | 'contactId' | 'assignedguestinstanceId'>) {
  const stayId = servedStay(of);
  if (!stayId)
    return scheduleLinks(store)
      .by('contactId', of.contactId)
      .filter((link) => !servedStay(link));
  return [
    ...scheduleLinks(store).by('assignedguestinstanceId', stayId),
    ...scheduleLinks(store)
      .by('stayId', stayId)
      .filter((link) => !link.assignedguestinstanceId),
  ];
}
