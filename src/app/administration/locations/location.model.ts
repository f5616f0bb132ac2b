import type { AddressRecord } from '../../labels/label.model';

/** A location: an address of the customer with a name. */
export interface LocationRecord {
  locationId: number;
  locationName: string | null;
  address?: AddressRecord | null;
}
