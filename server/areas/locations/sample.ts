/*
 * Fills the store with three sample locations, which all belong to customer 1.
 */
import type { Server } from '../../platform/server.ts';
import { locations } from './locations.service.ts';

export function addSampleLocations({ store }: Server): void {
  for (const [locationName, streetAddress1, city, postal] of [
    ['Head Office', '12 Harbour Street', 'New York', '10004'],
    ['Leasing Center', '240 Water Street', 'Brooklyn', '11201'],
    ['Workshop', '8 Foundry Lane', 'Brooklyn', '11231'],
  ] as const) {
    // The same code goes into postal and zip, so both fields of the address agree.
    const address = { streetAddress1, city, state: 'NY', postal, zip: postal, countryId: 1 };
    locations(store).insert({ customerId: 1, locationName, address });
  }
}
