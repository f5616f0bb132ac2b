/*
 * Stores the groups for which staff can be available and lists them for the asking user.
 */
import type { AvailabilityGroup } from '../../../src/app/core/translation.service.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

export interface StoredAvailabilityGroup extends Stored {
  customerId: number;
  groupName: string;
}

/** The groups for which staff users can be available. */
export const availabilityGroups = (store: Store) => store.collection<StoredAvailabilityGroup>('availabilityGroups');
export const ownAvailabilityGroups = new Owned('group', availabilityGroups);

/**
 * The reply has only the id and name, so `customerId` stays on the server.
 */
export const groupsOf = (asker: Asker): AvailabilityGroup[] =>
  ownAvailabilityGroups.list(asker).map(({ id, groupName }) => ({ groupId: id, groupName }));
