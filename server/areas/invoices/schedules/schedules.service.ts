import type { InvoiceItemSchedule } from '../../../../src/app/invoices/schedule.model.ts';
import { hangsOn, inField, onceInField } from '../../../platform/dependents.ts';
import { type Asker, Owned, type OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { linkableContacts, linkableStays } from '../../records/records.service.ts';
import { servedStay, type StoredItem } from '../invoices.service.ts';

export type StoredSchedule = OwnedRecord & Omit<InvoiceItemSchedule, 'invoiceitemscheduleId'>;

export const schedules = (store: Store) => store.collection<StoredSchedule>('financialSchedules');
export const ownSchedules = new Owned('financial schedule', schedules);
for (const label of ['proratelabelId', 'startdatelabelId', 'enddatelabelId'] as const)
  hangsOn('label value', schedules, inField(label), { refuse: 'A financial schedule uses this label' });

/** How far it has come is stored nowhere: that follows from the record's items of this template and schedule. */
export interface ScheduleLink extends OwnedRecord {
  stayId: number | null;
  contactId: number | null;
  assignedguestinstanceId: number | null;
  invoiceitemtemplateId: number;
  invoiceitemscheduleId: number;
  /** "YYYY-MM-DD" */
  linkedOn: string;
  /** What had been charged of its rate type by then: a schedule that starts after previous items starts after these. */
  previousItemIds: number[];
  /** The first item that was made after it was linked. */
  firstItemId?: number;
}

/** What says for whom something is billed, and by which template and schedule. */
export type Billing = Pick<
  StoredItem,
  'stayId' | 'contactId' | 'assignedguestinstanceId' | 'invoiceitemtemplateId' | 'invoiceitemscheduleId'
>;

export const scheduleLinks = (store: Store) => store.collection<ScheduleLink>('scheduleLinks');
/** The same schedule for somebody else is another one. */
export const isSameSchedule = (one: Billing, other: Billing): boolean =>
  one.invoiceitemtemplateId === other.invoiceitemtemplateId &&
  one.invoiceitemscheduleId === other.invoiceitemscheduleId &&
  servedStay(one) === servedStay(other);
const oncePerSchedule = (field: 'stayId' | 'contactId') =>
  onceInField<ScheduleLink>(field, { isSame: isSameSchedule, fill: [] });
// First, so that two for the same stay are known as such.
hangsOn('stay', scheduleLinks, inField('assignedguestinstanceId'), 'let go');
hangsOn('stay', scheduleLinks, oncePerSchedule('stayId'), 'remove');
hangsOn('contact', scheduleLinks, oncePerSchedule('contactId'), 'remove');

export const ownLinks = new Owned('scheduled template', scheduleLinks, {
  reach: (asker) => (link) =>
    Boolean(link.stayId ? linkableStays.find(asker, link.stayId) : linkableContacts.find(asker, link.contactId)),
});

export const linksOf = (asker: Asker, { stayId, contactId }: Pick<ScheduleLink, 'stayId' | 'contactId'>) =>
  stayId ? ownLinks.by(asker, 'stayId', stayId) : ownLinks.by(asker, 'contactId', contactId);
