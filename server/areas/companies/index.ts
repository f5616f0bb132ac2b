import type { CompanyRecord } from '../../../src/app/companies/company.model.ts';
import type { Area } from '../index.ts';
import { companies, companyTypes, paymentTerms } from './companies.service.ts';
import { addSampleCompanies } from './sample.ts';

export const companiesArea: Area = {
  name: 'companies',
  setUp(server) {
    const { store } = server;
    server.get('/company/getCompanyType', () => companyTypes);
    server.get('/company/getpaymentTerm', () => paymentTerms);
    server.post('/company/getCompanyList', ({ customer }) =>
      companies(store)
        .by('customerId', customer.id)
        .map(({ id, companyname, companytypeId, active }): CompanyRecord => ({ companyId: id, companyname, companytypeId, active })),
    );
  },
  sample: addSampleCompanies,
};
