/*
 * Turns the raw body of a company form into the fields of a company, without its id and labels.
 * Texts are trimmed, and chosen ids are checked against the fixed lists or the customer's own
 * records before they are accepted. When an existing company is read, its new parent is also
 * followed upwards, so that the hierarchy can't become a circle. A violation ends in a `Refusal`
 * with status 400.
 */
import type { AddressRecord } from '../../../src/app/labels/label.model.ts';
import { idList, isOn, optionalNumber, optionalText, text } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Call } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { documents } from '../documents/documents.service.ts';
import { rateTypes } from '../invoices/rate-types.service.ts';
import { countries } from '../labels/countries.service.ts';
import { companies, type Company, companyTypes, findCompany, paymentTerms } from './companies.service.ts';

/**
 * `satisfies` makes the compiler reject a name that `AddressRecord` lacks, while `as const` keeps
 * the exact names.
 */
const addressTexts = [
  'buildingName',
  'streetAddress1',
  'streetAddress2',
  'streetAddress3',
  'streetAddress4',
  'city',
  'state',
  'postal',
  'zip',
] as const satisfies (keyof AddressRecord)[];

/** The company that a form has sent; `own` is the id that it has already. */
export function readCompany(store: Store, { body, customer }: Call, own?: number): Omit<Company, 'id' | 'labels'> {
  // A text of nothing but spaces is trimmed to an empty one and so becomes null.
  const optional = (name: string) => optionalText(body[name], name, 200)?.trim() || null;
  // A missing id or 0 means no choice and gives null without a lookup. For other ids, a falsy
  // result of `from` refuses the request.
  const chosen = (name: string, from: (id: number) => unknown) => {
    const id = optionalNumber(body[name], name);
    if (!id) return null;
    if (!from(id)) throw new Refusal(400, `"${name}" names something that does not exist`);
    return id;
  };
  // The customer comes from the call, not from the body. Unknown discount rate types are dropped
  // silently, whereas an unknown id in a `chosen` field is refused.
  const company = {
    customerId: customer.id,
    companyname: text(body['companyname'], 'companyname', 200).trim(),
    companytypeId: chosen('companytypeId', (id) => companyTypes.some(({ companytypeId }) => companytypeId === id)),
    parentCompanyId: chosen('parentCompanyId', (id) => findCompany(store, customer.id, id)),
    paymenttermId: chosen('paymenttermId', (id) => paymentTerms.some(({ paymenttermId }) => paymenttermId === id)),
    companyTaxRate: optional('companyTaxRate'),
    bookingCode: optional('bookingCode'),
    discountAmount: optional('discountAmount'),
    discountRateTypes: idList(body['discountRateTypes'], 'discountRateTypes').filter((id) =>
      rateTypes.some(({ ratetypeId }) => ratetypeId === id),
    ),
    companyLeaseDocumentId: chosen(
      'companyLeaseDocumentId',
      (id) => documents(store).get(id)?.customerId === customer.id,
    ),
    ...Object.fromEntries(addressTexts.map((name) => [name, optional(name)])),
    countryId: chosen('countryId', (id) => countries.some(({ countryId }) => countryId === id)),
    weathercelcius: isOn(body['weathercelcius']) ? 1 : 0,
    active: isOn(body['active']) ? 1 : 0,
  } as const;
  // A new company has no id yet, so nothing can stand below it and the check is skipped.
  if (own && belongsTo(store, company.parentCompanyId, own)) {
    throw new Refusal(400, 'A company can not belong to itself or to one of its own companies');
  }
  return company;
}

/** Whether `id` is the company `above`, or stands somewhere below it. */
function belongsTo(store: Store, id: number | null | undefined, above: number): boolean {
  // Remembering the visited ids ends the walk even if the stored parents already form a circle.
  const seen = new Set<number>();
  while (id && !seen.has(id)) {
    if (id === above) return true;
    seen.add(id);
    // With the parents 3 → 2 → 1, asking whether 3 belongs to 1 visits 3 and 2 and succeeds at 1.
    // A missing parent or record ends the loop.
    id = companies(store).get(id)?.parentCompanyId;
  }
  return false;
}
