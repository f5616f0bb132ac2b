import type { AddressRecord, LabelValue } from '../../../src/app/labels/label.model.ts';
import type { Store, Stored } from '../../platform/store.ts';

export interface Company extends Stored, AddressRecord {
  customerId: number;
  companyname: string;
  companytypeId: number;
  parentCompanyId: number | null;
  paymenttermId: number | null;
  companyTaxRate: string | null;
  bookingCode: string | null;
  discountAmount: string | null;
  discountRateTypes: number[];
  companyLeaseDocumentId: number | null;
  active: 0 | 1;
  labels: LabelValue[];
}

export const companies = (store: Store) => store.collection<Company>('companies');

export const companyTypes = ['Corporate', 'University', 'Travel Agency', 'Supplier'].map((companytypeName, index) => ({
  companytypeId: index + 1,
  companytypeName,
}));

export const companyTypeName = (id: number): string =>
  companyTypes.find(({ companytypeId }) => companytypeId === id)?.companytypeName ?? '';
