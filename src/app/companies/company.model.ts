import type { AddressRecord, Flag, LabelValue } from '../labels/label.model';

/** A contact that belongs to a company. */
export interface RelatedContact {
  guestMasterId: number;
  firstName: string;
  lastName: string;
  email: string | null;
  MobilePhone: string | null;
  /** 1 active, 0 inactive. */
  activeStatus: number;
  /** The names of its types, comma-separated. */
  contactTypes: string;
}

/** A firm that contacts belong to, that is billed, that receives discounts or that supplies. Its address stands on itself. */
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
  /** Percent, as typed. */
  discountAmount?: string | null;
  /** The rate types that the discount applies to. */
  discountRateTypes?: number[];
  /** The document template of the company's leases. */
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
