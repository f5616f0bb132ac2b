import type { InvoiceItemSchedule } from '../../../../src/app/invoices/schedule.model.ts';
import { foreignKey, inField } from '../../../platform/dependents.ts';
import { type Asker, Owned, type OwnedRecord } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import {
  type Contact,
  contactOf,
  contacts,
  linkableContacts,
  linkableStays,
  type Stay,
  stays,
} from '../../records/records.service.ts';
import { invoiceItems, servedStay, stayIdOf, type StoredItem } from '../invoices.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { oncePerSchedule, type Scheduled } from './billed-days.service.ts';

export type StoredSchedule = OwnedRecord & Omit<InvoiceItemSchedule, 'invoiceitemscheduleId'>;

export const schedules = (store: Store) => store.collection<StoredSchedule>('financialSchedules');
export const ownSchedules = new Owned('financial schedule', schedules);
for (const label of ['proratelabelId', 'startdatelabelId', 'enddatelabelId'] as const)
  foreignKey('label value', schedules, inField(label), { refuse: 'A financial schedule uses this label' });

/** The link between an item template, a schedule and a record. */
export interface ScheduleLink extends Scheduled {
  stayId: number | null;
  contactId: number | null;
  assignedguestinstanceId: number | null;
  invoiceitemtemplateId: number;
  invoiceitemscheduleId: number;
  /** Set if the schedule was added because of a room's rate: that room, or null if it is deleted or may add the schedule again. */
  roomId?: number | null;
  /** The day on which staff have removed it. Not set if it has ended by itself, for example with a move. */
  removedOn?: string;
}

type Named = Pick<ScheduleLink, 'invoiceitemtemplateId' | 'invoiceitemscheduleId'>;
export const templateOf = (store: Store, { invoiceitemtemplateId }: Named) =>
  itemTemplates(store).get(invoiceitemtemplateId)!;
export const scheduleOf = (store: Store, { invoiceitemscheduleId }: Named) =>
  schedules(store).get(invoiceitemscheduleId)!;

export const scheduleLinks = (store: Store) => store.collection<ScheduleLink>('scheduleLinks');
/** Removed links are kept, because the links that replace them leave out their days. */
export const removedLinks = (store: Store) => store.collection<ScheduleLink>('removedScheduleLinks');
for (const field of ['stayId', 'assignedguestinstanceId'] as const)
  foreignKey('stay', removedLinks, inField(field), 'remove');
foreignKey('contact', removedLinks, inField('contactId'), 'remove');
for (const links of [scheduleLinks, removedLinks]) foreignKey('room', links, inField('roomId'), 'set null');

type Linked = Named & Pick<ScheduleLink, 'stayId' | 'assignedguestinstanceId'>;
/** Whether two links have the same template and schedule, and are for the same stay. */
export const isSameSchedule = (a: Linked, b: Linked): boolean =>
  a.invoiceitemtemplateId === b.invoiceitemtemplateId &&
  a.invoiceitemscheduleId === b.invoiceitemscheduleId &&
  servedStay(a) === servedStay(b);
// This must come first, so that two schedules for the same stay are recognised as duplicates in a merge.
foreignKey('stay', scheduleLinks, inField('assignedguestinstanceId'), 'set null');
foreignKey(
  'stay',
  scheduleLinks,
  oncePerSchedule<ScheduleLink, StoredItem>('stayId', isSameSchedule, invoiceItems),
  'remove',
);
foreignKey('contact', scheduleLinks, inField('contactId'), 'remove');

export const ownLinks = new Owned('scheduled template', scheduleLinks, {
  reach: (asker) => (link) =>
    Boolean(link.stayId ? linkableStays.find(asker, link.stayId) : linkableContacts.find(asker, link.contactId)),
});

export const linksOf = (asker: Asker, { stayId, contactId }: Pick<ScheduleLink, 'stayId' | 'contactId'>) =>
  stayId ? ownLinks.by(asker, 'stayId', stayId) : ownLinks.by(asker, 'contactId', contactId);

export type BilledRecord = Pick<ScheduleLink, 'stayId' | 'contactId' | 'assignedguestinstanceId'>;

/** The schedules for the same stay, whoever pays. Without a stay, those for the same contact. */
export function linksBeside(store: Store, of: BilledRecord, links = scheduleLinks(store)): ScheduleLink[] {
  const stayId = servedStay(of);
  if (!stayId) return links.by('contactId', of.contactId).filter((link) => !servedStay(link));
  return [
    ...links.by('assignedguestinstanceId', stayId),
    ...links.by('stayId', stayId).filter((link) => !link.assignedguestinstanceId),
  ];
}

/** The stay or contact whose rates and labels say what a link costs. */
export function payerOf(store: Store, link: ScheduleLink): { stay: Stay | null; person: Contact } {
  const stay = stays(store).get(stayIdOf(link) ?? 0) ?? null;
  return { stay, person: contacts(store).get(link.contactId ?? 0) ?? contactOf(store, stay!) };
}

/** The charges that a schedule has made. */
export const madeBy = (store: Store, { id }: ScheduleLink): readonly StoredItem[] =>
  invoiceItems(store).by('linkId', id);
