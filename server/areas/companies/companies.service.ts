/*
 * Holds the stored companies and the fixed lists of company types and payment terms. Other code
 * reaches companies either within the limits of the asking user or, for ids that a form merely
 * sends back, without them. The small functions at the end turn stored ids into names and days.
 */
import type { CompanyRecord } from '../../../src/app/companies/company.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { numbered } from '../../platform/lists.ts';
import { Owned } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsLabelValues } from '../labels/value-holders.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';

export type Company = Stored &
  Omit<CompanyRecord, 'companyId' | 'relatedContacts'> & {
    customerId: number;
    companytypeId: number | null;
    active: 0 | 1;
    labels: LabelValue[];
  };

export const companies = (store: Store) => store.collection<Company>('companies');
const name = ({ companyname }: Company) => companyname;
export const ownCompanies = new Owned('company', companies, {
  name,
  reach: (asker) => {
    // The limit is read once for each asker, then compared with each company. A user without a
    // limit reaches them all.
    const limit = companyLimit(asker);
    return ({ id }) => !limit || id === limit;
  },
});
/**
 * For stored ids that a form sends back. A limited user may save a record that refers to other companies. See `checkChoice`.
 */
export const anyCompanies = new Owned('company', companies, { name });
holdsLabelValues(companies);

export const companyTypes = numbered('companytypeId', 'companytypeName', [
  'Corporate',
  'University',
  'Travel Agency',
  'Supplier',
]);

export const paymentTerms = numbered('paymenttermId', 'paymenttermname', [
  'Due on receipt',
  'Net 15',
  'Net 30',
  'Net 60',
]);

export const companyTypeName = (id: number | null): string =>
  companyTypes.find(({ companytypeId }) => companytypeId === id)?.companytypeName ?? '';

/** The number of days in a payment term: 30 for "Net 30". */
export const daysToPay = (paymenttermId: number): number =>
  Number(/\d+/.exec(paymentTermName(paymenttermId) ?? '')?.[0] ?? 0);

/**
 * An unknown or missing id gives undefined, which `daysToPay` counts as 0 days. "Due on receipt"
 * gives 0 as well, because it has no number.
 */
export const paymentTermName = (id: number | null | undefined): string | undefined =>
  paymentTerms.find(({ paymenttermId }) => paymenttermId === id)?.paymenttermname;
