import type { RateType } from '../../../src/app/invoices/billing-setup.model.ts';

export const rateTypes: RateType[] = ['Rent', 'Parking', 'Fee', 'Deposit', 'Cleaning', 'Utilities'].map(
  (ratetypename, index) => ({
    ratetypeId: index + 1,
    ratetypename,
  }),
);
