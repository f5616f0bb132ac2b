/*
 * Defines how locations are stored, with the store's id in place of locationId, and how they are
 * found for their owner.
 */
import type { LocationRecord } from '../../../src/app/administration/locations/location.model.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';

export type Location = Stored & Omit<LocationRecord, 'locationId'> & { customerId: number };

export const locations = (store: Store) => store.collection<Location>('locations');
/**
 * A location without a name counts as an empty text here.
 */
export const ownLocations = new Owned('location', locations, { name: ({ locationName }) => locationName ?? '' });
