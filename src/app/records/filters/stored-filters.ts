import { readStored, store } from '../../core/stored-input/preferences';
import type { ContactFilter, ContactQuickFilter, RecordFilter, RecordQuickFilter } from './record-filters.model';

// The last filters, searches and orders of the lists, stored on this device. When the user signs out, `LoginService` ends the
// searches and keeps the rest.

const keys = {
  filters: 'filterOptions',
  contactFilter: 'contactFilterOptions1',
  quickFilter: 'quickFilter',
  contactQuickFilter: 'quickContactFilter',
} as const;

/** The default search and order of the list of stays. */
export const noSearch: RecordQuickFilter = {
  nameSearch: '',
  confirmationNum: '',
  orderBy: 'lastName',
  orderType: 'ASC',
};
export const noContactSearch: ContactQuickFilter = { contactName: '', orderBy: 'lastName', orderType: 'ASC' };

const isOfView = ({ customerrecordviewId }: RecordFilter, viewId: number) => Number(customerrecordviewId) === viewId;

async function recordFilters(): Promise<RecordFilter[]> {
  const stored = await readStored<RecordFilter[]>(keys.filters);
  return Array.isArray(stored) ? stored : [];
}

/** The stored filter of a record view. It is empty if there is none. */
export async function recordFilter(viewId: number | null | undefined): Promise<RecordFilter> {
  const filters = viewId ? await recordFilters() : [];
  return filters.find((filter) => isOfView(filter, viewId!)) ?? {};
}

/** Stores the filter of a record view and keeps those of the other views. Without `filter`, the stored one is deleted. */
export async function storeRecordFilter(viewId: number, filter?: RecordFilter): Promise<void> {
  const others = (await recordFilters()).filter((entry) => !isOfView(entry, viewId));
  await store(keys.filters, filter ? [...others, { ...filter, customerrecordviewId: viewId }] : others);
}

const activeContacts: ContactFilter = { contactActiveStatus: 1 };

export const contactFilter = async (): Promise<ContactFilter> =>
  (await readStored<ContactFilter>(keys.contactFilter)) ?? activeContacts;

export const storeContactFilter = (filter = activeContacts): Promise<void> => store(keys.contactFilter, filter);

export const recordQuickFilter = async (): Promise<Partial<RecordQuickFilter>> =>
  (await readStored<RecordQuickFilter>(keys.quickFilter)) ?? {};

export const storeRecordQuickFilter = (filter: RecordQuickFilter): Promise<void> => store(keys.quickFilter, filter);

export const contactQuickFilter = async (): Promise<Partial<ContactQuickFilter>> =>
  (await readStored<ContactQuickFilter>(keys.contactQuickFilter)) ?? {};

export const storeContactQuickFilter = (filter: ContactQuickFilter): Promise<void> =>
  store(keys.contactQuickFilter, filter);
