/** The levels of a place, from the largest to the smallest. */
export const placeLevels = ['state', 'county', 'city', 'zip'] as const;

export type TaxRateLocation = Partial<Record<(typeof placeLevels)[number], string | null>>;

export interface TaxRateDefinition {
  /** Stored as a factor: 0.065 means 6.5%. */
  taxratepercentage: number | null;
  taxratenightly: number | null;
  taxratedaily: number | null;
  taxableThreshold: number | null;
  startDate: string | null;
}

/** A place with its current tax rate of the searched type. The rate is missing if there is none. */
export interface TaxRateMatch extends TaxRateLocation, Partial<TaxRateDefinition> {
  taxrateId: number | null;
}

export const taxRateTypes = [
  { value: 1, text: 'State' },
  { value: 4, text: 'County' },
  { value: 2, text: 'City' },
  { value: 3, text: 'Lodging/Hotel/Occupancy' },
];

export const apiChannels = ['extension', 'bookingWidget'] as const;
export type ApiChannel = (typeof apiChannels)[number];

export interface ApiCustomerAccess {
  customerId: number;
  customerName: string;
  extensionActive: boolean;
  bookingWidgetActive: boolean;
  customerKey: string;
  duplicateKey: boolean;
  recommendedKey: string | null;
}

export const duplicateKeyText = 'Cannot Update - Duplicate Key';

export interface ResetCustomer {
  customerId: number;
  customerName: string;
}

export interface ResetUser {
  userId: number;
  userName: string;
}

export interface TfaResetRequest {
  resetUserId: number;
  resetCustomerId: number;
}
