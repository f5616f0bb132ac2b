/*
 * Turns two states of a company into an entry of its history. Each field has a title and a
 * function that reads its value in words: ids become names and flags become "Yes" or "No", so an
 * entry can be read without the lists behind it. Rate types are joined in the order of the fixed
 * list, so the same ids in another order give the same text. The store is needed to look up parent
 * companies and lease documents.
 */
import type { Caller } from '../../platform/credentials.ts';
import type { Store } from '../../platform/store.ts';
import { documents } from '../documents/documents.service.ts';
import { rateTypes } from '../invoices/rate-types.service.ts';
import { countries } from '../labels/countries.service.ts';
import { fieldChanges, type HistoryField, labelChanges, writeHistory } from '../labels/history.service.ts';
import { companies, type Company, companyTypeName, paymentTermName } from './companies.service.ts';

/** What the history of a company names, as the form does. */
const fields = (store: Store): HistoryField<Company>[] => [
  ['Company Name', ({ companyname }) => companyname],
  ['Company Type', ({ companytypeId }) => companyTypeName(companytypeId)],
  ['Parent Company', ({ parentCompanyId }) => companies(store).get(parentCompanyId ?? 0)?.companyname],
  ['Payment Term', ({ paymenttermId }) => paymentTermName(paymenttermId)],
  ['Tax Rate', ({ companyTaxRate }) => companyTaxRate],
  ['Booking Code', ({ bookingCode }) => bookingCode],
  ['Discount %', ({ discountAmount }) => discountAmount],
  [
    'Apply Discount To Rate Types',
    ({ discountRateTypes = [] }) =>
      rateTypes
        .filter(({ ratetypeId }) => discountRateTypes.includes(ratetypeId))
        .map(({ ratetypename }) => ratetypename)
        .join(', '),
  ],
  ['Lease Agreement', ({ companyLeaseDocumentId }) => documents(store).get(companyLeaseDocumentId ?? 0)?.documentName],
  ['Building Name', ({ buildingName }) => buildingName],
  ['Street Address 1', ({ streetAddress1 }) => streetAddress1],
  ['Street Address 2', ({ streetAddress2 }) => streetAddress2],
  ['Street Address 3', ({ streetAddress3 }) => streetAddress3],
  ['Street Address 4', ({ streetAddress4 }) => streetAddress4],
  ['City', ({ city }) => city],
  ['State', ({ state }) => state],
  ['Zip', ({ postal }) => postal],
  ['Country', ({ countryId }) => countries.find((country) => country.countryId === countryId)?.countryName],
  ['Celcius', ({ weathercelcius }) => (weathercelcius ? 'Yes' : 'No')],
  ['Active', ({ active }) => (active ? 'Yes' : 'No')],
];

/** Writes down what a save has changed; without `before` the company is new. */
export function writeCompanyHistory(
  store: Store,
  caller: Pick<Caller, 'user'>,
  before: Company | undefined,
  after: Company,
): void {
  // Labels are compared apart from the fields, because they are a list of values and have no fixed
  // titles here. For a new company `before` is undefined: the old labels are then undefined too,
  // and the last argument becomes true to mark the entry as a creation.
  const details = [...fieldChanges(fields(store), before, after), ...labelChanges(store, before?.labels, after.labels)];
  writeHistory(store, caller, 'company', after.id, details, !before);
}
