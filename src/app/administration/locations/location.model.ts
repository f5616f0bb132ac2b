import type { AddressRecord } from '../../labels/label.model';

/** A named address of the customer. */
export interface LocationRecord {
  locationId: number;
  locationName: string | null;
  address?: AddressRecord | null;
}
