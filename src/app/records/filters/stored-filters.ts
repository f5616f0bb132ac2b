import { readStored, store } from '../../core/preferences';
import type { ContactFilter, ContactQuickFilter, RecordFilter, RecordQuickFilter } from './record-filters.model';

// How staff last filtered and ordered the lists on this device. It outlives a sign-out.

const keys = {
  filters: 'filterOptions',
  contactFilter: 'contactFilterOptions1',
  quickFilter: 'quickFilter',
  contactQuickFilter: 'quickContactFilter',
} as const;

/** What a list goes by until staff have searched or ordered it. */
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

/** An empty filter while the view has none. */
export async function recordFilter(viewId: number | null | undefined): Promise<RecordFilter> {
  const filters = viewId ? await recordFilters() : [];
  return filters.find((filter) => isOfView(filter, viewId!)) ?? {};
}

/** Each record view keeps one filter; those of other views stay as they are. Without a filter, the view has none any more. */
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
