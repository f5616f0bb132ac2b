/*
 * Holds the fixed kinds of rates and prices for invoices and finds their names by id. An id that
 * isn't in a list gives an empty name and no error.
 */
import { codeTable, defaultMetadata, type RateType } from '../../../src/app/invoices/billing-setup.model.ts';
import { numbered } from '../../platform/lists.ts';

/**
 * isDeposit compares with the name 'Deposit', so if that entry were renamed here, no item would
 * count as a deposit.
 */
export const rateTypes: RateType[] = numbered('ratetypeId', 'ratetypename', [
  'Rent',
  'Parking',
  'Fee',
  'Deposit',
  'Cleaning',
  'Utilities',
  'Extra Bed or Furniture',
]);

export const subRateTypes = numbered('ratesubtypeId', 'ratesubtypename', [
  'Application',
  'Pet',
  'Late Payment',
  'Key Replacement',
]);

/**
 * Extends the console's default price types with one more.
 */
export const priceTypes = [
  ...defaultMetadata.priceTypes,
  ...codeTable('pricetype', [['Per 30 Days', 'Each 30 days']], 5),
];

export const rateTypeName = (id: number | null | undefined): string =>
  rateTypes.find(({ ratetypeId }) => ratetypeId === id)?.ratetypename ?? '';

/** Whether an item is a deposit. Deposits are no income, because they are returned, so refunds use them first. */
export const isDeposit = ({ ratetypeId }: { ratetypeId: number }): boolean => rateTypeName(ratetypeId) === 'Deposit';

export const priceTypeName = (id: number): string =>
  priceTypes.find(({ pricetypeId }) => pricetypeId === id)?.pricetypename ?? '';
