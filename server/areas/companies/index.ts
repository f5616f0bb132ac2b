import type { CompanyRecord } from '../../../src/app/companies/company.model.ts';
import { wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Call } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import type { Area } from '../index.ts';
import { countries } from '../labels/countries.service.ts';
import { readLabelValues } from '../labels/label-values.service.ts';
import { contacts, contactTypes } from '../records/records.service.ts';
import {
  companies,
  type Company,
  companyTypeName,
  companyTypes,
  findCompany,
  paymentTermName,
  paymentTerms,
} from './companies.service.ts';
import { writeCompanyHistory } from './company-history.ts';
import { readCompany } from './read-company.ts';
import { addSampleCompanies } from './sample.ts';

export const companiesArea: Area = {
  name: 'companies',
  setUp(server) {
    const { store } = server;
    server.get('/company/getCompanyType', () => companyTypes);
    server.get('/company/getpaymentTerm', () => paymentTerms);
    server.get('/country/getCountryList', () => countries);

    // Every form can choose a company and enter a new one; the rest belongs to the companies' own pages.
    server.post('/company/getCompanyList', ({ customer }) =>
      companies(store)
        .by('customerId', customer.id)
        .sort((one, other) => one.companyname.localeCompare(other.companyname, 'en', { sensitivity: 'base' }))
        .map(listed),
    );
    server.post('/company/addCompany', (call) => {
      const labels = readLabelValues(store, call.customer.id, call.body['labels']);
      const company = companies(store).insert({ ...readCompany(store, call), labels });
      writeCompanyHistory(store, call, undefined, company);
      return { insertId: company.id };
    });

    const manage = { right: 'manage' };
    server.post('/company/getUpdatedCompany', (call) => [detailed(store, ownCompany(store, call))], manage);
    server.post(
      '/company/editCompanyIntern',
      (call) => {
        const before = ownCompany(store, call);
        const labels = readLabelValues(store, call.customer.id, call.body['labels']);
        const company = companies(store).update(before.id, { ...readCompany(store, call, before.id), labels });
        writeCompanyHistory(store, call, before, company);
        return { companyId: company.id };
      },
      manage,
    );
  },
  sample: addSampleCompanies,
};

function ownCompany(store: Store, { body, customer }: Call): Company {
  const company = findCompany(store, customer.id, wholeNumber(body['companyId'], 'companyId'));
  if (!company) throw new Refusal(404, 'There is no such company');
  return company;
}

function listed({ id, companyname, companytypeId, city, paymenttermId, bookingCode, active }: Company): CompanyRecord {
  return {
    companyId: id,
    companyname,
    companytypeId,
    companytypeName: companyTypeName(companytypeId),
    city,
    paymenttermname: paymentTermName(paymenttermId),
    bookingCode,
    active,
  };
}

function detailed(store: Store, { id, ...company }: Company): CompanyRecord {
  return {
    ...company,
    companyId: id,
    relatedContacts: contacts(store)
      .by('companyId', id)
      .map((contact) => ({
        guestMasterId: contact.id,
        firstName: contact.firstName,
        lastName: contact.lastName,
        email: contact.email ?? null,
        MobilePhone: contact.MobilePhone ?? null,
        activeStatus: contact.activeStatus,
        contactTypes: contactTypes
          .filter(({ contacttypeId }) => contact.contactTypes.includes(contacttypeId))
          .map(({ contacttypename }) => contacttypename)
          .join(','),
      })),
  };
}
