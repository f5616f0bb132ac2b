/*
 * Holds the fixed choices for stays and contacts, and turns a status number into its name.
 */
import type { RecordStatus } from '../../../src/app/records/record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { numbered } from '../../platform/lists.ts';

/**
 * Reserved and checked in are marked as default; the other entries leave the mark out.
 */
export const stayStatuses: RecordStatus[] = [
  { statusflag: StayStatus.lead, statusFlagDesc: 'Lead' },
  { statusflag: StayStatus.reserved, statusFlagDesc: 'Reserved', defaultstatus: 1 },
  { statusflag: StayStatus.checkedIn, statusFlagDesc: 'Checked In', defaultstatus: 1 },
  { statusflag: StayStatus.checkedOut, statusFlagDesc: 'Checked Out' },
  { statusflag: StayStatus.cancelled, statusFlagDesc: 'Cancelled' },
  { statusflag: StayStatus.waitlist, statusFlagDesc: 'Waitlist' },
];

/**
 * Numbers come from the position, from 1 for "Prospect" to 4 for "Do Not Contact". Contacts store
 * these numbers, so new entries belong at the end.
 */
export const contactStatuses: RecordStatus[] = ['Prospect', 'Active', 'Former', 'Do Not Contact'].map(
  (statusFlagDesc, index) => ({ statusflag: index + 1, successorId: index + 1, statusFlagDesc }),
);

export const contactTypes = numbered('contacttypeId', 'contacttypename', [
  'Guest',
  'Payee',
  'Owner',
  'Agent',
  'Emergency Contact',
]);

export const instanceTypes = numbered('refInstanceTypeId', 'instanceTypeName', [
  'Hotel',
  'Residence',
  'Student Housing',
  'Corporate',
]);

/**
 * Returns a lookup bound to one list. An unknown status gives empty text instead of an error.
 */
const nameIn = (statuses: RecordStatus[]) => (status: number) =>
  statuses.find(({ statusflag }) => statusflag === status)?.statusFlagDesc ?? '';

export const stayStatusName = nameIn(stayStatuses);
export const contactStatusName = nameIn(contactStatuses);
