/*
 * Holds the fixed lists of rate types, subtypes and price types, and looks up their names by id,
 * with an empty string for an unknown id.
 */
import { codeTable, defaultMetadata, type RateType } from '../../../src/app/invoices/billing-setup.model.ts';

/**
 * Ids follow the position, so Rent is 1 and Parking 2. A new name belongs at the end, or later ids
 * shift.
 */
export const rateTypes: RateType[] = ['Rent', 'Parking', 'Fee', 'Deposit', 'Cleaning', 'Utilities'].map(
  (ratetypename, index) => ({
    ratetypeId: index + 1,
    ratetypename,
  }),
);

export const subRateTypes = ['Application', 'Pet', 'Late Payment', 'Key Replacement'].map((ratesubtypename, index) => ({
  ratesubtypeId: index + 1,
  ratesubtypename,
}));

export const priceTypes = [
  ...defaultMetadata.priceTypes,
  ...codeTable('pricetype', [['Per 30 Days', 'Each 30 days']], 5),
];

export const rateTypeName = (id: number | null | undefined): string =>
  rateTypes.find(({ ratetypeId }) => ratetypeId === id)?.ratetypename ?? '';

export const priceTypeName = (id: number): string =>
  priceTypes.find(({ pricetypeId }) => pricetypeId === id)?.pricetypename ?? '';
