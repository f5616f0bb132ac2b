/*
 * Declares how each field of a company form is checked, converted and titled. Types, payment terms
 * and rate types must come from their fixed lists, and ids of companies and documents are looked
 * up among the customer's own records. The parent uses `anyCompanies`, so a limited user can send
 * back a parent outside the limit. `satisfies` compares the fields with `CompanyRecord`; the names
 * listed after it are the exceptions that the form doesn't take.
 */
import type { CompanyRecord } from '../../../src/app/companies/company.model.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { countryField } from '../core/countries.service.ts';
import { rateTypes } from '../core/rate-types.service.ts';
import { ownDocuments } from '../documents/documents.service.ts';
import { labelValues } from '../records/label-values.service.ts';
import { anyCompanies, companyTypes, paymentTerms } from './companies.service.ts';

/**
 * The shared rule for short texts that may be missing. Each use adds its own title to it. `zip`
 * uses it without one, so the title "Zip" belongs to `postal` alone.
 */
const line = field.text(200).optional();

/** The fields of a company. One line says how a field is read and stored, and how the history names it. */
export const companyForm = {
  companyname: field.text(200).titled('Company Name'),
  companytypeId: field.choice(companyTypes, 'companytypeId', 'companytypeName').optional().titled('Company Type'),
  parentCompanyId: field.idOf(anyCompanies).optional().titled('Parent Company'),
  paymenttermId: field.choice(paymentTerms, 'paymenttermId', 'paymenttermname').optional().titled('Payment Term'),
  companyTaxRate: line.titled('Tax Rate'),
  bookingCode: line.titled('Booking Code'),
  discountAmount: field.number(0, 100).map(String).optional().titled('Discount %'),
  discountRateTypes: field
    .list(field.choice(rateTypes, 'ratetypeId', 'ratetypename'))
    .titled('Apply Discount To Rate Types'),
  companyLeaseDocumentId: field.idOf(ownDocuments).optional().titled('Lease Agreement'),
  buildingName: line.titled('Building Name'),
  streetAddress1: line.titled('Street Address 1'),
  streetAddress2: line.titled('Street Address 2'),
  streetAddress3: line.titled('Street Address 3'),
  streetAddress4: line.titled('Street Address 4'),
  city: line.titled('City'),
  state: line.titled('State'),
  postal: line.titled('Zip'),
  zip: line,
  countryId: countryField.optional().titled('Country'),
  weathercelcius: field.flag().titled('Celcius'),
  active: field.flag().titled('Active'),
  labels: labelValues,
} satisfies FieldsOf<
  CompanyRecord,
  'companyId' | 'customerId' | 'companytypeName' | 'paymenttermname' | 'relatedContacts' | 'addressIdent'
>;
