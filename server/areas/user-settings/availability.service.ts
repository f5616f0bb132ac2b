import type { AvailabilityGroup } from '../../../src/app/core/translation.service.ts';
import type { Store, Stored } from '../../platform/store.ts';

export interface StoredAvailabilityGroup extends Stored {
  customerId: number;
  groupName: string;
}

/** What staff users can be available for. */
export const availabilityGroups = (store: Store) => store.collection<StoredAvailabilityGroup>('availabilityGroups');

export const groupsOf = (store: Store, customerId: number): AvailabilityGroup[] =>
  availabilityGroups(store)
    .by('customerId', customerId)
    .map(({ id, groupName }) => ({ groupId: id, groupName }));
