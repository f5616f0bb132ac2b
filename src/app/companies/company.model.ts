import type { AddressRecord, Flag, LabelValue } from '../labels/label.model';

/** A contact that belongs to a company. */
export interface RelatedContact {
  guestMasterId: number;
  firstName: string;
  lastName: string;
  email: string | null;
  MobilePhone: string | null;
  /** 1 for active, 0 for inactive. */
  activeStatus: number;
  /** The names of the contact's types, separated by commas. */
  contactTypes: string;
}

/**
 * A company. It can employ contacts, receive invoices and discounts, or be a vendor. Its address fields are part of the record.
 */
export interface CompanyRecord extends AddressRecord {
  companyId: number;
  companyname: string;
  companytypeId?: number | null;
  companytypeName?: string | null;
  parentCompanyId?: number | null;
  paymenttermId?: number | null;
  paymenttermname?: string | null;
  companyTaxRate?: string | null;
  bookingCode?: string | null;
  /** In percent, exactly as the user typed it. */
  discountAmount?: string | null;
  discountRateTypes?: number[];
  /** The document template for leases with this company. */
  companyLeaseDocumentId?: number | null;
  active: Flag;
  labels?: LabelValue[];
  relatedContacts?: RelatedContact[];
  customerId?: number;
}

export interface CompanyType {
  companytypeId: number;
  companytypeName: string;
}

export interface PaymentTerm {
  paymenttermId: number;
  paymenttermname: string;
}

export interface Country {
  countryId: number;
  countryName: string;
}
